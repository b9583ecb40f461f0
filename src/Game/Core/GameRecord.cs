using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>
/// Writes a game down as text, one fact a line. Each game tells what happened between two states.
/// Other programs read these lines: never change one, only add.
/// </summary>
public abstract class GameRecord<TData>(TextWriter output) : IGameListener<TData>
    where TData : GameData
{
    private TData? last;

    public void PushGame(TData data)
    {
        if (last is not null)
        {
            foreach (var fact in Facts(last, data))
                output.WriteLine(fact);
        }
        last = data;
    }

    public void PushAction(string action)
    {
        if (action == GameActions.StartGame)
            last = null;
    }

    /// <summary>How the game ended: every seat's position, unless a game tells it in its own way.</summary>
    public virtual IEnumerable<string> End(TData data, SeatTable<int> positions) =>
        positions.Select(player => $"end {data.SeatOf(player.Key)} {player.Value}");

    protected abstract IEnumerable<string> Facts(TData before, TData now);

    /// <summary>Rank and suit: <c>TH</c>, <c>AS</c>, <c>2C</c>.</summary>
    protected static string Name(Card card) => new CardSuitFaceData(card.Face, card.Suit).Name;

    protected static char Name(CardSuit suit) => CardSuitFaceData.LetterOf(suit);

    protected static string Names(IEnumerable<Card> cards) => string.Join(' ', cards.Select(Name));
}

/// <summary>What all trick games write down: the hands, each card that is played, and who takes the trick.</summary>
public class TrickGameRecord<TData>(TextWriter output) : GameRecord<TData>(output)
    where TData : TrickGameData
{
    protected override IEnumerable<string> Facts(TData before, TData now)
    {
        foreach (var (seat, player) in now.PlayerIds.Index())
        {
            if (before.HandsAreEmpty() && !now.HandsAreEmpty())
                yield return $"deal {seat} {Names(now.GetPlayerHand(player))}";
            if (now.HasPlayedCard(player) && !before.HasPlayedCard(player))
                yield return $"play {seat} {Name(now.Cards.GetCard(now.PlayedCards[player]))}";
        }
        if (before.PlayerIds.Any(before.HasPlayedCard) && !now.PlayerIds.Any(now.HasPlayedCard))
            yield return $"trick {now.SeatOf(now.TrickWinner)}";
    }
}
