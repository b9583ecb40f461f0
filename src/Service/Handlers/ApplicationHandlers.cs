using Tavorin.Zorvik.Backend.Api;

namespace Tavorin.Zorvik.Service.Handlers;

/// <summary>The gatekeeper: whether the service is open, and what apps should switch on.</summary>
internal static class ApplicationHandlers
{
    public static void AddTo(HandlerTable table) => table.Add(
        ApplicationApi.GetApplicationInfo, (call, _) => call.Notices.Get<ApplicationInfoDTO>("application"), Access.Everybody);
}
