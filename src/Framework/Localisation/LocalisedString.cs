namespace Tavorin.Nimbrel.Localisation;

/// <summary>A text that is stored as its key, and looked up at each use.</summary>
public sealed record LocalisedString(string Key = "")
{
    public string Value => Key.Localise();

    public static implicit operator LocalisedString(string key) => new(key);
}
