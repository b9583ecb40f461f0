/*
 * Tests the ring of chat and emote buttons round the player's own picture, the phrases behind its
 * first button and the bubbles that both produce. The constructor seats the players, and the
 * player with ID 1 is the own one. Most tests call Open, tap a button by its index and step the
 * loop past a time limit, then look for bubbles in the whole scene.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Game.Core.Chat;
using Tavorin.Zorvik.Table.Chat;
using Tavorin.Zorvik.Table.Seats;
using Tavorin.Zorvik.Table.Tests.Seats;

namespace Tavorin.Zorvik.Table.Tests.Chat;

public sealed class TableTalkTests : SeatsTest
{
    private readonly IReadOnlyDictionary<uint, PlayerUI> seats;
    private readonly PlayerUI own;

    public TableTalkTests()
    {
        seats = Sit();
        own = seats[1];
        Loop.Step();
    }

    [Fact]
    public void A_tap_on_the_own_picture_offers_a_phrase_and_five_emotes()
    {
        // The six buttons are one for chat and five for emotes; the other seats have none.
        Assert.All(seats.Values, seat => Assert.Equal(seat == own ? 6 : 0, ButtonsOf(seat).Count));
        Open();
        // Buttons are sorted by their angle from StartAngle. The added 360 avoids negative
        // remainders, and the extra half degree absorbs rounding: a first button at -0.01 degrees
        // becomes 0.49, where it would otherwise be 359.99 and come last.
        var ring = own.RadialMenu;
        Assert.Equal(
            ["chat", .. ChatData.Default.EmoteIds],
            ButtonsOf(own).OrderBy(button => (AngleOf(button) - ring.StartAngle + 360.5f) % 360).Select(button => button.Object.Name));
        // Left alone, the ring closes by itself.
        Loop.Step(5);
        Assert.False(ring.IsOpen);
    }

    [Theory]
    [InlineData("the table", 640, 360, false)]
    [InlineData("the own picture", 112, 122, true)]
    public void A_press_elsewhere_closes_the_ring(string on, float x, float y, bool staysOpen)
    {
        Open();
        Loop.Pointer.Press(new(x, y));
        Loop.Step(0.5);
        Assert.True(staysOpen == own.RadialMenu.IsOpen, on);
    }

    [Fact]
    public void Escape_closes_the_phrases_and_then_the_ring()
    {
        Open();
        Loop.Pointer.Tap(ButtonsOf(own)[0]);
        Loop.Step(0.5);
        Assert.NotNull(FindButton("Hello!"));
        Escape();
        // The first press closes only the phrases; the ring needs a second one.
        Assert.Equal((null, true), (FindButton("Hello!"), own.RadialMenu.IsOpen));
        Escape();
        Assert.False(own.RadialMenu.IsOpen);

        void Escape()
        {
            BackHandler.KeyReleased();
            Loop.Step(0.5);
        }
    }

    [Fact]
    public void An_emote_shows_for_two_seconds_and_the_next_has_to_wait()
    {
        Open();
        Loop.Pointer.Tap(ButtonsOf(own)[1]);
        // The bubble has its full size at 1.9 seconds, shrinks at 2.2 and is gone at 2.5.
        Loop.Step(1.9);
        var bubble = Assert.Single(Bubbles());
        Assert.True(bubble.Object.Offset is { X: > 0, Y: > 0 });
        Assert.Equal(1, bubble.Object.Scale.X);
        Loop.Step(0.3);
        Assert.InRange(bubble.Object.Scale.X, 0.1f, 0.9f);
        Loop.Step(0.3);
        Assert.Empty(Bubbles());

        Open();
        // This tap comes 3 seconds after the first emote and is ignored. The same tap at 5.5
        // seconds works, so the wait ends somewhere between.
        Loop.Pointer.Tap(ButtonsOf(own)[2]);
        Loop.Step(0.5);
        Assert.Empty(Bubbles());
        Loop.Step(2);
        Loop.Pointer.Tap(ButtonsOf(own)[2]);
        Loop.Step(0.5);
        Assert.Single(Bubbles());
    }

    [Fact]
    public void A_phrase_in_a_hurry_after_another_only_closes_the_ring()
    {
        Open();
        Loop.Pointer.Tap(ButtonsOf(own)[0]);
        Loop.Step(0.5);
        var phrases = own.Object.Find<PlayerChatUI>()!.Object.FindAll<Button>().ToArray();
        Assert.Equal(4, phrases.Length);
        // Both clicks happen without a step between them, so no time passes before the second
        // phrase, and only one bubble appears.
        phrases[0].Click();
        phrases[1].Click();
        Loop.Step(1);
        Assert.Single(Bubbles());
        Assert.False(own.RadialMenu.IsOpen);
    }

    [Fact]
    public void A_newer_bubble_takes_the_place_of_the_old_one_and_has_its_own_time()
    {
        var bubbles = own.Object.Find<FloatingChatBubbleControl>()!;
        bubbles.Display("Hello!");
        Loop.Step(1.5);
        bubbles.Display("Well played!");
        Loop.Step(1.5);
        // The second bubble is 1.5 seconds old here, but 3 seconds have passed since the first.
        // Had it kept the old one's time, it would be gone. One second later its own time is up.
        Assert.Equal(1, Assert.Single(Bubbles()).Object.Scale.X);
        Loop.Step(1);
        Assert.Empty(Bubbles());
    }

    private void Open()
    {
        Loop.Pointer.Tap(own);
        Loop.Step(0.5);
        Assert.True(own.RadialMenu.IsOpen);
    }

    private IEnumerable<ChatBubble> Bubbles() => Loop.Scene.FindAll<ChatBubble>();

    /// <summary>
    /// Degrees from -180 to 180, measured from the centre of the ring.
    /// </summary>
    private static float AngleOf(RoundImageButton button) =>
        MathF.Atan2(button.Object.Offset.Y, button.Object.Offset.X) * 180 / MathF.PI;
}
