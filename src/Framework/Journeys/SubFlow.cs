using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Nimbrel.Journeys;

/// <summary>What happens on one tab or menu page.</summary>
public interface ISubFlow<TState>
{
    /// <summary>The link or the menu's name that opens this page.</summary>
    string Id { get; }

    /// <summary>Runs the page until the user chooses the next state.</summary>
    Task<TState> Execute(CancellationToken ct);
}

/// <summary>A sub-flow made from a selection.</summary>
public sealed class SubFlow<TState>(string id, Select<TState> flow) : ISubFlow<TState>
{
    public string Id => id;

    public Task<TState> Execute(CancellationToken ct) => flow(ct);
}
