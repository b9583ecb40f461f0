namespace Tavorin.Nimbrel.Localisation;

/// <summary>A text that an element is given as a key and reads anew at each use.</summary>
public sealed record LocalisedString(string Key = "")
{
    public string Value => Key.Localise();

    public static implicit operator LocalisedString(string key) => new(key);
}
