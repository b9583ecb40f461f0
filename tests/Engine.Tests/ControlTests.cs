/*
 * Drives buttons, toggles, sliders and text fields with a simulated pointer and keyboard, and
 * checks their clicks, values, colours and the keyboard focus. Most tests put controls into the
 * scene with Place, act through Loop.Pointer and Loop.Keys, and then look at what the handlers
 * noted. The focus tests build small screens of scene objects instead, in which Order decides what
 * lies on top.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Input;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class ControlTests : LoopTest
{
    /// <summary>
    /// Counts the controls placed in this test on whatever page, so that no two overlap: they are
    /// 100 wide and 120 apart.
    /// </summary>
    private int place;

    public ControlTests() => Loop.Scene.Root.Size = new(1000, 300);

    [Fact]
    public void A_button_answers_a_tap_and_Enter_but_not_when_it_or_its_group_is_off()
    {
        var button = Place(new Button());
        var clicks = 0;
        button.Clicked += () => clicks++;
        Loop.Pointer.Tap(button);
        Loop.Keys.SetFocus(button, byKey: true);
        Loop.Keys.Press(Key.Enter);
        Assert.Equal(2, clicks);

        // First the button itself is off, then it is on again but the root above it is not
        // interactive. Neither a tap, nor Enter, nor a direct Click may raise the count above the
        // 2 from before.
        button.Interactable = false;
        Loop.Pointer.Tap(button);
        Loop.Keys.Press(Key.Enter);
        button.Interactable = true;
        Loop.Scene.Root.Interactive = false;
        Loop.Pointer.Tap(button);
        button.Click();
        Assert.Equal(2, clicks);
    }

    [Fact]
    public void A_board_that_closes_behind_a_question_leaves_no_ring_there()
    {
        var page = new SceneObject("page", Loop.Scene.Root).Fill();
        var button = new SceneObject("button", page).Fill().Add(new Button());
        Loop.Keys.SetFocus(button, byKey: true);
        // The new scope takes the focus away from the button behind it. Hiding the board gives the
        // focus back, as long as nothing else covers the button.
        var board = new SceneObject("board", page).Fill().Add(new FocusScope());
        Assert.Null(Loop.Keys.Focus);
        board.Object.Active = false;
        Assert.Same(button, Loop.Keys.Focus);

        board.Object.Active = true;
        // The question covers the page as well, so when the board closes this time, the button is
        // still out of reach and must not get the focus back.
        new SceneObject("question", Loop.Scene.Root).Fill().Add(new PressBlocker());
        board.Object.Active = false;
        Assert.Null(Loop.Keys.Focus);
    }

    [Fact]
    public void A_button_that_the_pointer_has_left_looks_released_and_is_not_tapped()
    {
        var button = Place(new Button());
        var clicks = 0;
        button.Clicked += () => clicks++;
        var at = button.Object.WorldPosition;
        Loop.Pointer.Press(at);
        // The button is 40 high, so 200 units away is well outside it.
        Loop.Pointer.Move(at + new Vector2(0, 200));
        Assert.Null(Loop.Pointer.Hovered);
        Loop.Pointer.Release(at + new Vector2(0, 200));
        Assert.Equal(0, clicks);

        // Leaving the button does not end the press for good. The release carries its own
        // position, and since that is on the button again, it counts as a click.
        Loop.Pointer.Press(at);
        Loop.Pointer.Move(at + new Vector2(0, 200));
        Loop.Pointer.Release(at);
        Assert.Same(button, Loop.Pointer.Hovered);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void Handlers_may_be_added_and_removed_while_they_run()
    {
        var button = Place(new Button());
        var calls = new List<string>();
        button.Clicked += Once;
        button.Clicked += () => calls.Add("always");
        button.Click();
        button.Click();
        // The first click runs Once and the lasting handler. The handler added during that click
        // waits for the next one, which runs the lasting handler and then the late one, but no
        // longer Once.
        Assert.Equal(["once", "always", "always", "late"], calls);

        void Once()
        {
            calls.Add("once");
            button.Clicked -= Once;
            button.Clicked += () => calls.Add("late");
        }
    }

    [Fact]
    public void One_toggle_of_a_group_is_on_and_a_tap_on_it_changes_nothing()
    {
        var group = new ToggleGroup();
        var first = Place(new Toggle { Group = group });
        var second = Place(new Toggle { Group = group });
        var told = new List<string>();
        first.Changed += on => told.Add($"first {on}");
        second.Changed += on => told.Add($"second {on}");
        Loop.Pointer.Tap(first);
        Loop.Pointer.Tap(second);
        Loop.Pointer.Tap(second);
        Assert.Same(second, group.Selected);
        // The tap on the second toggle turns the first off before it tells of itself. The third
        // tap hits the toggle that is on already, so it adds nothing.
        Assert.Equal(["first True", "first False", "second True"], told);
        // Only the toggle that is set stays silent. The group still turns the other one off, and
        // that one tells its handlers.
        first.SetWithoutNotify(true);
        Assert.Equal("second False", told[^1]);
    }

    [Fact]
    public void A_slider_follows_drags_and_keys()
    {
        var slider = Place(new Slider { Max = 10, WholeNumbers = true });
        slider.Object.Size = new(120, 40);
        var at = slider.Object.WorldPosition;
        // A press in the middle gives half of 10. A drag far beyond the end stops at Max, the
        // release in the middle sets 5 again, and the Left key takes one step down to 4.
        Loop.Pointer.Press(at);
        Assert.Equal(5, slider.Value);
        Loop.Pointer.Move(new(at.X + 500, at.Y));
        Assert.Equal(10, slider.Value);
        Loop.Pointer.Release(at);
        Loop.Keys.Press(Key.Left);
        Assert.Equal(4, slider.Value);
        // A slider that was given no value starts at its Min, not at 0.
        Assert.Equal(2, Place(new Slider { Min = 2, Max = 10 }).Value);
    }

    [Fact]
    public void Tab_goes_round_the_controls_of_the_topmost_screen()
    {
        var below = Place(new Button());
        var screen = new SceneObject("dialog", Loop.Scene.Root) { Order = 5 };
        var no = new SceneObject("no", screen).Add(new Button());
        var off = new SceneObject("off", screen).Add(new Button { Interactable = false });
        var yes = new SceneObject("yes", screen).Add(new Button());
        var stops = new List<IKeyTarget?>();
        for (var i = 0; i < 3; i++)
        {
            Loop.Keys.Press(Key.Tab);
            stops.Add(Loop.Keys.Focus);
        }
        Loop.Keys.Press(Key.Tab, Modifiers.Shift);
        // Three times Tab gives no, yes and no again, passing the button that is off and going
        // round at the end. Shift+Tab then goes back from the first stop to the last.
        Assert.Equal([no, yes, no, yes], [.. stops, Loop.Keys.Focus]);
        Assert.NotSame(below, Loop.Keys.Focus);
        Assert.NotSame(off, Loop.Keys.Focus);
    }

    [Fact]
    public void Enter_presses_the_main_button_while_neither_a_ring_nor_a_caret_shows_another_place()
    {
        var page = new SceneObject("page", Loop.Scene.Root) { Position = Vector2.Zero };
        var (main, other, field) = (Place(new Button { IsMain = true }, page), Place(new Button(), page), Place(new TextField(), page));
        field.Submitted += () => Told.Add("field");
        main.Clicked += () => Told.Add("main");
        other.Clicked += () => Told.Add("other");
        PressEnter("main");
        Loop.Pointer.Tap(other);
        // The tap itself clicks the other button, hence its name comes first. A tap leaves no
        // ring, so Enter still goes to the main button.
        PressEnter("other main");
        Loop.Pointer.Tap(new Vector2(999, 299));
        PressEnter("main");
        Loop.Pointer.Tap(field);
        // The field has the caret after the tap, so Enter submits it. This ends the editing, and
        // the next Enter reaches the main button again.
        PressEnter("field");
        PressEnter("main");

        Loop.Keys.Press(Key.Tab);
        Assert.Same(main, Loop.Keys.Focus);
        Loop.Keys.Press(Key.Tab);
        PressEnter("other");
        // A hidden element shows no ring.
        other.Object.Active = false;
        PressEnter("main");
        // Of two main buttons, none is what most people want.
        Place(new Button { IsMain = true }, page);
        PressEnter("");

        // Compares all that was told since the last call, including clicks by taps in between, and
        // then clears the list for the next step.
        void PressEnter(string expected)
        {
            Loop.Keys.Press(Key.Enter);
            Assert.Equal(expected, string.Join(' ', Told));
            Told.Clear();
        }
    }

    [Fact]
    public void Tab_goes_on_where_the_focus_was_when_its_element_has_gone_or_moved_and_passes_what_nobody_sees()
    {
        var page = new SceneObject("page", Loop.Scene.Root) { Position = Vector2.Zero };
        var cards = Enumerable.Range(0, 5).Select(_ => Place(new Button(), page)).ToArray();
        // Far outside the root, which is 1000 wide, so Tab must pass this card.
        cards[4].Object.Position = new(5000, 0);
        Tab(cards[0]);
        Tab(cards[1]);
        // The higher order puts this card after its siblings while it has the focus. Tab goes on
        // from its former place to card 2, and after that card is destroyed, to card 3. Card 1
        // then comes last, and the round starts again at card 0.
        cards[1].Object.Order = 1;
        Tab(cards[2]);
        cards[2].Object.Destroy();
        Tab(cards[3]);
        Tab(cards[1]);
        Tab(cards[0]);

        void Tab(Button expected)
        {
            Loop.Keys.Press(Key.Tab);
            Assert.Same(expected, Loop.Keys.Focus);
        }
    }

    [Fact]
    public void Tab_leads_from_a_page_to_the_header_above_it()
    {
        var hidden = Place(new Button());
        var header = new SceneObject("header", Loop.Scene.Root) { Order = 4 };
        var page = new SceneObject("page", Loop.Scene.Root) { Order = 5 };
        // The passage lets Tab go on from the page to the header, the next screen below. The
        // header has none, so the round ends there and the button on the root is never reached.
        page.Add(new FocusPassage());
        IKeyTarget[] stops = [new SceneObject("play", page).Add(new Button()), new SceneObject("close", header).Add(new Button())];
        foreach (var stop in stops.Append(stops[0]))
        {
            Loop.Keys.Press(Key.Tab);
            Assert.Same(stop, Loop.Keys.Focus);
        }
        Loop.Keys.Press(Key.Tab, Modifiers.Shift);
        Assert.Same(stops[1], Loop.Keys.Focus);
        Assert.NotSame(hidden, Loop.Keys.Focus);
    }

    [Fact]
    public void A_control_shows_its_state()
    {
        var button = Place(new Button());
        var box = button.Object.Add(new Box());
        button.Picture = box;
        Loop.Pointer.Move(button.Object.WorldPosition);
        // 0.2 seconds are 12 frames, so the colour is compared after the control has had time to
        // show its new state.
        Loop.Step(0.2);
        Assert.Equal(StateColors.Default.Highlighted, box.Color);
        button.Interactable = false;
        Loop.Step(0.2);
        Assert.Equal(StateColors.Default.Disabled, box.Color);
    }

    /// <summary>
    /// Add returns the control, so a test can create and place it in one expression. Without a page
    /// it goes right under the root.
    /// </summary>
    private T Place<T>(T control, SceneObject? page = null)
        where T : Control =>
        new SceneObject("control", page ?? Loop.Scene.Root) { Size = new(100, 40), Position = new(100 + (120 * place++), 100) }.Add(control);
}
