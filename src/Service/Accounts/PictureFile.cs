using System.Buffers.Binary;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>Reads the beginning of picture files. The server draws nothing, so it has nothing that could decode them.</summary>
internal static class PictureFile
{
    private static ReadOnlySpan<byte> PngStart => [0x89, (byte)'P', (byte)'N', (byte)'G'];

    private static ReadOnlySpan<byte> JpegStart => [0xFF, 0xD8, 0xFF];

    /// <summary>The type and the number of pixels of a JPEG or PNG file; null if it is none, or if it doesn't tell its size.</summary>
    public static (string Type, ulong Pixels)? Read(ReadOnlySpan<byte> file) =>
        file.StartsWith(JpegStart) && JpegPixels(file) is { } jpeg ? ("image/jpeg", jpeg)
        : file.StartsWith(PngStart) && file.Length >= 24 ? ("image/png", (ulong)Number(file[16..]) * Number(file[20..]))
        : null;

    private static uint Number(ReadOnlySpan<byte> from) => BinaryPrimitives.ReadUInt32BigEndian(from);

    private static ushort Short(ReadOnlySpan<byte> from) => BinaryPrimitives.ReadUInt16BigEndian(from);

    /// <summary>A JPEG file begins with sections, each with its kind and its length. One of them is the frame, which has the size.</summary>
    private static ulong? JpegPixels(ReadOnlySpan<byte> file)
    {
        var section = file[2..];
        while (section.Length >= 9 && section[0] == 0xFF)
        {
            if (section[1] is >= 0xC0 and <= 0xCF and not (0xC4 or 0xC8 or 0xCC))
                return (ulong)Short(section[5..]) * Short(section[7..]);
            section = section[Math.Min(2 + Short(section[2..]), section.Length)..];
        }
        return null;
    }
}
