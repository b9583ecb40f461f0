namespace Tavorin.Nimbrel.Util;

public static class ColorExtensions
{
    /// <summary>The colour as RRGGBBAA, as colour tags in texts need it.</summary>
    public static string ToHex(this Color color) => $"{Byte(color.R):X2}{Byte(color.G):X2}{Byte(color.B):X2}{Byte(color.A):X2}";

    /// <summary>Puts a text with markup into a colour tag.</summary>
    public static string InColor(this string markup, Color color) => $"<color=#{color.ToHex()}>{markup}</color>";

    private static byte Byte(float part) => (byte)MathF.Round(Math.Clamp(part, 0, 1) * 255);
}
