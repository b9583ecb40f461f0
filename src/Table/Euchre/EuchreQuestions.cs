using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Euchre;

namespace Tavorin.Zorvik.Table.Euchre;

/// <summary>The questions that a player is asked in a round of Euchre.</summary>
internal static class EuchreQuestions
{
    /// <summary>Asks the player for the move that the state needs, and answers the state after it.</summary>
    /// <param name="data">The state.</param>
    /// <param name="player">The player in turn.</param>
    /// <param name="askBool">Asks whether the up card's suit becomes trump, or whether to play without the partner.</param>
    /// <param name="askSuit">Asks for a suit. The default means that the player passes.</param>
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
