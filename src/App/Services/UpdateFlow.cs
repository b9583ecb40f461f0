using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Localisation;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Views.Dialogs;

namespace Tavorin.Zorvik.App.Services;

/// <summary>What people see when the app or the server becomes a new one.</summary>
public static class UpdateFlow
{
    private const string Required = "bootstrap.update_required.";

    /// <summary>If the backend doesn't speak with this version of the app any more, nothing goes on until it is cancelled.</summary>
    public static async Task ExecuteUpdateNeeded(CancellationToken ct)
    {
        if (await DI.Get<IUpdateService>().CheckUpdatedNeeded(ct))
            await Dialog.ShowBlockingMessage($"{Required}title".Localise(), $"{Required}message".LocaliseAndFormat(AppVersion.Text), ct);
    }
}
