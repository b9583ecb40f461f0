/*
 * Tests the small widgets of the table, one at a time: countdown, hint, score, loading text,
 * pulsating dots and exclamation. Each test puts its widget into a fresh scene object and moves
 * time on with Loop.Step. It then reads sizes, scales, texts and visibility from the scene, so the
 * results depend on the exact sum of the steps.
 */
using Tavorin.Zorvik.Table.Widgets;

namespace Tavorin.Zorvik.Table.Tests.Widgets;

public sealed class WidgetTests : LoopTest
{
    public WidgetTests() => Loop.Scene.Root.Size = new(1280, 720);

    [Fact]
    public void The_countdown_line_is_as_long_as_the_time_that_is_left()
    {
        var bar = new SceneObject("countdown", Loop.Scene.Root) { Size = new(400, 3) }.Add(new CountdownBar());
        bar.StartCountdown(10, Color.White);
        Loop.Step(2.5);
        Assert.Equal(0.75, Length(), 2);
        bar.PauseCountdown(true);
        // The minute of the pause must not count. After it 2.5 + 7 = 9.5 of 10 seconds are used,
        // which leaves 0.05, and one more second ends the countdown.
        Loop.Step(60);
        bar.PauseCountdown(false);
        Loop.Step(7);
        Assert.Equal(0.05, Length(), 2);
        Loop.Step(1);
        Assert.False(bar.Object.FindNamed("line")!.IsActive);

        float Length() => bar.Object.FindNamed("left")!.Scale.X;
    }

    [Theory]
    [InlineData("hide show", true)]
    [InlineData("show hide", false)]
    [InlineData("show hide show say", true)]
    public void A_hint_ends_in_the_state_that_was_asked_for_last(string steps, bool visible)
    {
        var hint = new SceneObject("hint", Loop.Scene.Root).Add(new HintBar());
        hint.SetText("Your turn");
        foreach (var step in steps.Split(' '))
        {
            if (step == "say")
                hint.SetText("Follow diamonds");
            else if (step == "show")
                hint.Show();
            else
                hint.Hide();
            // The next step comes after only 0.2 seconds, so it can meet an animation that is
            // still running. The two seconds after the loop let the last one finish.
            Loop.Step(0.2);
        }
        Loop.Step(2);
        var text = hint.Object.Find<Label>()!;
        // A hidden hint must be inactive and transparent, so that a later Show starts from a clean
        // state.
        Assert.Equal((visible, visible ? 1 : 0), (hint.Object.Active, text.Object.Opacity));
        if (visible)
            Assert.Equal(text.TextSize.X + 80, hint.Object.Width);
    }

    [Fact]
    public void A_longer_hint_is_never_cut_while_the_bar_grows()
    {
        var hint = new SceneObject("hint", Loop.Scene.Root).Add(new HintBar());
        hint.SetText("Your turn");
        hint.Show();
        Loop.Step(1);
        hint.SetText("Your turn: begin with the 2 of clubs");
        Loop.Step(0.02);
        var text = hint.Object.Find<Label>()!;
        // So soon after the change the bar is still narrower than the new text, but the label
        // already has the full width. A label that grew with the bar would cut the words.
        Assert.InRange(hint.Object.Width, 0, text.TextSize.X);
        Assert.InRange(text.Object.Width, text.TextSize.X, float.MaxValue);
    }

    [Theory]
    [InlineData("You & Ada", 316, 316, false)]
    [InlineData("Bartholomew.92 & Konstantin_004", 317, 412, false)]
    [InlineData("WWWWWWWWWWWWWW & WWWWWWWWWWWWWW", 412, 412, true)]
    public void The_score_grows_with_the_names_until_only_these_are_cut(string names, float least, float most, bool isCut)
    {
        GameContent.Register();
        var page = new SceneObject("page", Loop.Scene.Root);
        page.Add(new Canvas());
        var plate = new SceneObject("score", page).Add(new ScorePlate((names, [Color.White]), (names, [Color.White])));
        plate.Show(1, (-166, "bags: 4"), (62, ""));
        Loop.Step();
        Assert.InRange(plate.Object.Width, least, most);
        // A label is cut if its text is wider than the label, with 0.01 allowed for rounding. Only
        // the names may be cut, and only in the last case; points and bags must fit in each case.
        Assert.All(
            plate.Object.FindAll<Label>().Where(label => label.IsActive),
            label => Assert.Equal(isCut && label.Text == names, label.TextSize.X > label.Object.Width + 0.01f));
    }

