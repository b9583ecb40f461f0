using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Localisation;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Views.Dialogs;

namespace Tavorin.Zorvik.App.Services;

/// <summary>What people see when the app or the server becomes a new one.</summary>
public static class UpdateFlow
{
    private const string Required = "bootstrap.update_required.";

    /// <summary>Whoever begins a game shortly before the servers go down should know it. Ends when the person has read that.</summary>
    public static async Task WarnOfPlannedUpdate(CancellationToken ct)
    {
        const string Texts = "update_planned.";
        if (DI.Find<UpdateService>()?.PlannedUpdateInfo is not { IsUpdatePlanned: true } update)
            return;
        var left = (update.UpdateStartUtcTime - Clock.UtcNow.UtcDateTime).Duration();
        var time = $"{Texts}time".LocaliseAndFormat((int)left.TotalHours, left.Minutes, left.Seconds);
        await Dialog.ShowMessage($"{Texts}message.title".Localise(), $"{Texts}message.body_timer".LocaliseAndFormat(time), ct);
    }

    /// <summary>If the backend doesn't speak with this version of the app any more, nothing goes on until it is cancelled.</summary>
    public static async Task ExecuteUpdateNeeded(CancellationToken ct)
    {
        if (await DI.Get<IUpdateService>().CheckUpdatedNeeded(ct))
            await Dialog.ShowBlockingMessage($"{Required}title".Localise(), $"{Required}message".LocaliseAndFormat(AppVersion.Text), ct);
    }
}
