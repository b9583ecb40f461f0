/*
 * Checks that input meant for one question of the dialog can't answer the next. Both tests reuse a
 * single dialog and ask twice in a row: one answers by pointer, the other by keyboard. The task
 * returned by Ask shows whether an answer was taken, and which.
 */
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Zorvik.Table.Boards;

namespace Tavorin.Zorvik.Table.Tests.Boards;

public sealed class AskBoolDialogTests : LoopTest
{
    private readonly AskBoolDialog dialog;

    public AskBoolDialogTests()
    {
        GameContent.Register();
        Loop.Scene.Root.Size = new(1280, 720);
        dialog = new SceneObject("question", Loop.Scene.Root).Add(new AskBoolDialog());
        dialog.HideInstant();
    }

    [Theory]
    [InlineData(0.1)]
    [InlineData(0.5)]
    public void A_second_click_in_a_hurry_answers_no_other_question(double later)
    {
        var first = dialog.Ask(new AskBoolDialog.Data("Make hearts trump?", "Order up the dealer", "Pass"), default);
        Loop.Step(1);
        // Kept as a position, because the next question has other texts on its buttons and the
        // hurried click lands where the first one did.
        var place = FindButton("Order up the dealer")!.Object.WorldPosition;
        Loop.Pointer.Tap(place);
        Loop.Step(0.05);
        Assert.True(first.Result);

        var second = dialog.Ask(new AskBoolDialog.Data("Play alone?", "Yes", "No"), default);
        Loop.Step(later);
        Loop.Pointer.Tap(place);
        Loop.Step(0.5);
        // The click came 0.1 or 0.5 seconds after the question and must have been dropped, not
        // merely delayed.
        Assert.False(second.IsCompleted);

        // By now the question is 0.6 or 1 second old, and a click counts again.
        Loop.Pointer.Tap(FindButton("No")!);
        Loop.Step(0.05);
        Assert.False(second.Result);
    }

    [Fact]
    public void The_next_question_begins_without_the_ring_of_the_last_answer()
    {
        var first = dialog.Ask(new AskBoolDialog.Data("Make hearts trump?", "Order up the dealer", "Pass"), default);
        Loop.Step(1);
        Press(Key.Tab, Key.Tab, Key.Enter);
        Assert.True(first.Result);

        var second = dialog.Ask(new AskBoolDialog.Data("Play alone?", "Yes", "No"), default);
        Loop.Step(1);
        // Nothing has the focus yet, so Enter alone must not answer. One Tab then reaches "No",
        // and a second would reach "Yes", as above.
        Press(Key.Enter);
        Assert.False(second.IsCompleted);
        Press(Key.Tab, Key.Enter);
        Assert.False(second.Result);

        void Press(params ReadOnlySpan<Key> keys)
        {
            foreach (var key in keys)
            {
                Loop.Keys.Press(key);
                Loop.Keys.Release(key);
            }
            Loop.Step(0.05);
        }
    }
}
