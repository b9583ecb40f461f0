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
    [InlineData(0.3)]
    public void A_question_after_a_yes_hears_no_second_click_and_then_a_no(double later)
    {
        var first = dialog.Ask(new AskBoolDialog.Data("Make hearts trump?", "Order up the dealer", "Pass"), default);
        Loop.Step(1);
        var place = FindButton("Order up the dealer")!.Object.WorldPosition;
        Loop.Pointer.Tap(place);
        Loop.Step(0.05);
        Assert.True(first.Result);

        var second = dialog.Ask(new AskBoolDialog.Data("Play alone?", "Yes", "No"), default);
        Loop.Step(later);
        Loop.Pointer.Tap(place);
        Loop.Step(0.5);
        Assert.False(second.IsCompleted);

        Loop.Pointer.Tap(FindButton("Yes")!.Object.WorldPosition with { X = 1280 - FindButton("Yes")!.Object.WorldPosition.X });
        Loop.Step(0.05);
        Assert.False(second.Result);
    }

    [Fact]
    public void Without_a_press_before_it_the_yes_stands_on_the_right()
    {
        dialog.Ask(new AskBoolDialog.Data("Play alone?", "Yes", "No"), default).Forget();
        Loop.Pointer.Move(new(700, 350));
        Loop.Step(1);

        Assert.True(FindButton("Yes")!.Object.WorldPosition.X > FindButton("No")!.Object.WorldPosition.X);
    }
}
