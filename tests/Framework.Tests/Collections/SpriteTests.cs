using Tavorin.Nimbrel.Collections;

namespace Tavorin.Nimbrel.Tests.Collections;

public sealed class SpriteTests : LoopTest
{
    private readonly Picture wide = Picture.Draw(20, 10, _ => { });
    private readonly Picture square = Picture.Draw(10, 10, _ => { });

    [Fact]
    public void A_key_finds_its_first_picture_or_none()
    {
        var icons = new KeyedSpriteCollection { { "a", wide }, { "a", square } };
        Assert.Same(wide, icons["a"]);
        Assert.Null(icons["b"]);
    }

    [Fact]
    public void A_random_picture_shows_and_no_choice_shows_none()
    {
        var shown = new SceneObject("shown", Loop.Scene.Root);
        shown.Add(new SpriteCollectionRenderer([wide, square]));
        Assert.Contains(shown.Get<Image>()?.Picture, new[] { wide, square });

        var empty = new SceneObject("empty", Loop.Scene.Root);
        empty.Add(new SpriteCollectionRenderer([]));
        Assert.Null(empty.Get<Image>());
    }
}
