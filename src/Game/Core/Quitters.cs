using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>Stays to the end.</summary>
public sealed class NeverQuit : IQuit
{
    public async Task<QuitInfo> SelectQuit(CancellationToken ct)
    {
        await AsyncUtil.Infinite(ct);
        return new QuitInfo(0, QuitReason.Undefined);
    }
}

public static class Quitters
{
    /// <summary>Waits for the first of several to leave.</summary>
    public static Task<QuitInfo> FirstToQuit(this IEnumerable<IQuit> quitters, CancellationToken ct) =>
        AsyncFlow.Together<QuitInfo>().Add(quitters.Select(quitter => new Select<QuitInfo>(quitter.SelectQuit))).AwaitAny(ct);
}
