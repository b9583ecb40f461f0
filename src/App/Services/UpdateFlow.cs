using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Localisation;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;

namespace Tavorin.Zorvik.App.Services;

/// <summary>What people see when the app or the server becomes a new one.</summary>
public static class UpdateFlow
{
    private const string Required = "bootstrap.update_required.";

    /// <summary>For how long people wait for a slow backend before they go on, in seconds.</summary>
    private const double Patience = 3;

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
        try
        {
            if (await Busy.Cover(IsUpdateNeeded, ct))
                await Dialog.ShowBlockingMessage($"{Required}title".Localise(), $"{Required}message".LocaliseAndFormat(AppVersion.Text), ct);
        }
        catch (OperationCanceledException)
        {
            Log.Info("UpdateFlow cancelled");
        }
    }

    /// <summary>Whoever can't be asked within a moment is asked again the next time.</summary>
    private static async Task<bool> IsUpdateNeeded(CancellationToken ct)
    {
        var isNeeded = false;
        await AsyncFlow.Branch()
            .AddBranch(end => DI.Get<IUpdateService>().CheckUpdatedNeeded(end).WaitAsync(end), answer => isNeeded = answer)
            .AddBranch(end => Clock.Delay(Patience, end))
            .Await(ct);
        return isNeeded;
    }
}
