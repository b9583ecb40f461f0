/*
 * Makes a gallery page for each place of the tour's bubble, through one method that lays a ground,
 * puts a button at the place and opens the dialog on it.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Gallery;
using Tavorin.Zorvik.Lobby.Tour;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Gallery;

/// <summary>The tour's bubble on each side of an element, and in the corners.</summary>
internal sealed class TourPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        Bubble("beside", Align.Centre),
        Bubble("beside-at-the-right", Align.Right, -60),
        Bubble("below", Align.Upper, y: -24),
        Bubble("above", Align.Lower, y: 24),
        Bubble("upper-left", Align.UpperLeft, 60, -24),
        Bubble("lower-right", Align.LowerRight, -60, 24),
        Bubble("in-the-very-corner", Align.UpperRight),
    ];

    /// <summary>
    /// The offsets move the button in from its edge: negative x from the right, negative y from the
    /// top.
    /// </summary>
    private static GalleryPage Bubble(string name, Vector2 place, float x = 0, float y = 0) => new($"tour/{name}", root =>
    {
        var page = Ground.Lay(root);
        var app = LobbyStage.Open();
        var target = Button("btn.ok").At(place, x, y);
        page.With(target);
        // Only the page named "beside" shows the chapter count, so renaming it turns the count
        // off.
        app.Screens.OpenView<TutorialView>().ShowDialog(
            target,
            new("Your menu", "This is your id. Give it to your friends, and they can find you.", new(2, 6), EnableChapterCount: name == "beside"),
            default).Forget();
    });
}
