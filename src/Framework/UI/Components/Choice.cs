using Tavorin.Nimbrel.Events;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>
/// An option that a screen offers to the user, such as a row's button, a tab or an answer. The screen reports it with <see cref="Choose"/>,
/// and a journey waits for it: <c>.On(friends.Remove.Select, Remove)</c>. If no journey is waiting, the choice has no effect.
/// </summary>
public sealed class Choice<T>
{
    /// <summary>Raised with each choice, for the screen's own use.</summary>
    public event Action<T>? Chosen;

    public void Choose(T value) => Chosen?.Invoke(value);

    public Task<T> Select(CancellationToken ct) =>
        NextEvent.Value<T>(handler => Chosen += handler, handler => Chosen -= handler, ct);
}
