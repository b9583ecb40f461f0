/*
 * Turns a Euchre state into bytes and back. The values carry no names or tags, so Write and Read
 * must handle the same fields in the same order and width. A field added to only one of them
 * shifts all that follows it.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Euchre;

/// <summary>The state as bytes. A decision that is still open is left out, after a byte that says so.</summary>
/// <param name="config">The rules of the game. Both ends know them, so they are not sent.</param>
public sealed class EuchreSerializer(EuchreGameConfig config) : BinarySerializer<EuchreData>(SerializerId.Euchre)
{
    protected override void Write(BinaryWriter writer, EuchreData data)
    {
        writer.Write(data.PlayerIds);
        writer.Write(data.DealerId);
        writer.Write(data.Cards);
        writer.Write(data.PlayedRounds);
        // The flag tells Read whether a suit and a player follow: open trump takes one byte, any
        // other value six (1 + 1 + 4).
        writer.Write(data.Trump != TrumpData.Empty);
        if (data.Trump != TrumpData.Empty)
        {
            writer.Write((byte)data.Trump.Suit);
            writer.Write(data.Trump.PlayerId);
        }
        writer.Write(data.Alone != AloneData.Empty);
        if (data.Alone != AloneData.Empty)
        {
            writer.Write(data.Alone.AloneConsidered);
            writer.Write(data.Alone.PartnerConfirmed);
            writer.Write(data.Alone.PlayerId);
        }
        // Between tricks without a winner this is a lone false, which Read turns back into
        // NoPlayer.
        writer.Write(data.TrickWinner != GameData.NoPlayer);
        if (data.TrickWinner != GameData.NoPlayer)
            writer.Write(data.TrickWinner);
        writer.Write(data.InTurnId);
        // The number of the phase is sent, so both ends must number EuchrePhase alike.
        writer.Write((byte)data.Phase);
        writer.Write(data.PlayedCards);
        writer.Write(data.TrickScore);
        writer.Write(data.RoundScore);
        writer.Write((byte)data.LatestRoundInfo);
        writer.Write(data.PlayerTimeLimits);
        writer.Write(data.PlayerMoveDuration);
    }

    /// <summary>
    /// C# evaluates the constructor arguments first and then the initializers from top to bottom,
    /// so their order here is the order of reading. Moving a line changes which bytes it gets. The
    /// deck starts empty because Cards is replaced from the stream.
    /// </summary>
    protected override EuchreData Read(BinaryReader reader) => new(reader.ReadPlayers(), new Deck([]))
    {
        Config = config,
        DealerId = reader.ReadUInt32(),
        Cards = reader.ReadDeck(),
        PlayedRounds = reader.ReadInt32(),
        Trump = reader.ReadBoolean() ? new((CardSuit)reader.ReadByte(), reader.ReadUInt32()) : TrumpData.Empty,
        Alone = reader.ReadBoolean() ? new(reader.ReadBoolean(), reader.ReadBoolean(), reader.ReadUInt32()) : AloneData.Empty,
        TrickWinner = reader.ReadBoolean() ? reader.ReadUInt32() : GameData.NoPlayer,
        InTurnId = reader.ReadUInt32(),
        Phase = (EuchrePhase)reader.ReadByte(),
        PlayedCards = reader.ReadSeats(reader.ReadInt32),
        TrickScore = reader.ReadSeats(reader.ReadInt32),
        RoundScore = reader.ReadSeats(reader.ReadInt32),
        LatestRoundInfo = (RoundResultInfo)reader.ReadByte(),
        PlayerTimeLimits = reader.ReadSeats(reader.ReadSingle),
        PlayerMoveDuration = reader.ReadSeats(reader.ReadSingle),
    };
}
