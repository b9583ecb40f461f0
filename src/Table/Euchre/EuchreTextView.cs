/*
 * Writes the state as text with links and turns a pressed link into the player's move. Ask lets
 * AskMove choose the question by phase, shows it, waits for one of its links and returns the state
 * after the move. The id written into a link is the same string that SelectLink waits for and that
 * is parsed afterwards, so the text and the list of ids have to agree. The view is opened with the
 * object and is owned by it until Dispose.
 */
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Euchre;

namespace Tavorin.Zorvik.Table.Euchre;

/// <summary>Shows a game as text, for developers: the whole state as the seat sees it, and links for all possible answers.</summary>
public sealed class EuchreTextView(ViewController screens, uint localPlayerId)
    : IGameListener<EuchreData>, IAsyncInput<EuchreData>, IQuit, IDisposable
{
    private const string QuitLink = "quit";

    private readonly TextView view = screens.OpenView<TextView>();

    public event Action<string>? OnAction;

    public void PushGame(EuchreData data) => view.SetData(GameAsString(data));

    /// <summary>Confirms the end of a round at once, since the text view has no score to look at.</summary>
    public void PushAction(string action)
    {
        Log.Info($"Received action with id {action}");
        if (action == GameActions.EndRound)
            OnAction?.Invoke(action);
    }

    /// <summary>
    /// Only the id "y" counts as yes. Suit ids are names of CardSuit, so Enum.Parse turns them back
    /// into the suit, and the pass link carries the name of DEFAULT, which AskMove hands to
    /// MakeTrump as a pass.
    /// </summary>
    public Task<EuchreData> Ask(EuchreData data, uint player, CancellationToken ct) => data.AskMove(
        player,
        async () => await Ask(data, GetTitle(data.Phase), [("y", "YES"), ("n", "NO")], ct) == "y",
        async () => Enum.Parse<CardSuit>(await Ask(data, GetTitle(data.Phase), SuitLinks(data), ct)),
        async () =>
        {
            // The text is set anew before the wait, so that the card links on the screen belong to
            // this state. A pressed card comes back as its ID, which the move takes as a number.
            PushGame(data);
            var move = data.Phase == EuchrePhase.DiscardCard ? EuchreRules.DiscardCard : EuchreRules.PlayCard;
            return move.Apply(data, player, int.Parse(await SelectLink(PlayableCards(data).Select(LinkOf), ct)));
        });

    /// <summary>
    /// Completes only when the quit link is pressed, and otherwise ends by cancellation.
    /// GameAsString puts that link in the first line, so it is also there while a question is open.
    /// </summary>
    public async Task<QuitInfo> SelectQuit(CancellationToken ct)
    {
        await SelectLink([QuitLink], ct);
        return new QuitInfo(localPlayerId, QuitReason.PressedQuit);
    }

    public void Dispose() => view.Dispose();

    /// <summary>
    /// The last case serves PickAnyTrump and StickTheDealer, the two phases in which AskMove asks
    /// for a suit.
    /// </summary>
    private static string GetTitle(EuchrePhase phase) => phase switch
    {
        EuchrePhase.PickUpCardTrump => "Do you want the up card as trump?",
        EuchrePhase.AskPlayAlone => "Do you want to go alone?",
        EuchrePhase.AskPartnerPlayAlone => "Will you allow your partner to go alone?",
        _ => "Pick a suit for trump",
    };

    /// <summary>
    /// The dealer who is stuck must name a suit, so that phase has no pass link. In the other phase
    /// it comes after the valid suits.
    /// </summary>
    private static IEnumerable<(string Id, string Text)> SuitLinks(EuchreData data)
    {
        var suits = data.GetValidTrumpSuits().Select(suit => ($"{suit}", $"{suit}".ToUpperInvariant()));
        return data.Phase == EuchrePhase.StickTheDealer ? suits : suits.Append(($"{CardSuit.DEFAULT}", "PASS"));
    }

    private static string LinkOf(Card card) => $"{card.ID}";

    /// <summary>Shows a question below the state, and after it the player's answer.</summary>
    private async Task<string> Ask(EuchreData data, string title, IEnumerable<(string Id, string Text)> answers, CancellationToken ct)
    {
        // The answers are read three times: for the links, for the ids to wait for, and to find
        // the text of the chosen one.
        var links = answers.ToList();
        Show(string.Join(", ", links.Select(link => $"<b><u><link={link.Id}>{link.Text}</link></u></b>")));
        // If the view gives null, SelectLink throws OperationCanceledException, and the line with
        // the chosen answer is not shown.
        var answer = await SelectLink(links.Select(link => link.Id), ct);
        Show($"<b>You chose: {links.Find(link => link.Id == answer).Text}</b>");
        return answer;

        void Show(string text) => view.SetData($"{GameAsString(data)}\n<b>{title}</b>\n{text}");
    }

    /// <summary>Waits for one of these links. Presses on other links are ignored.</summary>
    private async Task<string> SelectLink(IEnumerable<string> ids, CancellationToken ct) =>
        await view.SelectAnyIdOf([.. ids], ct) ?? throw new OperationCanceledException(ct);

    /// <summary>
    /// Empty unless the local player is in turn to play or discard. Both Describe and Ask use this
    /// list, so the cards that are drawn as links are those that Ask waits for. When discarding,
    /// the whole hand may be chosen.
    /// </summary>
    private List<Card> PlayableCards(EuchreData data) => data.InTurnId != localPlayerId ? [] : data.Phase switch
    {
        EuchrePhase.PlayCard => data.GetPlayableCards(localPlayerId),
        EuchrePhase.DiscardCard => data.GetPlayerHand(localPlayerId),
        _ => [],
    };

    private string GameAsString(EuchreData data)
    {
        // The lines after these three appear only when they have something to tell. The suit to
        // follow, for example, needs a card in the trick.
        List<string> lines = [$"<link={QuitLink}>QUIT X</link>", $"{data.Phase}", $"DealerId is {data.DealerId}"];
        if (data.TrickWinner != GameData.NoPlayer)
            lines.Add($"Latest trick winnerId {data.TrickWinner}");
        if (data.Trump != TrumpData.Empty)
            lines.Add($"trump is {data.Trump.Suit}");
        if (data.AnyGoingAlone)
            lines.Add($"PlayerId {data.Alone.PlayerId} is going alone");
        if (data.Phase == EuchrePhase.PlayCard && data.Trick.Count > 0)
            lines.Add($"Suit to follow: {data.LedSuit}");
        lines.AddRange(["", "", $"Play pile cards ({data.Trick.Count}): {Names(data.Trick)}", "", ""]);
        return string.Join('\n', lines.Concat(data.PlayerIds.SelectMany(player => Describe(data, player)))) + "\n";
    }

    private string[] Describe(EuchreData data, uint player)
    {
        var (score, tricks, hand) = (data.RoundScore[player], data.TrickScore[player], data.GetPlayerHand(player));
        // For other seats only the number of cards is told, not the cards themselves.
        if (player != localPlayerId)
        {
            var who = player == data.GetPartnerPlayerId(localPlayerId) ? "Your partner" : "Player";
            return
            [
                $"{who} {player}'s total score is {score} and they won {tricks} tricks this round",
                data.SitsOut(player) ? $"PlayerId {player} is not playing this round." : $"PlayerId {player}: cards in hand ({hand.Count})",
                "",
            ];
        }
        var playable = PlayableCards(data);
        // A playable card with ID 7 becomes a link with the id 7; other cards stay plain text and
        // can't be pressed.
        var cards = hand.Select(card =>
            playable.Contains(card) ? $"<link={LinkOf(card)}><b><u>{card.ToSimplifiedString()}</u></b></link>" : card.ToSimplifiedString());
        return
        [
            $"My total score is {score} and I've won {tricks} tricks this round",
            data.SitsOut(player) ? "I'm not playing this round." : $"PlayerId {player}: hand {string.Join(", ", cards)}",
            "",
        ];
    }

    private static string Names(IEnumerable<Card> cards) => string.Join(", ", cards.Select(card => card.ToSimplifiedString()));
}
