namespace Tavorin.Nimbrel.Localisation;

/// <summary>
/// A language as it is spoken in a country: "en_US", or "en" anywhere.
/// Two locales are the same when they read the same, upper and lower case included.
/// </summary>
public sealed record Locale(string Language, string Country) : IComparable<Locale>
{
    public static readonly Locale Empty = new("", "");

    /// <summary>Reads "language_COUNTRY"; what follows a second "_" does not count.</summary>
    public static Locale FromLocaleString(string? text)
    {
        var parts = (text ?? "").Split('_');
        return new Locale(parts[0], parts.Length > 1 ? parts[1] : "");
    }

    public bool Equals(Locale? other) => other is not null && ToString() == other.ToString();

    public override int GetHashCode() => ToString().GetHashCode();

    public int CompareTo(Locale? other)
    {
        if (other is null)
            return 1;
        var byLanguage = string.CompareOrdinal(Language, other.Language);
        return byLanguage != 0 ? byLanguage : string.CompareOrdinal(Country, other.Country);
    }

    public override string ToString() => Language == "" || Country == "" ? Language : $"{Language}_{Country}";
}
