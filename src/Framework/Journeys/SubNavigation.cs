using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Nimbrel.Journeys;

/// <summary>
/// A page with tabs or a menu. Each step runs the sub-flow of the current state beside the navigation control;
/// whichever ends first gives the next state. The other one is told to stop and may still do so during the next step.
/// </summary>
/// <param name="initialState">The state of the first step.</param>
/// <param name="subFlows">One sub-flow for each tab.</param>
/// <param name="navigationControl">The tab header or the menu.</param>
/// <param name="selector">Finds the sub-flow of a state; where it finds none, the first one runs.</param>
public sealed class SubNavigation<TState>(
    TState initialState,
    IEnumerable<ISubFlow<TState>> subFlows,
    INavigationControl<TState> navigationControl,
    Func<TState, IReadOnlyList<ISubFlow<TState>>, ISubFlow<TState>?>? selector = null)
{
    private readonly List<ISubFlow<TState>> subFlows = [.. subFlows];

    /// <summary>May be set between steps, to go somewhere else.</summary>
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
