using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>Asks a question on the table, to be answered with yes or no, or only with "ready".</summary>
public sealed class AskBoolDialog : QuestionPanel, IDataView<AskBoolDialog.Data>, IDataView<AskBoolDialog.SingleButtonData>, ITestCases
{
    private readonly Button yesButton = Button(DialogView.BtnYes);
    private readonly Button noButton = Button(DialogView.BtnNo, ButtonStyle.Outline);

    public static IReadOnlyList<TestCase> TestCases { get; } =
    [
        new TestCase<Data>("knock", new("You can knock with 7 points.", "Knock", "Play on")),
        new TestCase<SingleButtonData>("pass", new("Pass these three cards to <color=#3E8EF7>Odette</color>?", "Pass cards")),
    ];

    public void SetData(Data data)
    {
        SetData(new SingleButtonData(data.Title, data.YesButton, data.YesButtonColor));
        noButton.Shown().SetText(data.NoButton);
        noButton.OverrideBorder(data.NoButtonColor ?? ButtonStyle.Outline.Border);
        if (Width is null)
            MakeEqual(yesButton, noButton);
    }

    public void SetData(SingleButtonData data)
    {
        Title = data.Title;
        noButton.Hidden();
        yesButton.SetText(data.Button);
        yesButton.OverrideEnabledColor(data.ButtonColor ?? Theme.Agree);
    }

    /// <summary>Shows a question until it is answered.</summary>
    public Task<bool> Ask(Data question, CancellationToken ct)
    {
        SetData(question);
        return Ask(Unhurried(Select), ct);
    }

    /// <summary>Shows a question with a single answer until the player gives it.</summary>
    public Task Ask(SingleButtonData question, CancellationToken ct)
    {
        SetData(question);
        return Ask(Select, ct);
    }

    public Task<bool> Select(CancellationToken ct) => AsyncFlow.Together<bool>()
        .Add(cancelled => AsyncUtil.SelectButton(yesButton, cancelled), () => true)
        .Add(cancelled => AsyncUtil.SelectButton(noButton, cancelled), () => false)
        .AwaitAny(ct);

    protected override SceneObject BuildAnswers() => Width is null
        ? Row(align: Align.Centre).With(noButton, yesButton)
        : Column(spacing: 8).GrowWidth().With(yesButton.GrowWidth(), noButton.GrowWidth());

    private static void MakeEqual(params Button[] buttons)
    {
        var width = buttons.Max(button => button.Object.Find<Label>()!.TextSize.X) + (2 * ButtonMargin);
        foreach (var button in buttons)
            button.Object.GetOrAdd<LayoutItem>().MinWidth = width;
    }

    /// <summary>A question with two answers. The yes button is filled with its colour, the no button only has an outline.</summary>
    public sealed record Data(string Title, string YesButton, string NoButton, Color? YesButtonColor = null, Color? NoButtonColor = null);

    /// <summary>A question with a single answer, which the player can give at any time.</summary>
    public sealed record SingleButtonData(string Title, string Button, Color? ButtonColor = null);
}
