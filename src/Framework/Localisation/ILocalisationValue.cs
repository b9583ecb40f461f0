using System.Text.Json.Serialization;
using Tavorin.Nimbrel.Collections;

namespace Tavorin.Nimbrel.Localisation;

/// <summary>What a key stands for.</summary>
[JsonConverter(typeof(LocalisationConverter))]
public interface ILocalisationValue
{
    /// <summary>The text to show now; null when there is none.</summary>
    string? Get { get; }
}

public sealed record SingleValue(string? Value) : ILocalisationValue
{
    public string? Get => Value;
}

/// <summary>Several ways to say the same thing; every look picks one.</summary>
public sealed record MultipleValue(string?[] Values) : ILocalisationValue
{
    public string? Get => Values.Length > 0 ? Values.GetRandom() : null;
}
