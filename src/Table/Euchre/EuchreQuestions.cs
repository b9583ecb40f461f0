using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Euchre;

namespace Tavorin.Zorvik.Table.Euchre;

/// <summary>What a person is asked in a round, however the table asks it.</summary>
internal static class EuchreQuestions
{
    /// <summary>Asks for what the state waits for, and yields the state after it.</summary>
    /// <param name="data">The state.</param>
    /// <param name="player">Who is in turn.</param>
    /// <param name="askBool">Asks for the suit of the up card, or for a round without the partner.</param>
    /// <param name="askSuit">Asks for a suit; none is a pass.</param>
    /// <param name="askCard">Asks for a card, to play it or to put it away.</param>
    public static async Task<EuchreData> AskMove(
        this EuchreData data, uint player, Func<Task<bool>> askBool, Func<Task<CardSuit>> askSuit, Func<Task<EuchreData>> askCard)
    {
        return data.Phase switch
        {
            EuchrePhase.PickUpCardTrump => MakeTrump(await askBool() ? data.TopPlayPileCard.Suit : CardSuit.DEFAULT),
            EuchrePhase.PickAnyTrump or EuchrePhase.StickTheDealer => MakeTrump(await askSuit()),
            EuchrePhase.AskPlayAlone or EuchrePhase.AskPartnerPlayAlone =>
                EuchreRules.PlayAlone.Apply(data, player, data.AnswerAlone(player, await askBool())),
            _ => await askCard(),
        };

        EuchreData MakeTrump(CardSuit suit) => EuchreRules.MakeTrump.Apply(data, player, suit);
    }
}
