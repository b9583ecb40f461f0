/*
 * Turns the state of a Solitaire game into bytes and back. The fields carry no names, so Write and
 * Read must go through them in the same order and with the same types, and a change to one needs
 * the same change in the other. The config is not among the bytes: Read puts in the one from the
 * constructor. In memory the latest move is last at both ends, and only the device's bytes have it
 * first.
 */
using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Solitaire;

/// <summary>
/// The state as bytes. Hidden cards keep their faces, because no other player could see them. A device sends its
/// latest move first, but the server sends the latest move last.
/// </summary>
/// <param name="config">The rules of the game. Both ends know them, so they are not sent.</param>
/// <param name="isOnServer">Whether this is the game server's end.</param>
public sealed class SolitaireSerializer(SolitaireRuleConfig config, bool isOnServer = false)
    : BinarySerializer<SolitaireData>(SerializerId.Solitaire)
{
    protected override void Write(BinaryWriter writer, SolitaireData data)
    {
        writer.Write(data.PlayerId);
        // Each pile is fetched once here, as the loop below needs the pile of every card.
        var piles = data.Cards.GroupBy(card => card.Region).ToDictionary(pile => pile.Key, pile => data.Cards.In(pile.Key));
        writer.List(data.Cards, (writer, card) =>
        {
            var pile = piles[card.Region];
            // Only an open tableau card with another on top names its neighbour. In an open pile
            // of king, queen and jack, the king writes the queen's ID and the jack writes Nothing.
            // Leaving out the last card also keeps the index below within the pile.
            var isCovered = SolitaireRegions.IsTableau(card.Region) && card.IsKnown && pile[^1] != card;
            writer.Write(isCovered ? pile[pile.IndexOf(card) + 1].ID : GameData.Nothing);
            writer.Write(data.AttachedToThis[card.ID]);
            writer.Write(card);
        });
        writer.Write((byte)data.Phase);
        writer.Write(data.HasPlayed);
        writer.Write(data.HasRequestedPlayerReset);
        writer.Write(data.HasRequestedPlayerUndo);
        // With moves A, B and C made in that order, a device writes C, B, A and the server A, B,
        // C.
        writer.List(isOnServer ? data.MoveHistory : [.. data.MoveHistory.Reverse()], static (writer, move) =>
        {
            writer.Write((byte)move.MoveType);
            writer.Write(move.CardId);
            writer.Write(move.FromRegionId);
            writer.Write(move.ToRegionId);
        });
        // Read takes each entry as a key, the move type, with a pair of numbers as its value, so
        // these three stay in this order.
        writer.List(data.ScoreData, static (writer, score) =>
        {
            writer.Write((byte)score.MoveType);
            writer.Write(score.TimesAchieved);
            writer.Write(score.TotalScore);
        });
        writer.Write(data.RoundsWithoutPlayedCards);
        writer.Write(data.HasPlayedThisRound);
        writer.Write(data.CanAutoComplete);
    }

    protected override SolitaireData Read(BinaryReader reader)
    {
        var playerId = reader.ReadUInt32();
        var cards = reader.List(() =>
        {
            // The card that lies on this one. It follows from the pile.
            reader.ReadInt32();
            return (AttachedToThis: reader.ReadInt32(), Card: reader.ReadCard());
        });
        // Initializers run from top to bottom, and most of these take the next bytes from the
        // reader. Sorting them differently would still compile but misread the state. The empty
        // deck only fills the constructor's parameter until Cards is set.
        return new SolitaireData(playerId, new Deck([]))
        {
            Config = config,
            Cards = new Deck(cards.Select(card => card.Card)),
            AttachedToThis = [.. cards.Select(card => card.AttachedToThis)],
            Phase = (SolitairePhase)reader.ReadByte(),
            HasPlayed = reader.ReadBoolean(),
            HasRequestedPlayerReset = reader.ReadBoolean(),
            HasRequestedPlayerUndo = reader.ReadBoolean(),
            MoveHistory = ReadHistory(reader),
            ScoreData = [.. reader.Table(() => (SolitaireMoveType)reader.ReadByte(), () => (reader.ReadInt32(), reader.ReadInt32()))
                .Select(score => new SolitaireScoreData(score.Key, score.Value.Item1, score.Value.Item2))],
            RoundsWithoutPlayedCards = reader.ReadInt32(),
            HasPlayedThisRound = reader.ReadBoolean(),
            CanAutoComplete = reader.ReadBoolean(),
        };
    }

    private ImmutableArray<SolitaireMove> ReadHistory(BinaryReader reader)
    {
        var moves = reader.List(
            () => new SolitaireMove((SolitaireMoveType)reader.ReadByte(), reader.ReadInt32(), reader.ReadByte(), reader.ReadByte()),
            most: int.MaxValue);
        // Undo and the reading of a turn take the last entry as the latest move, so the server
        // turns the device's order round. A device keeps the server's order as it comes.
        if (isOnServer)
            moves.Reverse();
        return [.. moves];
    }
}
