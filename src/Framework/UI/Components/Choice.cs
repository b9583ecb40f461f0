using Tavorin.Nimbrel.Events;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>
/// Something that a person can choose on a screen: a row's button, a tab, an answer. The screen tells it with <see cref="Choose"/>, and a
/// journey waits for it: <c>.On(friends.Remove.Select, Remove)</c>. A choice that nobody waits for is lost, as a press is on a page that
/// listens to nobody.
/// </summary>
public sealed class Choice<T>
{
    /// <summary>For the screen itself.</summary>
    public event Action<T>? Chosen;

    public void Choose(T value) => Chosen?.Invoke(value);

    public Task<T> Select(CancellationToken ct) =>
        NextEvent.Value<T>(handler => Chosen += handler, handler => Chosen -= handler, ct);
}
