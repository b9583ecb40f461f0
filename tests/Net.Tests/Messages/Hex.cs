/*
 * Turns bytes into spaced hex pairs and back, so tests can state messages as text.
 */
namespace Tavorin.Zorvik.Net.Tests.Messages;

/// <summary>Bytes as text: "03 00 C3 A9".</summary>
internal static class Hex
{
    public static string Of(ReadOnlySpan<byte> bytes) => BitConverter.ToString(bytes.ToArray()).Replace('-', ' ');

    public static byte[] Read(string text) => Convert.FromHexString(text.Replace(" ", ""));
}
