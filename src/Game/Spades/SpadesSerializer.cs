/*
 * Writes a Spades state as a binary message and reads it back. The fields carry no names or tags,
 * so Read must take them in exactly the order and width in which Write puts them down. Whoever
 * changes one method must change the other to match.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Spades;

public sealed class SpadesSerializer() : BinarySerializer<SpadesData>(SerializerId.Spades)
{
    protected override void Write(BinaryWriter writer, SpadesData data)
    {
        writer.Write(data.PlayerIds);
        writer.Write(data.Cards);
        // The values follow the order of the constructor's parameters, because Read passes them on
        // by position.
        writer.List(data.PlayerRoundResults, static (writer, result) =>
        {
            writer.Write(result.PlayerId);
            writer.Write(result.TeamId);
            writer.Write(result.Round);
            writer.Write(result.Bid);
            writer.Write(result.Tricks);
        });
        // The byte is the member's place in SpadesPhase, so reordering that enum changes what a
        // message means.
        writer.Write((byte)data.Phase);
        writer.Write(data.DealerId);
        writer.Write(data.PlayedRounds);
        writer.Write(data.InTurnId);
        writer.Write(data.TrickWinner);
        writer.Write(data.Bids);
        writer.Write(data.PlayedCards);
        writer.Write(data.TrickScore);
        // The message has a place for a table of scores. Nothing reads it, because scores are counted from the results of the rounds.
        writer.Write(data.Bids, static (writer, _) => writer.Write(0));
        writer.Write(data.IsSpadesBroken);
        writer.Write(data.PlayerTimeLimits);
        writer.Write(data.PlayerMoveDuration);
    }

    protected override SpadesData Read(BinaryReader reader)
    {
        // The empty deck only satisfies the constructor, as Cards is replaced right away. C# runs
        // the initialisers from top to bottom, so their order here is the order of reading and
        // must not be rearranged.
        var data = new SpadesData(reader.ReadPlayers(), new Deck([]))
        {
            Cards = reader.ReadDeck(),
            PlayerRoundResults = [.. reader.List(
                () => new SpadesPlayerRoundResult(
                    reader.ReadUInt32(), reader.ReadInt32(), reader.ReadInt32(), reader.ReadInt32(), reader.ReadInt32()),
                most: int.MaxValue)],
            Phase = (SpadesPhase)reader.ReadByte(),
            DealerId = reader.ReadUInt32(),
            PlayedRounds = reader.ReadInt32(),
            InTurnId = reader.ReadUInt32(),
            TrickWinner = reader.ReadUInt32(),
            Bids = reader.ReadSeats(reader.ReadInt32),
            PlayedCards = reader.ReadSeats(reader.ReadInt32),
            TrickScore = reader.ReadSeats(reader.ReadInt32),
        };
        // Moves the reader past the table of zeros; otherwise its bytes would be taken for
        // IsSpadesBroken and the time tables.
        reader.ReadSeats(reader.ReadInt32);
        return data with
        {
            IsSpadesBroken = reader.ReadBoolean(),
            PlayerTimeLimits = reader.ReadSeats(reader.ReadSingle),
            PlayerMoveDuration = reader.ReadSeats(reader.ReadSingle),
        };
    }
}
