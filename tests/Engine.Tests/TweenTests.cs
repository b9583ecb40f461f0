/*
 * Checks the easing curves, single tweens and sequences by moving, turning, scaling and fading one
 * card. A test starts tweens through the card's methods, steps the Loop inherited from LoopTest,
 * then compares the card's properties and the notes that callbacks left in Told. Positions under
 * way depend on the ease: where a test names none, the expected numbers fit 1 - (1 - t)², so half
 * the time covers three quarters of the way.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class TweenTests : LoopTest
{
    private readonly SceneObject card;

    public TweenTests() => card = new SceneObject("card", Loop.Scene.Root) { Position = new(10, 20) };

    /// <summary>
    /// Each row casts a number to Ease, so the numbers themselves are part of what is checked. For
    /// example, 5 squares the time, 0.25 to 0.0625, and 0 gives the same 0.4375 as 6, which is 1 -
    /// 0.75². Curves may leave the range from 0 to 1: 24 reaches 1.35355 and 26 falls to -0.0877.
    /// </summary>
    [Theory]
    [InlineData(0, 0.25, 0.4375)]
    [InlineData(1, 0.25, 0.25)]
    [InlineData(2, 0.5, 0.29289)]
    [InlineData(4, 0.25, 0.14645)]
    [InlineData(5, 0.25, 0.0625)]
    [InlineData(6, 0.25, 0.4375)]
    [InlineData(9, 0.5, 0.875)]
    [InlineData(16, 0.25, 0.015625)]
    [InlineData(17, 0.5, 0.03125)]
    [InlineData(20, 0.6, 0.2)]
    [InlineData(24, 0.15, 1.35355)]
    [InlineData(26, 0.5, -0.0877)]
    [InlineData(27, 0.5, 1.0877)]
    [InlineData(30, 0.36364, 1.0)]
    [InlineData(30, 0.54545, 0.75)]
    [InlineData(30, 0.81818, 0.9375)]
    [InlineData(32, 0.2, 1.0)]
    [InlineData(32, 0.3, 0.5)]
    public void Eases_follow_their_curves(int id, double time, double done) => Assert.Equal(done, ((Ease)id).At(time), 0.0001);

    [Fact]
    public void Every_ease_begins_and_ends_where_it_should_without_a_jump()
    {
        // Pins the number of this member, because a member inserted before it would shift the
        // numbers that the rows above rely on.
        Assert.Equal(35, (int)Ease.InOutFlash);
        foreach (var ease in Enum.GetValues<Ease>())
        {
            Assert.Equal((0, 1), (ease.At(0), ease.At(1)));
            // A thousandth of the time may change the result by less than 0.06, which lets steep
            // curves pass but catches a break between two pieces of a curve.
            for (var at = 0.0; at < 1; at += 0.001)
                Assert.True(Math.Abs(ease.At(at + 0.001) - ease.At(at)) < 0.06, $"{ease} jumps at {at}.");
        }
    }

    [Fact]
    public void A_tween_waits_moves_and_tells()
    {
        card.GlideTo(new(110, 20), 1).After(1).WhenStarted(() => Told.Add("started")).Then(() => Told.Add("done"));
        // Moved during the wait, the card shows that a tween takes its starting value when the
        // wait is over and not when it is made. At 1.5 seconds it is halfway in time, so X is 0 +
        // 110 * 0.75 = 82.5.
        card.Position = new(0, 20);
        Loop.Step(0.9);
        Assert.Equal(new(0, 20), card.Position);
        Assert.Empty(Told);
        Loop.Step(0.6);
        Near(new(82.5f, 20), card.Position);
        Assert.Equal(["started"], Told);
        Loop.Step(0.5);
        Assert.Equal(new(110, 20), card.Position);
        Assert.Equal(["started", "done"], Told);
        Assert.Equal(0, Loop.Tweens.Count);
    }

    [Fact]
    public void A_tween_from_another_value_sets_it_at_once()
    {
        // The goal (10, 20) is read before From moves the card, and From acts at once in spite of
        // the wait. Half a second into the linear move the card is midway between (200, 0) and
        // (10, 20), at (105, 10).
        card.GlideTo(card.Position, 1).From(new(200, 0)).With(Ease.Linear).After(1);
        Assert.Equal(new(200, 0), card.Position);
        Loop.Step(1.5);
        Near(new(105, 10), card.Position);
        Loop.Step(0.5);
        Assert.Equal(new(10, 20), card.Position);
    }

    [Fact]
    public void A_tween_without_a_length_takes_one_frame()
    {
        card.FadeTo(0, 0).WhenStarted(() => Told.Add("started")).Then(() => Told.Add("done"));
        // Even a tween of zero seconds changes nothing until a frame runs; that one frame then
        // starts it, sets the end value and finishes it.
        Assert.Equal(1, card.Opacity);
        Loop.RunFrame();
        Assert.Equal(0, card.Opacity);
        Assert.Equal(["started", "done"], Told);
    }

    [Theory]
    [InlineData(350, 10, 0)]
    [InlineData(10, 350, 0)]
    [InlineData(0, 90, 45)]
    [InlineData(-90, 180, 225)]
    public void Turns_take_the_shortest_way_and_end_at_their_number(float from, float to, float halfway)
    {
        card.Rotation = from;
        card.TurnTo(to, 1).With(Ease.Linear);
        Loop.Step(0.5);
        // The remainder compares angles apart from whole turns. From -90 to 180 the short way is
        // 90 degrees backwards, so halfway is -135, which is the same direction as 225.
        Assert.Equal(0, MathF.IEEERemainder(card.Rotation - halfway, 360), 0.01);
        Loop.Step(0.5);
        // The end must be the very number asked for, not just the same direction: 350 to 10 ends
        // at 10 and not at 370.
        Assert.Equal(to, card.Rotation);
    }

    [Fact]
    public void A_card_flips_back_and_forth()
    {
        // One pass lasts 0.6 seconds, so the three passes, forth, back and forth again, take 1.8.
        // The calls inside the sequence run in the first pass and are not repeated in the later
        // two, and the inserted sound at 0.1 comes before the turn at 0.3.
        var flip = new Sequence()
            .Append(card.ScaleXTo(0, 0.3))
            .Join(card.FadeTo(0.5f, 0.3))
            .Call(() => Told.Add($"turned at {card.Scale.X}"))
            .Append(card.ScaleXTo(1, 0.3))
            .Insert(0.1, new Tween(0).Then(() => Told.Add("sound")))
            .BackAndForth(3)
            .Then(() => Told.Add("done"));
        Loop.Step(0.3);
        Assert.Equal((0, 0.5f), (card.Scale.X, card.Opacity));
        Loop.Step(0.25);
        Assert.InRange(card.Scale.X, 0.9f, 0.99f);
        // This reaches 0.9 seconds, the middle of the way back, where the card is edge-on again.
        Loop.Step(0.35);
        Assert.Equal(0, card.Scale.X, 0.001);
        Loop.Step(0.3);
        Assert.Equal((1, 1), (card.Scale.X, card.Opacity));
        Assert.True(flip.IsRunning);
        // The third pass ends at 1.8 seconds with the values of a forward pass: full width and
        // half opacity.
        Loop.Step(0.6);
        Assert.Equal((1, 0.5f), (card.Scale.X, card.Opacity));
        Assert.Equal(["sound", "turned at 0", "done"], Told);
    }

    [Fact]
    public void One_long_frame_comes_to_the_same_as_many_short_ones()
    {
        new Sequence()
            .Append(card.GlideTo(new(50, 0), 0.5))
            .Call(() => Told.Add($"{card.Position.X}"))
            .Append(card.GlideTo(new(0, 0), 1).With(Ease.Linear))
            .Append(card.GlideTo(new(5, 0), 0.2));
        // The single frame must run the steps in order: the first move ends at 50 before the call
        // reads the position, and the half second left over takes the second move from 50 to 25.
        Loop.Step(1, frame: 1);
        Assert.Equal(["50"], Told);
        Near(new(25, 0), card.Position);
    }

    [Theory]
    [InlineData("stop", 0, "")]
    [InlineData("complete", 100, "started middle done")]
    [InlineData("quietly", 100, "middle done")]
    public void A_sequence_has_three_ends(string how, float x, string calls)
    {
        // The sequence is ended while it still waits its first second. Stop leaves the card at 0
        // and calls nothing, Complete jumps to 100 and runs the callbacks in order, and
        // CompleteQuietly does the same without the started callback. A wait on Ended finishes in
        // each case.
        card.Position = Vector2.Zero;
        var tween = new Sequence()
            .Append(card.GlideTo(new(50, 0), 1))
            .Call(() => Told.Add("middle"))
            .Append(card.GlideTo(new(100, 0), 1))
            .After(1)
            .WhenStarted(() => Told.Add("started"))
            .Then(() => Told.Add("done"));
        var ended = tween.Ended();
        (how switch { "stop" => tween.Stop, "complete" => tween.Complete, _ => (Action)tween.CompleteQuietly })();
        Assert.Equal(x, card.Position.X);
        Assert.True(ended.IsCompletedSuccessfully);
        // Once ended, a sequence stays ended: neither time nor another Complete or Stop moves the
        // card or adds a call.
        Loop.Step(5);
        tween.Complete();
        tween.Stop();
        Assert.Equal(x, card.Position.X);
        Assert.Equal(calls, string.Join(' ', Told));
    }

    [Fact]
    public void A_call_may_end_its_own_tween_and_start_others()
    {
        Sequence flip = new();
        flip.Append(card.FadeTo(0, 0.1)).Call(() =>
        {
            Told.Add("middle");
            // Completing from inside its own callback jumps over the 10 second fade to opacity 1
            // and calls done, without calling middle again. The fade started on the next line is
            // new and still runs, so next comes last.
            flip.Complete();
            card.FadeTo(0.5f, 0.1).Then(() => Told.Add("next"));
        }).Append(card.FadeTo(1, 10)).Then(() => Told.Add("done"));
        Loop.Step(0.1);
        Assert.Equal(1, card.Opacity);
        Loop.Step(0.1);
        Assert.Equal(0.5f, card.Opacity);
        Assert.Equal(["middle", "done", "next"], Told);
    }

    [Fact]
    public void A_cancelled_wait_leaves_the_tween_running_and_a_stop_ends_the_others()
    {
        var source = new CancellationTokenSource();
        var tween = card.GlideTo(Vector2.Zero, 1);
        // Two waits on one tween are independent: cancelling the first neither stops the tween nor
        // disturbs the second.
        var (cancelled, stopped) = (tween.Ended(source.Token), tween.Ended());
        var step = card.FadeTo(0, 1);
        var sequence = new Sequence().Append(step);
        var stepStopped = step.Ended();
        source.Cancel();
        Loop.Step(0.5);
        Assert.True(cancelled.IsCanceled);
        Assert.True(tween.IsRunning);
        tween.Stop();
        Assert.True(stopped.IsCompletedSuccessfully);
        // Stopping a sequence also finishes the waits on the steps inside it.
        sequence.Stop();
        Assert.True(stepStopped.IsCompletedSuccessfully);
    }

    [Fact]
    public void Stopping_by_target_may_name_the_properties()
    {
        var other = new SceneObject("other", Loop.Scene.Root);
        var move = card.GlideTo(Vector2.Zero, 1);
        var fade = card.FadeTo(0, 1);
        var both = new Sequence().Append(card.FadeTo(0, 1)).Join(other.FadeTo(0, 1));
        // A sequence loses just the steps that match: the card's part of both ends and its opacity
        // stays 1, while the other object fades on to 0.
        card.StopTweens(Property.Opacity);
        Assert.Equal((true, false, true), (move.IsRunning, fade.IsRunning, both.IsRunning));
        Loop.Step(1);
        Assert.Equal((1, 0), (card.Opacity, other.Opacity));
    }

    [Fact]
    public void Destroying_a_target_ends_its_tweens_without_callbacks()
    {
        var pulse = new Sequence().Append(card.ScaleTo(2, 1)).BackAndForth();
        var fade = card.FadeTo(0, 1).Then(() => Told.Add("done"));
        var waits = new[] { pulse.Ended(), fade.Ended(), card.TurnTo(90, 1).After(200).Ended() };
        // Without a count the pulse goes on past a hundred seconds, and the first fade has long
        // told done. The turn is still in its 200 second wait, so the destruction meets one
        // running, one fresh and one waiting tween.
        Loop.Step(100.5);
        Assert.True(pulse.IsRunning);
        fade = card.FadeTo(1, 1).Then(() => Told.Add("done again"));
        waits[1] = fade.Ended();
        card.Destroy();
        Loop.RunFrame();
        Assert.All(waits, wait => Assert.True(wait.IsCompletedSuccessfully));
        Assert.Equal(["done"], Told);
        Assert.Equal(0, Loop.Tweens.Count);
    }

    [Fact]
    public void Running_tweens_allocate_nothing()
    {
        for (var i = 0; i < 500; i++)
        {
            var part = new SceneObject("card", Loop.Scene.Root);
            new Sequence().Append(part.GlideTo(new(i, i), 100)).Join(part.TurnTo(i, 100)).Join(part.ScaleTo(2, 100));
        }
        // These advances come before the measurement, so whatever tweens allocate while they start
        // is not counted.
        for (var i = 1; i < 100; i++)
            Loop.Tweens.Advance(i / 60.0);
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 100; i < 200; i++)
            Loop.Tweens.Advance(i / 60.0);
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
    }

    /// <summary>
    /// Allows a distance of 0.01, because positions under way are computed in floating point; exact
    /// equality is kept for end values.
    /// </summary>
    private static void Near(Vector2 expected, Vector2 actual) =>
        Assert.True(Vector2.Distance(expected, actual) < 0.01f, $"{actual} is not near {expected}.");
}
