/*
 * Checks the scale that makes one object look as large as another, and an object's rectangle in
 * the world, where the scale of its parent counts.
 */
using System.Numerics;
using Tavorin.Nimbrel.Util;

namespace Tavorin.Nimbrel.Tests.Util;

public sealed class UiRectTests : LoopTest
{
    [Theory]
    [InlineData(200, 100, 0.5f, 0.5f)]
    [InlineData(200, 50, 0.5f, 1)]
    [InlineData(50, 25, 2, 2)]
    public void A_target_is_scaled_to_look_like_its_start(float width, float height, float whole, float byHeight)
    {
        var zoomed = new SceneObject("zoomed", Loop.Scene.Root) { Scale = new(2, 2) };
        // In the world this is 100 by 50, and its offset is 20, so its left edge lies at 20 - 50 =
        // -30. A target of 200 by 50 needs 0.5 by width but 1 by height.
        var start = new SceneObject("start", zoomed) { Size = new(50, 25), Offset = new(10, 0) };
        var target = new SceneObject("target", Loop.Scene.Root) { Size = new(width, height) };
        Assert.Equal(new Vector2(whole), target.GetScaleDelta(start));
        Assert.Equal(new Vector2(byHeight), target.GetScaleDeltaY(start));
        Assert.Equal(new Area(new(-30, -25), new(100, 50)), start.GetWorldRect());
    }
}
