namespace QorvCommons.Async.Runtime.Flow;

/// <summary>A selection: a wait that ends when something is chosen, or when the token is cancelled.</summary>
public delegate Task Select(CancellationToken ct);

/// <summary>A selection that yields what was chosen.</summary>
public delegate Task<T> Select<T>(CancellationToken ct);

/// <summary>The action after a selection.</summary>
public delegate void Execute();

/// <summary>The action with the chosen value. One that awaits something is an <see cref="ExecuteAsync{T}"/>.</summary>
public delegate void Execute<in T>(T result);

/// <summary>The action after a selection, which is awaited.</summary>
public delegate Task ExecuteAsync(CancellationToken ct);

/// <summary>The action with the chosen value, which is awaited.</summary>
public delegate Task ExecuteAsync<in T>(T result, CancellationToken ct);
