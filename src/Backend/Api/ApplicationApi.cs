using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>
/// The gatekeeper, whom the app asks first where the backend is and whether it is open. It has an address of its own, and so needs
/// a <see cref="Configuration"/> of its own: nobody's token goes there.
/// </summary>
public static class ApplicationApi
{
    private static readonly Routes Routes = new(nameof(ApplicationApi));

    public static readonly Operation<CreateApplicationInfoParamsDTO?, ApplicationInfoDTO> CreateApplicationInfo =
        Routes.Post("/application/create_info", Basic) with { BodyIsOptional = true };
    public static readonly Operation<long, ApplicationInfoDTO> DeleteApplicationInfo =
        Routes.Delete("/application/delete_info/{applicationInfoId}", Basic);
    public static readonly Operation<List<ApplicationInfoDTO>> GetAllApplicationInfo = Routes.Get("/application/get_all_info", Basic);
    public static readonly Operation<GetApplicationInfoParamsDTO, ApplicationInfoDTO> GetApplicationInfo =
        Routes.Post("/application/get_info", None);
}
