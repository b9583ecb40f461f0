namespace QorvCommons.Async.Runtime.Flow;

/// <summary>A selection: a wait that ends when something is chosen, or when the token is cancelled.</summary>
public delegate Task Select(CancellationToken ct);

/// <summary>A selection that yields what was chosen.</summary>
public delegate Task<T> Select<T>(CancellationToken ct);

/// <summary>What happens after a selection.</summary>
public delegate void Execute();

/// <summary>What happens with the chosen value. An action that awaits something is an <see cref="ExecuteAsync{T}"/>.</summary>
public delegate void Execute<in T>(T result);

/// <summary>What happens after a selection, awaited.</summary>
public delegate Task ExecuteAsync(CancellationToken ct);

/// <summary>What happens with the chosen value, awaited.</summary>
public delegate Task ExecuteAsync<in T>(T result, CancellationToken ct);
