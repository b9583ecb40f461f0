using System.Runtime.CompilerServices;

namespace Tavorin.Nimbrel;

/// <summary>
/// Something there is only one of. It belongs to the game loop: an app has one loop and so one of it,
/// while tests that run side by side have their own and start fresh.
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
