using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Euchre;

/// <summary>Decides all by chance.</summary>
public sealed class EuchreAIRandomBehaviour(IDelay delay, Random random) : EuchreSimplePlayer(delay, random)
{
    protected override bool Agrees(EuchreData data) => TossCoin();

    protected override CardSuit NameTrump(EuchreData data) => TossCoin() ? AnyOf(data.GetValidTrumpSuits()) : CardSuit.DEFAULT;
}

/// <summary>Never makes trump of its own will, and lets its partner play alone.</summary>
public sealed class EuchreAICompliantBehaviour(IDelay delay, Random random) : EuchreSimplePlayer(delay, random)
{
    protected override bool Agrees(EuchreData data) => data.Phase == EuchrePhase.AskPartnerPlayAlone;

    protected override CardSuit NameTrump(EuchreData data) => CardSuit.DEFAULT;
}

/// <summary>Plays and discards any card that it may, and names any suit if it must.</summary>
public abstract class EuchreSimplePlayer(IDelay delay, Random random) : RandomPlayer<EuchreData>(delay, random)
{
    private const double AIDelay = 3;

    /// <summary>Answers whether the open card's suit becomes trump, or whether a player plays alone.</summary>
    protected abstract bool Agrees(EuchreData data);

    /// <summary>Names a suit as trump, or the default to pass.</summary>
    protected abstract CardSuit NameTrump(EuchreData data);

    protected sealed override (EuchreData Next, double Seconds) Choose(EuchreData data, uint player)
    {
        return (data.Phase switch
        {
            EuchrePhase.PickUpCardTrump => MakeTrump(Agrees(data) ? data.TopPlayPileCard.Suit : CardSuit.DEFAULT),
            EuchrePhase.PickAnyTrump => MakeTrump(NameTrump(data)),
            EuchrePhase.StickTheDealer => MakeTrump(AnyOf(data.GetValidTrumpSuits())),
            EuchrePhase.AskPlayAlone or EuchrePhase.AskPartnerPlayAlone =>
                EuchreRules.PlayAlone.Apply(data, player, data.AnswerAlone(player, Agrees(data))),
            EuchrePhase.DiscardCard => EuchreRules.DiscardCard.Apply(data, player, AnyOf(data.GetPlayerHand(player)).ID),
            _ => EuchreRules.PlayCard.Apply(data, player, AnyOf(data.GetPlayableCards(player)).ID),
        }, AIDelay);

        EuchreData MakeTrump(CardSuit suit) => EuchreRules.MakeTrump.Apply(data, player, suit);
    }
}