    /// <summary>
    /// The colour loses its # and gains the alpha FF, so #FF0000 becomes FF0000FF. A word joiner
    /// behind the &lt; of the name keeps &lt;b&gt; from being read as markup, while the tags of the
    /// format stay intact.
    /// </summary>
    [Fact]
    public void A_hint_shows_a_name_as_it_was_typed() => Assert.Equal(
        "<color=#FF0000FF><\u2060b>Bob</color>",
        HintBar.FormatWithNameAndColor("<color=#{0}>{1}</color>", "<b>Bob", "#FF0000"));

    [Fact]
    public void Dots_come_one_by_one_behind_a_text_that_stands_still()
    {
        GameContent.Register();
        var text = new SceneObject("text", Loop.Scene.Root).Add(new AnimatedLoadingText(TextStyle.Body, "view.loadingscreen.loading"));
        var label = text.Object.Find<Label>()!;
        var width = label.Object.Width;
        // The 0.1 seconds move the checks away from the moments when the dots change: they happen
        // at 0.1, 0.6, 1.1, 1.6 and 2.1 seconds, and the last finds the dots starting over.
        Loop.Step(0.1);
        foreach (var dots in new[] { "", ".", "..", "...", "" })
        {
            Assert.Equal($"Getting your table ready{dots}", label.Text);
            Assert.Equal(width, label.Object.Width);
            Loop.Step(0.5);
        }
    }

    [Theory]
    [InlineData(4, true, true, false, "0 1 2 3 2 1 0 1")]
    [InlineData(4, true, false, false, "0 1 2 3 3 2 1 0 0 1")]
    [InlineData(4, false, true, false, "0 1 2 3 0 1")]
    [InlineData(4, false, true, true, "0 1 2 3 0 1")]
    [InlineData(2, false, true, false, "")]
    public void Dots_pulsate_one_after_the_other(int count, bool pingPong, bool skipEnds, bool zen, string order)
    {
        var dots = new SceneObject("dots", Loop.Scene.Root).Add(
            new PulsatingDots { Count = count, IsPingPongAnimation = pingPong, SkipEndsOnLoop = skipEnds, IsZenAnimation = zen });
        var pulses = new List<int>();
        // A pulse takes 2 seconds, or 1.7 in the zen animation. The loop looks in the middle of
        // each, when the dot is largest.
        var end = zen ? 1.7 : 2;
        for (var i = 0; i < Math.Max(1, order.Split(' ').Length); i++)
        {
            Loop.Step(end / 2);
            // Two dots that are large at once would both be added and spoil the expected order.
            // Without skipped ends a ping-pong repeats the outer dots, as in "3 3" and "0 0"; two
            // dots alone don't pulsate.
            pulses.AddRange(dots.Object.Children.Index().Where(dot => dot.Item.Scale.X > 2).Select(dot => dot.Index));
            Loop.Step(end / 2);
        }
        Assert.Equal(order, string.Join(' ', pulses));
    }

    [Theory]
    [InlineData("wait", 2.5)]
    [InlineData("tap", 1.3)]
    [InlineData("cancel", 1)]
    public void An_exclamation_goes_by_itself_or_when_it_is_told(string how, double seconds)
    {
        var words = new SceneObject("words", Loop.Scene.Root).Fill().Add(new ExclamationText());
        var source = new CancellationTokenSource();
        var end = words.StartExclamation("You win!", source.Token);
        Loop.Step(1);
        Assert.True(words.IsShowing);
        if (how == "tap")
            Loop.Pointer.Tap(words.Object.Find<Button>()!);
        else if (how == "cancel")
            source.Cancel();

        // The limit of 10 seconds ends the loop if the task never completes, and the checks below
        // then fail instead of hanging.
        while (!end.IsCompleted && Clock.Time < 10)
            Loop.Step();
        Assert.Equal(seconds, Clock.Time, 0.1);
        Assert.False(words.IsShowing);
        // A tap ends the exclamation early but completes the task normally; only the token makes
        // it count as cancelled.
        Assert.Equal(how == "cancel", end.IsCanceled);
    }
}
