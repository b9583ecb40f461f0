using System.Runtime.CompilerServices;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel;
using Tavorin.Nimbrel.Views;

namespace Tavorin.Zorvik.App.Access;

/// <summary>
/// Limits how long the user waits for the backend, which may have frozen.
/// Work that takes longer goes on, and the app continues without it.
/// </summary>
public static class Patience
{
    /// <summary>The seconds to wait for the backend: as a rule, and after a wait in vain.</summary>
    private const double Longest = 6, AfterDisappointment = 1;

    private static readonly PerLoop<StrongBox<double>> Left = new(() => new(Longest));

    /// <summary>Waits a few seconds for the work, and answers whether it is done.</summary>
    public static Task<bool> IsDoneSoon(Task work, CancellationToken ct) => IsDoneWithin(Longest, work, ct);

    /// <summary>
    /// Waits behind a spinner, between two pages. Such waits follow one another:
    /// after one in vain the next are short, until work is done in time again.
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
