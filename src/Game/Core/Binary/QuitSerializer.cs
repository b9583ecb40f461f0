/*
 * Adds 4 bytes of player id and 1 of reason to the kind byte that the base class writes and skips.
 */
namespace Tavorin.Zorvik.Game.Core.Binary;

/// <summary>Who left a game, and why, in 6 bytes.</summary>
public sealed class QuitSerializer() : BinarySerializer<QuitInfo>(SerializerId.Quit)
{
    protected override void Write(BinaryWriter writer, QuitInfo data)
    {
        writer.Write(data.PlayerId);
        writer.Write((byte)data.Reason);
    }

    protected override QuitInfo Read(BinaryReader reader) => new(reader.ReadUInt32(), (QuitReason)reader.ReadByte());
}
