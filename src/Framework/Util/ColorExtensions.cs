namespace Tavorin.Nimbrel.Util;

public static class ColorExtensions
{
    /// <summary>RRGGBBAA, as a colour tag in a text wants it.</summary>
    public static string ToHex(this Color color) => $"{Byte(color.R):X2}{Byte(color.G):X2}{Byte(color.B):X2}{Byte(color.A):X2}";

    private static byte Byte(float part) => (byte)MathF.Round(Math.Clamp(part, 0, 1) * 255);
}
