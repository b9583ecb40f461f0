using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>Asks for a suit, or lets the player pass.</summary>
public sealed class AskSuitDialog : QuestionPanel, IDataView<AskSuitDialog.Data>, ITestCases
{
    private static readonly CardSuit[] Order = [CardSuit.Spades, CardSuit.Diamonds, CardSuit.Clubs, CardSuit.Hearts];

    private readonly SuitButton[] suits = [.. Order.Select(suit => new SceneObject(suit.ToString()).Add(new SuitButton(suit)))];
    private readonly Button passButton = Button(DialogView.BtnNo, ButtonStyle.Outline);

    public static IReadOnlyList<TestCase> TestCases { get; } =
    [
        new TestCase<Data>("all", new("Which suit is trump?", Order, "Pass", HasPassButton: true)),
        new TestCase<Data>("two", new("You have to name a suit.", [CardSuit.Hearts, CardSuit.Spades], "", HasPassButton: false, Theme.OtherTeam)),
    ];

    public void SetData(Data data)
    {
        Title = data.Title;
        foreach (var button in suits)
            button.ShownIf(data.ActiveSuits.Contains(button.Suit));
        passButton.ShownIf(data.HasPassButton).SetText(data.PassButton);
        if (data.PassButtonColor is not { } color)
            return;
        passButton.OverrideBorder(color);
        foreach (var button in suits)
            button.SetData(color);
    }

    /// <summary>Shows a question until it is answered.</summary>
    public Task<CardSuit> Ask(Data question, CancellationToken ct)
    {
        SetData(question);
        return Ask(Unhurried(Select), ct);
    }

    /// <summary>Waits for the player's choice of a suit; the default if the player passes.</summary>
    public Task<CardSuit> Select(CancellationToken ct) => AsyncFlow.Together<CardSuit>()
        .Add(suits.Select(button => new Select<CardSuit>(async cancelled =>
        {
            await button.SelectButton(cancelled);
            return button.Suit;
        })))
        .Add(cancelled => AsyncUtil.SelectButton(passButton, cancelled), () => CardSuit.DEFAULT)
        .AwaitAny(ct);

    protected override SceneObject BuildAnswers() => Row(align: Align.Centre).With([.. suits.Select(button => button.Object), passButton]);

    /// <param name="Title">The question.</param>
    /// <param name="ActiveSuits">The suits to choose from.</param>
    /// <param name="PassButton">The text on the button to pass.</param>
    /// <param name="HasPassButton">Whether the player may pass.</param>
    /// <param name="PassButtonColor">The colour of the pass button and of a chosen suit, if it isn't the usual one.</param>
    public sealed record Data(
        string Title, IReadOnlyList<CardSuit> ActiveSuits, string PassButton, bool HasPassButton, Color? PassButtonColor = null);
}

/// <summary>A button for a suit. When it is pressed, it lights up for a moment before the answer counts.</summary>
public sealed class SuitButton(CardSuit suit) : Component
{
    private const float FlashSeconds = 0.1f;

    private static readonly Color EnabledColor = Color.Clear;

    private readonly Button button = new() { Colors = StateColors.Paper };
    private readonly Box border = new() { Fill = Theme.Paper, Radius = 16, BorderWidth = 5, BorderColor = EnabledColor };
    private Color selectedColor = Theme.Accent;

    public CardSuit Suit => suit;

    /// <summary>Sets the colour that the button has when it is chosen; null for the usual one.</summary>
    public void SetData(Color? newSelectedColor) => selectedColor = newSelectedColor ?? Theme.Accent;

    public async Task SelectButton(CancellationToken ct)
    {
        border.BorderColor = EnabledColor;
        await AsyncUtil.SelectButton(button, ct);
        border.BorderColor = selectedColor;
        await Clock.FrameDelay(FlashSeconds, ct);
        border.BorderColor = EnabledColor;
    }

    protected override void Created()
    {
        Object.Size = new(64, 64);
        Object.Add(border);
        Object.With(new SceneObject("suit").Filling(14).Add(new Sprite { Artwork = Artworks.Of(suit, CardFaceSet.Classic.ColoursOf(suit).Ink) }));
        Object.Add(button);
    }
}
