using Tavorin.Nimbrel.Json;

namespace Tavorin.Nimbrel.Localisation;

/// <summary>All texts of one locale, by key.</summary>
public sealed class Language(Locale locale)
{
    /// <summary>Replaced in this order, each in the whole text. Double backslashes come first, so "\\n" becomes a line break, too.</summary>
    private static readonly (string Written, string Meant)[] SpecialCharacters =
    [
        (@"\\", @"\"), (@"\b", "\b"), (@"\f", "\f"), (@"\n", "\n"), (@"\r", "\r"), (@"\t", "\t"), (@"\v", "\v"), (@"\'", "'"), (@"\""", "\""),
    ];

    private readonly Dictionary<string, ILocalisationValue?> localisations = [];

    public Locale Locale { get; } = locale;

    public static Language FromData(LanguageData data)
    {
        var language = new Language(Locale.FromLocaleString(data.Locale));
        foreach (var (key, value) in data.Localisation)
            language.localisations.Add(key, value);
        return language;
    }

    /// <summary>
    /// Reads a phrase file, which has the same shape as a locale file, without resolving anything in its texts.
    /// Its locale comes out in lower case: "en_US" becomes "en_us".
    /// </summary>
    public static Language Parse(string text)
    {
        // A list of variants is the third level of the file, and their texts are below it.
        var file = new JSONObject(text, maxDepth: 3, strict: true);
        var locale = file["locale"]?.Text ?? throw new FormatException("The phrase file has no \"locale\".");
        var phrases = file["localisation"] ?? throw new FormatException("The phrase file has no \"localisation\".");

        var language = new Language(Locale.FromLocaleString(locale.ToLowerInvariant()));
        foreach (var (key, value) in phrases.Members)
        {
            language.localisations.Add(key, value.IsArray
                ? new MultipleValue([.. value.Elements.Select(variant => variant.Text)])
                : new SingleValue(value.Text));
        }
        return language;
    }

    public IEnumerable<string> GetKeys() => localisations.Keys;

    public int CountLocalisedString(string key) => localisations.GetValueOrDefault(key) switch
    {
        null => 0,
        MultipleValue several => several.Values.Length,
        _ => 1,
    };

    public bool HasLocalisedString(string key) => CountLocalisedString(key) > 0;

    /// <summary>The text of a key, or the key itself if it has no text.</summary>
    public string GetLocalisedString(string key) =>
        localisations.GetValueOrDefault(key)?.Get is { } text ? ReplaceSpecialCharacters(text) : key;

    /// <summary>Adds the texts of another language, if that has the same locale. Otherwise it changes nothing, and answers false.</summary>
    public bool Merge(Language other, MergeEnum mode)
    {
        if (!Locale.Equals(other.Locale))
        {
            Log.Error($"Trying to merge '{other.Locale}' to '{Locale}'.");
            return false;
        }
        if (mode == MergeEnum.Clear)
            localisations.Clear();
        foreach (var (key, value) in other.localisations)
        {
            if (mode == MergeEnum.Override)
                localisations[key] = value;
            else
                localisations.TryAdd(key, value);
            if (mode == MergeEnum.NONE || !Enum.IsDefined(mode))
                Log.Error("Invalid merge enum chosen, please change it in the language manager settings.");
        }
        return true;
    }

    private static string ReplaceSpecialCharacters(string text)
    {
        if (!text.Contains('\\'))
            return text;
        foreach (var (written, meant) in SpecialCharacters)
            text = text.Replace(written, meant);
        return text;
    }
}
