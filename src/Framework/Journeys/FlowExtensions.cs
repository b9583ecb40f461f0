using Tavorin.Nimbrel.Events;

namespace Tavorin.Nimbrel.Journeys;

/// <summary>Steps of a journey tell by events that the user has gone on, gone back, finished or given up.</summary>
public interface INextFlow
{
    event Action? OnNext;
}

public interface IBackFlow
{
    event Action? OnBack;
}

public interface ICompleteFlow
{
    event Action? OnComplete;
}

public interface ICancelFlow
{
    event Action? OnCancel;
}

/// <summary>Turns those events into selections that can be raced.</summary>
public static class FlowExtensions
{
    public static Task SelectNext(this INextFlow flow, CancellationToken ct) =>
        NextEvent.Raised(handler => flow.OnNext += handler, handler => flow.OnNext -= handler, ct);

    public static Task SelectBack(this IBackFlow flow, CancellationToken ct) =>
        NextEvent.Raised(handler => flow.OnBack += handler, handler => flow.OnBack -= handler, ct);

    public static Task SelectComplete(this ICompleteFlow flow, CancellationToken ct) =>
        NextEvent.Raised(handler => flow.OnComplete += handler, handler => flow.OnComplete -= handler, ct);

    public static Task SelectCancel(this ICancelFlow flow, CancellationToken ct) =>
        NextEvent.Raised(handler => flow.OnCancel += handler, handler => flow.OnCancel -= handler, ct);
}
