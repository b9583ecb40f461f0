using System.Text.Json;

namespace Tavorin.Nimbrel.Localisation;

/// <summary>A locale file: the texts of one language, or a part of them.</summary>
public sealed record LanguageData
{
    private static readonly JsonSerializerOptions Format = new() { PropertyNameCaseInsensitive = true, WriteIndented = true };

    public string? Version { get; init; }

    public string? Locale { get; init; }

    public MetaData? MetaData { get; init; }

    public Dictionary<string, ILocalisationValue?> Localisation { get; init; } = [];

    /// <summary>Reads a locale file. Fails on anything but texts and lists of texts.</summary>
    public static LanguageData Parse(string json) => JsonSerializer.Deserialize<LanguageData>(json, Format)
        ?? throw new JsonException("The locale file is empty.");

    public string ToJson() => JsonSerializer.Serialize(this, Format);
}

/// <summary>Which application a locale file belongs to.</summary>
public sealed record MetaData(string? Application);
