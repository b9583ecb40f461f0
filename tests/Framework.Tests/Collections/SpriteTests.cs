/*
 * Checks how pictures and values are found by key, and how a random picture gets onto a scene
 * object.
 */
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

    [Theory]
    [InlineData("a", 1)]
    [InlineData("A", 0)]
    [InlineData("", 0)]
    [InlineData(null, 0)]
    public void A_key_finds_the_first_entry_that_has_exactly_this_key(string? key, int value)
    {
        // The first entry has no key, yet asking for null gives the default 0 and not its 3. Of
        // the two entries with the same key the earlier wins.
        SerializableKeyValue<int>[] entries = [new() { Value = 3 }, new() { Key = "a", Value = 1 }, new() { Key = "a", Value = 2 }];
        Assert.Equal(value, entries.GetVal(key));
    }

    [Fact]
    public void A_random_picture_shows_and_no_choice_shows_none()
    {
        var shown = new SceneObject("shown", Loop.Scene.Root);
        shown.Add(new SpriteCollectionRenderer([wide, square]));
        // Either picture may be chosen, so the test accepts both.
        Assert.Contains(shown.Get<Image>()?.Picture, new[] { wide, square });

        var empty = new SceneObject("empty", Loop.Scene.Root);
        empty.Add(new SpriteCollectionRenderer([]));
        // With nothing to choose from, no Image is added at all.
        Assert.Null(empty.Get<Image>());
    }
}
