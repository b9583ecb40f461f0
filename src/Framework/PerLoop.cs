using System.Runtime.CompilerServices;

namespace Tavorin.Nimbrel;

/// <summary>
/// A value that exists once for each game loop. An app has one loop, and so one value. Each test has a loop of
/// its own, so tests that run side by side don't share the value.
/// </summary>
public sealed class PerLoop<T>(Func<T> create)
    where T : class?
{
    private readonly ConditionalWeakTable<GameLoop, T> values = [];

    public T Current
    {
        get => values.GetValue(GameLoop.Current, _ => create());
        set => values.AddOrUpdate(GameLoop.Current, value);
    }
}
