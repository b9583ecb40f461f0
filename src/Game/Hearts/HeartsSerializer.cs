/*
 * Turns the state of a Hearts game into bytes and back. The values carry no names here, so Write
 * and Read have to handle the same ones in the same order and with the same types. A value added,
 * dropped or moved on one side alone would shift the meaning of all that follow it.
 */
using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Hearts;

public sealed class HeartsSerializer() : BinarySerializer<HeartsData>(SerializerId.Hearts)
{
    protected override void Write(BinaryWriter writer, HeartsData data)
    {
        writer.Write(data.PlayerIds);
        writer.Write(data.Cards);
        // Only one byte is kept, and Read casts it back without a check, so the values of
        // HeartsPhase must fit in 0 to 255.
        writer.Write((byte)data.Phase);
        writer.Write(data.DealerId);
        writer.Write(data.PlayedRounds);
        writer.Write(data.InTurnId);
        writer.Write(data.TrickWinner);
        writer.Write(data.ToPassCards, static (writer, cards) => writer.List(cards, static (writer, card) => writer.Write(card)));
        writer.Write(data.PassCardsLockedIn);
        writer.Write(data.PlayedCards);
        writer.Write(data.TrickScore);
        writer.Write(data.RoundScore);
        writer.Write(data.IsHeartsBroken);
        writer.Write(data.PlayerThatShotMoon);
        writer.Write(data.PlayerTimeLimits);
        writer.Write(data.PlayerMoveDuration);
    }

    /// <summary>
    /// Constructor arguments are evaluated first and the initializers then run from top to bottom,
    /// so their order is the order of the bytes. The empty deck only satisfies the constructor
    /// until Cards is set.
    /// </summary>
    protected override HeartsData Read(BinaryReader reader) => new(reader.ReadPlayers(), new Deck([]))
    {
        Cards = reader.ReadDeck(),
        Phase = (HeartsPhase)reader.ReadByte(),
        DealerId = reader.ReadUInt32(),
        PlayedRounds = reader.ReadInt32(),
        InTurnId = reader.ReadUInt32(),
        TrickWinner = reader.ReadUInt32(),
        ToPassCards = reader.ReadSeats<ImmutableArray<int>>(() => [.. reader.List(reader.ReadInt32)]),
        PassCardsLockedIn = reader.ReadSeats(reader.ReadBoolean),
        PlayedCards = reader.ReadSeats(reader.ReadInt32),
        TrickScore = reader.ReadSeats(reader.ReadInt32),
        RoundScore = reader.ReadSeats(reader.ReadInt32),
        IsHeartsBroken = reader.ReadBoolean(),
        PlayerThatShotMoon = reader.ReadUInt32(),
        PlayerTimeLimits = reader.ReadSeats(reader.ReadSingle),
        PlayerMoveDuration = reader.ReadSeats(reader.ReadSingle),
    };
}
