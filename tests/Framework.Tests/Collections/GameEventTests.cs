/*
 * Checks in which order a GameEvent calls its listeners and which of them it leaves out. Listen
 * puts a listener on a new scene object, and Raise returns the names that one raise has noted in
 * Told.
 */
using Tavorin.Nimbrel.Collections;

namespace Tavorin.Nimbrel.Tests.Collections;

public sealed class GameEventTests : LoopTest
{
    private readonly GameEvent dealt = new();

    [Fact]
    public void Listeners_are_called_from_the_last_to_the_first_even_when_one_removes_others()
    {
        var first = Listen("first");
        Listen("second");
        // Third is called before the others and deactivates first, which is then skipped, while
        // second still gets its turn.
        Listen("third", answer: () => first.Object.Active = false);
        Assert.Equal(["third", "second"], Raise());
    }

    [Fact]
    public void Only_an_always_listening_object_is_called_while_inactive_and_none_once_destroyed()
    {
        var listener = Listen("always");
        listener.AlwaysListen = true;
        listener.Object.Active = false;
        Assert.Equal(["always"], Raise());
        listener.AlwaysListen = false;
        Assert.Empty(Raise());
        listener.AlwaysListen = true;
        Assert.Equal(["always"], Raise());
        listener.Object.DestroyNow();
        Assert.Empty(Raise());
    }

    private GameEventListener Listen(string name, Action? answer = null) =>
        new SceneObject(name, Loop.Scene.Root).Add(new GameEventListener(dealt, () =>
        {
            Told.Add(name);
            answer?.Invoke();
        }));

    private string[] Raise()
    {
        // Cleared beforehand, so each result holds the calls of one raise.
        Told.Clear();
        dealt.Raise();
        return [.. Told];
    }
}
