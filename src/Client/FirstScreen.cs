using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Layout;
using Tavorin.Zorvik.Cards.Art;

namespace Tavorin.Zorvik.Client;

/// <summary>What the app opens with: a hand of cards on the felt.</summary>
internal static class FirstScreen
{
    public static HandFan Build(SceneObject root)
    {
        new SceneObject("table", root).Fill().Add<Sprite>().Artwork = Artworks.Of(Tables.All[0]);
        var screen = new SceneObject("first screen", root).Add<Canvas>();
        return new SceneObject("hand", screen) { AnchorMin = new(0.5f, 0), AnchorMax = new(0.5f, 0) }.Add<HandFan>();
    }
}
