using System.Runtime.CompilerServices;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel;
using Tavorin.Nimbrel.Views;

namespace Tavorin.Zorvik.App.Access;

/// <summary>How long people wait for a backend that may have frozen. What takes longer goes on, and the app does without it.</summary>
public static class Patience
{
    /// <summary>In seconds.</summary>
    private const double Longest = 6, AfterDisappointment = 1;

    private static readonly PerLoop<StrongBox<double>> Left = new(() => new(Longest));

    /// <summary>Gives something a few seconds, and answers whether it is done.</summary>
    public static Task<bool> IsDoneSoon(Task work, CancellationToken ct) => IsDoneWithin(Longest, work, ct);

    /// <summary>
    /// The same behind a spinner, for whatever comes between two pages. These waits follow one another: once one was in vain, the next ones
    /// are short, until something is done in time again.
    /// </summary>
    public static async Task<bool> Cover(Task work, CancellationToken ct)
    {
        var isDone = await Busy.Cover(end => IsDoneWithin(Left.Current.Value, work, end), ct);
        Left.Current.Value = isDone ? Longest : AfterDisappointment;
        return isDone;
    }

    private static async Task<bool> IsDoneWithin(double seconds, Task work, CancellationToken ct)
    {
        await AsyncFlow.Branch().AddBranch(work.WaitAsync).AddBranch(end => Clock.Delay(seconds, end)).Await(ct);
        return work.IsCompleted;
    }
}
