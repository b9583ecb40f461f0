/*
 * Offers two gallery pages about how a screen gets along with things outside its content: a screen
 * whose scene loads late, and a long text beneath a foreign bar. A page pairs a name with a
 * function that fills the root it is given, so a screen is opened only when that function runs.
 * ShoreView builds its panel in Build and starts loading the scene in Created.
 */
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Components;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Gallery;

/// <summary>What screens can have beside their content.</summary>
internal sealed class ScreenPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        new("screens/own-scene", root => Ground.Open<ShoreView>(root)),
        new("screens/text-below-a-bar", root =>
        {
            var text = Ground.Open<TextView>(root);
            text.SetData(string.Join('\n', Enumerable.Range(1, 40).Select(line => $"The bar covers nothing of line {line}.")));
            // The bar lies on the same root, so the text must begin lower by a button's height and
            // 32 more, or its first lines would start beneath the bar.
            text.SetTopPadding(ButtonHeight + 32);
            Ground.Lay(root, Color.Clear).With(Bar(Theme.Surface).At(Align.Upper, 0, -16).With(Label(TextStyle.Strong, "A bar of another screen")));
        }),
    ];

    /// <summary>A screen that appears when its scene has been loaded, which takes half a second here.</summary>
    private sealed class ShoreView : Nimbrel.Views.Screen
    {
        protected override SceneObject Build() => Panel(Theme.Surface).At(Align.Lower, 0, 80).With(
            Label(TextStyle.Title, "The shore was there first"), Label(TextStyle.Body, "This screen came in when its scene was complete."));

        protected override void Created()
        {
            base.Created();
            Object.Add(new SceneLoader(async () =>
            {
                // Waiting with Lifetime ties the delay to this screen, so a closed one doesn't go
                // on to make a shore.
                await Clock.Delay(0.5, Lifetime);
                return MakeShore();
            }));
        }

        private static SceneObject MakeShore()
        {
            var sun = new SceneObject("sun") { Size = new(180) };
            // A radius of 90 is half the size of 180, which makes the box a circle.
            sun.Add(new Box { Fill = Theme.Accent, Radius = 90, Shadow = Shadow.Soft });
            var sea = Layer();
            (sea.AnchorMax, sea.SizeDelta) = (new(1, 0.45f), new(0));
            sea.Add(new Box { Fill = Theme.Felt });
            return Layer().Named("shore").With(sun.At(Align.Centre, 260, 70), sea);
        }
    }
}
