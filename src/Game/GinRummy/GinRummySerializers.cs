/*
 * Turns a Gin Rummy table and the score of its last round into bytes and back, with one serializer
 * for each record and two helpers for lists of melds. Write and Read of a serializer must handle
 * the same fields in the same order and with the same types, because a reader takes the bytes as
 * they come. The record of the table leaves out ScoreData, which has a record of its own. A field
 * that is new in one of the data types is lost on the way unless both methods of its serializer
 * handle it.
 */
using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.GinRummy;

/// <summary>The table as bytes. A state travels as this record and then that of its score.</summary>
public sealed class GinRummyStateSerializer() : BinarySerializer<GinRummyData>(SerializerId.GinRummyState)
{
    protected override void Write(BinaryWriter writer, GinRummyData data)
    {
        writer.Write(data.PlayerIds);
        writer.Write(data.Cards);
        writer.Write(data.DealerId);
        writer.Write(data.PlayedRounds);
        // One byte holds the phase, so the numbers of the phases have to stay within 0 to 255.
        writer.Write((byte)data.Phase);
        writer.Write(data.InTurnId);
        writer.Write(data.UpCardDecision.UpCardId);
        writer.Write(data.UpCardDecision.TakerId);
        writer.Write(data.LastPlayed);
        writer.Write(data.LastDrawnCardId);
        writer.Write(data.KnockingDecision.HasKnocked);
        writer.Write(data.KnockingDecision.Knocker);
        writer.Write(data.Melds, GinRummySerializerHelpers.WriteMelds);
        writer.Write(data.RoundScore);
        writer.Write(data.LastDiscardedCard);
        writer.Write(data.PlayerTimeLimits);
        writer.Write(data.PlayerMoveDuration);
    }

    /// <summary>
    /// The arguments of the constructor are evaluated first and then the initializers from top to
    /// bottom, so the order of these lines is the order of the bytes. With DealerId above Cards,
    /// the dealer would be read from the first bytes of the deck. The empty deck only serves the
    /// constructor until Cards replaces it.
    /// </summary>
    protected override GinRummyData Read(BinaryReader reader) => new(reader.ReadPlayers(), new Deck([]))
    {
        Cards = reader.ReadDeck(),
        DealerId = reader.ReadUInt32(),
        PlayedRounds = reader.ReadInt32(),
        Phase = (GinRummyPhase)reader.ReadByte(),
        InTurnId = reader.ReadUInt32(),
        UpCardDecision = new UpCardDecisionData(reader.ReadInt32(), reader.ReadUInt32()),
        LastPlayed = reader.ReadUInt32(),
        LastDrawnCardId = reader.ReadInt32(),
        KnockingDecision = new KnockingDecisionData(reader.ReadBoolean(), reader.ReadUInt32()),
        Melds = reader.ReadSeats(reader.ReadMelds),
        RoundScore = reader.ReadSeats(reader.ReadInt32),
        LastDiscardedCard = reader.ReadInt32(),
        PlayerTimeLimits = reader.ReadSeats(reader.ReadSingle),
        PlayerMoveDuration = reader.ReadSeats(reader.ReadSingle),
    };
}

/// <summary>How the last round ended, as bytes.</summary>
public sealed class GinRummyScoreSerializer() : BinarySerializer<GinRummyScoreData>(SerializerId.GinRummyScore)
{
    protected override void Write(BinaryWriter writer, GinRummyScoreData data)
    {
        writer.Write(data.Attacker);
        writer.Write(data.Defender);
        writer.WriteMelds(data.AttackerMeldsPrePass);
        writer.List(data.AttackerDeadwoodPrePass, BinaryFields.Write);
        writer.WriteMelds(data.DefenderMeldsPrePass);
        writer.List(data.DefenderDeadwoodPrePass, BinaryFields.Write);
        writer.WriteMelds(data.AttackerMeldsPostPass);
        writer.List(data.DefenderDeadwoodPostPass, BinaryFields.Write);
        writer.Write(data.AttackerScore);
        writer.Write(data.DefenderScore);
        writer.Write((byte)data.BonusScore);
        // The value travels beside the kind of bonus, so the reader gets the points that were
        // given and doesn't work them out again.
        writer.Write(data.BonusScoreValue);
    }

    protected override GinRummyScoreData Read(BinaryReader reader) => new()
    {
        Attacker = reader.ReadUInt32(),
        Defender = reader.ReadUInt32(),
        AttackerMeldsPrePass = reader.ReadMelds(),
        AttackerDeadwoodPrePass = [.. reader.List(reader.ReadCard)],
        DefenderMeldsPrePass = reader.ReadMelds(),
        DefenderDeadwoodPrePass = [.. reader.List(reader.ReadCard)],
        AttackerMeldsPostPass = reader.ReadMelds(),
        DefenderDeadwoodPostPass = [.. reader.List(reader.ReadCard)],
        AttackerScore = reader.ReadInt32(),
        DefenderScore = reader.ReadInt32(),
        BonusScore = (GinRummyBonusScore)reader.ReadByte(),
        BonusScoreValue = reader.ReadInt32(),
    };
}

/// <summary>The field that both records share.</summary>
internal static class GinRummySerializerHelpers
{
    public static void WriteMelds(this BinaryWriter writer, ImmutableArray<Meld> melds) =>
        writer.List(melds, static (writer, meld) => writer.List(meld.Cards, BinaryFields.Write));

    /// <summary>
    /// Only cards are read, as the constructor of Meld works out Value and Ids again. The cards
    /// must keep their order: IsSet compares the first with the last, and With looks at the first
    /// to find the place of a new one.
    /// </summary>
    public static ImmutableArray<Meld> ReadMelds(this BinaryReader reader) =>
        [.. reader.List(() => new Meld([.. reader.List(reader.ReadCard)]))];
}
