using System.Globalization;

namespace Tavorin.Nimbrel.Localisation;

/// <summary>Numbers as people read them everywhere in the app, whatever the system's language: 1,234 and −5 and 0.25.</summary>
public static class Numbers
{
    /// <summary>The signs of these numbers, for those with a format of their own.</summary>
    public static NumberFormatInfo Format { get; } = new() { NegativeSign = "−" };

    public static string ToText(this double number) => number.ToString("#,0.##", Format);

    public static string ToText(this int number) => number.ToString("#,0", Format);
}
