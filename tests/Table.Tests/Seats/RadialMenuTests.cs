/*
 * Tests the ring of buttons around a seat: where the buttons stand, and when the ring opens and
 * closes. Menu builds an independent ring together with the button that opens it, so several rings
 * can compete in one scene. Angles are read back from the offsets of the buttons and not from the
 * menu.
 */
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Tests.Seats;

public sealed class RadialMenuTests : LoopTest
{
    /// <summary>Buttons a, b, c … are added at these places; "-" is the first free one.</summary>
    [Theory]
    [InlineData("- - 0", "c0 a45 b90")]
    [InlineData("6", "a270")]
    [InlineData("0 2 2", "a0 b45 c90")]
    [InlineData("3 - 3", "b0 c135 a90")]
    [InlineData("- - - - - - - - 0", "i0 a40 b80 h320")]
    public void Buttons_stand_at_their_angles(string places, string expected)
    {
        // Up to eight buttons stand 45° apart, and a ninth narrows the step to 360 / 9 = 40°. The
        // later button wins a place that is taken and the earlier one moves aside: in "3 - 3", c
        // gets 3 × 45 = 135° and a goes to 90°.
        var (menu, _) = Menu();
        foreach (var (i, place) in places.Split(' ').Index())
            menu.AddButton(new SceneObject(((char)('a' + i)).ToString()), place == "-" ? null : int.Parse(place));

        var buttons = menu.Object.Children.ToDictionary(button => button.Name, AngleOf);
        Assert.All(expected.Split(' '), button => Assert.Equal(int.Parse(button[1..]), buttons[button[..1]]));
    }

    /// <summary>
    /// The places run from 0 to 7, so 8 is the first one that is refused.
    /// </summary>
    [Fact]
    public void No_button_can_be_outside_the_ring() =>
        Assert.Throws<ArgumentOutOfRangeException>(() => Menu().Menu.AddButton(new SceneObject(), 8));

    [Fact]
    public void One_ring_is_open_at_a_time_and_closes_by_itself()
    {
        var ((one, oneButton), (other, otherButton), (empty, emptyButton)) = (Menu(), Menu(), Menu());
        var closeRequests = 0;
        one.OnHide += () => closeRequests++;
        one.AddButton(new SceneObject());
        other.AddButton(new SceneObject());

        // A ring without buttons stays closed when its seat is clicked.
        emptyButton.Click();
        oneButton.Click();
        Loop.Step(1);
        Assert.Equal((true, false, false), (one.IsOpen, other.IsOpen, empty.IsOpen));

        otherButton.Click();
        Loop.Step(1);
        Assert.Equal((false, true), (one.IsOpen, other.IsOpen));

        // This is 4.5 seconds after the click and the ring is still open; one second later it has
        // closed by itself.
        Loop.Step(3.5);
        Assert.True(other.IsOpen);
        Loop.Step(1);
        Assert.False(other.IsOpen);

        // A closed ring also reports that it was asked to close.
        Assert.Equal(1, closeRequests);
        one.Hide(default).Forget();
        Assert.Equal(2, closeRequests);
    }

    /// <summary>
    /// Atan2 gives -180 to 180, so 360 is added before the remainder is taken: -90 becomes 270, and
    /// 0 stays 0.
    /// </summary>
    private static int AngleOf(SceneObject button) =>
        ((int)MathF.Round(MathF.Atan2(button.Offset.Y, button.Offset.X) * 180 / MathF.PI) + 360) % 360;

    private (RadialMenu Menu, Button Button) Menu()
    {
        var button = new SceneObject("seat", Loop.Scene.Root).Add(new Button());
        var name = new SceneObject("name", Loop.Scene.Root).Add(new UiItem());
        return (new SceneObject("ring", Loop.Scene.Root).Add(new RadialMenu(button, name)), button);
    }
}
