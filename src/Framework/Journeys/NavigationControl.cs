using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Nimbrel.Journeys;

/// <summary>The tabs or the menu with which the user navigates.</summary>
public interface INavigationControl<TState>
{
    /// <summary>Called before every step with the current state.</summary>
    void Update(TState state);

    /// <summary>Waits until the user picks a state.</summary>
    Task<TState> Execute(CancellationToken ct);
}

/// <summary>A navigation control made from a selection.</summary>
public sealed class NavigationControl<TState>(Select<TState> flow, Execute<TState>? update = null) : INavigationControl<TState>
{
    public void Update(TState state) => update?.Invoke(state);

    public Task<TState> Execute(CancellationToken ct) => flow(ct);
}

/// <summary>For pages without navigation of their own. It never picks a state, and ends without an exception when it is cancelled.</summary>
public static class NavigationControlNull<TState>
{
    public static INavigationControl<TState> Create() => new NavigationControl<TState>(async ct =>
    {
        await AsyncUtil.Infinite(ct);
        return default!;
    });
}
