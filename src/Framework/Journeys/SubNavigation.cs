using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Nimbrel.Journeys;

/// <summary>
/// A page with tabs or a menu. Each step runs the current state's sub-flow beside the navigation control. The
/// first to end gives the next state.
/// The other one is cancelled, and may still be ending during the next step.
/// </summary>
/// <param name="initialState">The state of the first step.</param>
/// <param name="subFlows">One sub-flow for each tab.</param>
/// <param name="navigationControl">The tab header or the menu.</param>
/// <param name="selector">Finds the sub-flow of a state. If it finds none, the first one runs.</param>
public sealed class SubNavigation<TState>(
    TState initialState,
    IEnumerable<ISubFlow<TState>> subFlows,
    INavigationControl<TState> navigationControl,
    Func<TState, IReadOnlyList<ISubFlow<TState>>, ISubFlow<TState>?>? selector = null)
{
    private readonly List<ISubFlow<TState>> subFlows = [.. subFlows];

    /// <summary>The state of the next step. A page may set it between two steps, to open another tab.</summary>
    public TState CurrentState { get; set; } = initialState;

    public async Task<TState> Execute(CancellationToken ct)
    {
        var subFlow = selector?.Invoke(CurrentState, subFlows) ?? subFlows.First();
        navigationControl.Update(CurrentState);
        return CurrentState = await AsyncFlow.Together<TState>()
            .Add(subFlow.Execute)
            .Add(navigationControl.Execute)
            .AwaitAny(ct);
    }
}
