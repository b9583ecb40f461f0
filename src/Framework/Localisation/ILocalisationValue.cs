using System.Text.Json.Serialization;
using Tavorin.Nimbrel.Collections;

namespace Tavorin.Nimbrel.Localisation;

/// <summary>The text of a key, or several texts to choose from.</summary>
[JsonConverter(typeof(LocalisationConverter))]
public interface ILocalisationValue
{
    /// <summary>The text to show now; null if there is none.</summary>
    string? Get { get; }
}

public sealed record SingleValue(string? Value) : ILocalisationValue
{
    public string? Get => Value;
}

/// <summary>Several texts for the same key. Each look-up picks one at random.</summary>
public sealed record MultipleValue(string?[] Values) : ILocalisationValue
{
    public string? Get => Values.Length > 0 ? Values.GetRandom() : null;
}
