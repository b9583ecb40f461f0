/*
 * Strikes each answering player off a set and sets a signal once it is empty; a repeated or
 * unknown id strikes nobody off.
 */
using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>Waits until each of several players has answered once.</summary>
public sealed class RollCall(IEnumerable<uint> players)
{
    private readonly HashSet<uint> missing = [.. players];
    private readonly Signal complete = new();

    public bool IsMissing(uint player) => missing.Contains(player);

    public void Answered(uint player)
    {
        missing.Remove(player);
        if (missing.Count == 0)
            complete.Set();
    }

    /// <summary>
    /// With no players nobody would ever answer, so an empty set doesn't wait for the signal.
    /// </summary>
    public Task All(CancellationToken ct) => missing.Count == 0 ? Task.CompletedTask : complete.Wait(ct);
}
