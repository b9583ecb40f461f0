namespace Tavorin.Nimbrel.Journeys;

/// <summary>One step of a wizard: it shows something, waits for the user, and answers where to go next.</summary>
public delegate Task<PhaseSelection> Phase<in T>(T data, CancellationToken ct);

/// <summary>A wizard: phases in order, with data that all of them share.</summary>
public sealed class PhaseFlow<T>(IList<Phase<T>> phases)
{
    /// <summary>The phase to run next: -1 until a start phase is set, and the phase that ended the last run afterwards.</summary>
    public int Current { get; private set; } = -1;

    public int Size => phases.Count;

    public int IndexOf(Phase<T> phase) => phases.IndexOf(phase);

    public void SetStartPhase(int idx) => Current = idx;

    public void SetStartPhase(Phase<T> phase) => Current = IndexOf(phase);

    /// <summary>
    /// Runs phases until one leaves the wizard or the list ends on either side.
    /// A cancellation between two phases counts as the end of the list.
    /// </summary>
    public async Task<Result> Execute(T data, CancellationToken ct)
    {
        while (!ct.IsCancellationRequested && Current < phases.Count)
        {
            if (Current < 0)
                return new Result(Complete: false);

            var selection = await phases[Current](data, ct);
            if (selection is PhaseSelection.Skip or PhaseSelection.Complete)
                return new Result(Complete: selection == PhaseSelection.Complete);

            Current += selection switch
            {
                PhaseSelection.Next => 1,
                PhaseSelection.HopOver => 2,
                PhaseSelection.Previous => -1,
                _ => throw new ArgumentOutOfRangeException(nameof(selection), selection, "A phase answered with an unknown selection."),
            };
        }
        return new Result(Complete: true, ReachedEnd: true);
    }

    /// <summary>How a run ended: finished or not, and whether it went past the last phase.</summary>
    public readonly record struct Result(bool Complete, bool ReachedEnd = false);
}
