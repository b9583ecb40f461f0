using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Nimbrel.Journeys;

/// <summary>The tab header or menu that a person navigates with.</summary>
public interface INavigationControl<TState>
{
    /// <summary>Told before every step which state is current.</summary>
    void Update(TState state);

    /// <summary>Waits for the person to pick a state.</summary>
    Task<TState> Execute(CancellationToken ct);
}

/// <summary>A navigation control made from a selection.</summary>
public sealed class NavigationControl<TState>(Select<TState> flow, Execute<TState>? update = null) : INavigationControl<TState>
{
    public void Update(TState state) => update?.Invoke(state);

    public Task<TState> Execute(CancellationToken ct) => flow(ct);
}

/// <summary>For pages without navigation of their own: never picks anything, and ends quietly when cancelled.</summary>
public static class NavigationControlNull<TState>
{
    public static INavigationControl<TState> Create() => new NavigationControl<TState>(async ct =>
    {
        await AsyncUtil.Infinite(ct);
        return default!;
    });
}
