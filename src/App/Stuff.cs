using Tavorin.Nimbrel.Engine.Input;

namespace Tavorin.Zorvik.App;

/// <summary>What developers' tools wait for.</summary>
public static class Stuff
{
    /// <summary>Ends in the first frame in which the key is held down.</summary>
    public static Task Press(Key keyCode, CancellationToken ct) => Clock.NextFrameWhen(() => GameLoop.Current.Keys.IsHeld(keyCode), ct);
}
