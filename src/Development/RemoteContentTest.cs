/*
 * Tries out RemoteContentLoader with a sample card, whose back can be swapped, and a deck laid out
 * face up. BuildContent starts with the packaged default art. Work then lists the backs that the
 * loader finds and repeats two flows side by side: SwapFlow waits for a button and loads the
 * design, ExceptionFlow reports failures. The flows share loaderException, which the loader's
 * event sets and ExceptionFlow shows and clears.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;
using static Tavorin.Nimbrel.UI.Elements;
using static Tavorin.Zorvik.Cards.Content.CardContentConstants;

namespace Tavorin.Zorvik.Development;

/// <summary>Shows any back and any deck that the content loader finds. If it finds none, the page says why.</summary>
internal sealed class RemoteContentTest(AppPass app) : DevelopmentPage(
    "Content", "Choose a design or type one in. If its art is missing, the default is shown.")
{
    private const float SideWidth = 268;
    private const double HalfTurnSeconds = 0.15;

    private readonly RemoteContentLoader loader = new(app.Catalogs);
    private readonly SceneObject optionsContainer = Grid(columns: 1, spacing: 4);
    private readonly SceneObject deckContainer = Grid(columns: 13, spacing: 6);
    private readonly TextField input = Field("Design");
    private readonly Button swapButton = Button("Swap back");
    private readonly Button deckButton = Button("Lay deck", ButtonStyle.Primary);
    private readonly Sprite card = new SceneObject("card") { Size = new(100, 140) }.Add(new Sprite());

    /// <summary>The loader's last failure, until it is shown.</summary>
    private Exception? loaderException;

    /// <summary>The name of the design that was typed in, without the tag of content ids.</summary>
    private string Design => input.Text.Trim().Replace(BackTag + TagDivider, "").Replace(FrontTag + TagDivider, "");

    protected override SceneObject BuildContent()
    {
        // Keeps just the latest failure: a second one that arrives before ExceptionFlow has looked
        // replaces the first.
        loader.OnLoadException += error => loaderException = error;
        card.Artwork = PackagedContent.Backs[DefaultBackId].With(CardHalo.Shadow);
        Lay(PackagedContent.Fronts[DefaultFrontId]);
        return Row(spacing: 40, align: Align.UpperLeft).GrowWidth().GrowHeight().With(
            Column(spacing: 16).Width(SideWidth).With(
                card,
                input.GrowWidth(),
                Row(spacing: 8).GrowWidth().With(swapButton.GrowWidth(), deckButton.GrowWidth()),
                Scroll(optionsContainer.GrowWidth()).GrowWidth().HeightUpTo(250)),
            deckContainer.GrowWidth());
    }

    protected override async Task Work(CancellationToken ct)
    {
        try
        {
            // The list comes first, so the two buttons are answered only after it is complete. If
            // listing throws, neither flow starts and the dialog below appears.
            await PopulateBacks(ct);
            await AsyncFlow.Together()
                .Add(token => AsyncUtil.Repeat(SwapFlow, token))
                .Add(token => AsyncUtil.Repeat(ExceptionFlow, token))
                .AwaitAll(ct);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            // Cancellation isn't caught, since leaving the page is no failure. After any other
            // error Work ends with this dialog, and the buttons are no longer answered.
            await Dialog.ShowMessage("Test scene failed", $"{error}", ct);
        }
    }

    private async Task PopulateBacks(CancellationToken ct)
    {
        foreach (var design in await loader.GetAvailableBacks(ct))
        {
            var option = Button(design, ButtonStyle.Quiet);
            // Only fills in the name; loading waits for one of the two buttons.
            option.Clicked += () => input.Text = design;
            optionsContainer.With(option);
        }
    }

    /// <summary>
    /// Waits for whichever button is pressed first and runs its action. Repeat starts the next wait
    /// when that action has ended, so a swap and a deck don't load at the same time.
    /// </summary>
    private Task SwapFlow(CancellationToken ct) => AsyncFlow.Branch()
        .AddBranch(swapButton.Select, SwapCardBack)
        .AddBranch(deckButton.Select, LoadDeck)
        .Await(ct);

    private async Task ExceptionFlow(CancellationToken ct)
    {
        await AsyncUtil.WaitUntil(ct, () => loaderException is not null);
        var message = loaderException!.Message;
        // Cleared before the dialog is awaited, so a failure that comes in while the dialog is
        // open is kept for the next round instead of being wiped.
        loaderException = null;
        await Dialog.ShowMessage("Failed to load", message, ct);
    }

    private async Task SwapCardBack(CancellationToken ct)
    {
        if (Design.Length == 0)
            return;
        // Design has lost its tag, if one was typed, and gets the right one here. A bare name and
        // a full content id therefore lead to the same back.
        var back = await loader.LoadBack(BackTag + TagDivider + Design, ct);
        // Shows the ace of spades in between, so the swap is visible even if the new back equals
        // the old one. Turn only starts its animation and returns, hence the delay after each. The
        // back is loaded beforehand, so the card doesn't rest on its face during a slow load.
        Turn(PackagedContent.Fronts[DefaultFrontId][CardSuit.Spades, CardFace.Ace]!);
        await Clock.FrameDelay(1, ct);
        Turn(back);
        await Clock.FrameDelay(1, ct);
    }

    private async Task LoadDeck(CancellationToken ct)
    {
        if (Design.Length == 0)
            return;
        // The loader wants the ids of both sides, but only the fronts are laid out; the sample
        // card keeps its back.
        var deck = await loader.LoadDeck(FrontTag + TagDivider + Design, BackTag + TagDivider + Design, ct);
        Lay(deck.Fronts);
    }

    /// <summary>
    /// Replaces the cards on view with one deck. The art of each card is used without a null check,
    /// so fronts must hold a picture for every face that GetDecks returns.
    /// </summary>
    private void Lay(CardFronts fronts)
    {
        deckContainer.DestroyChildren();
        foreach (var face in CardUtils.GetDecks(1))
        {
            var picture = new SceneObject($"{face.Suit}-{face.Face}") { Size = new(62, 87) };
            picture.Add(new Sprite { Artwork = fronts[face.Suit, face.Face]!.With(CardHalo.Shadow) });
            deckContainer.With(picture);
        }
    }

    /// <summary>
    /// Mimics a flip by narrowing the card to nothing in 0.15 seconds, changing the art while there
    /// is no width to see it, and widening it again: 0.3 seconds in all.
    /// </summary>
    private void Turn(CardSide side) => new Sequence()
        .Append(card.Object.ScaleXTo(0, HalfTurnSeconds))
        .Call(() => card.Artwork = side.With(CardHalo.Shadow))
        .Append(card.Object.ScaleXTo(1, HalfTurnSeconds));
}
