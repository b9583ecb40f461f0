using System.Collections.ObjectModel;

namespace Tavorin.Nimbrel.Collections;

/// <summary>Pictures by name, such as the icons of a page's tabs.</summary>
public sealed class KeyedSpriteCollection : Collection<KeyValuePair<string, Picture>>
{
    /// <summary>The first picture of that name, or none.</summary>
    public Picture? this[string key] => this.FirstOrDefault(pair => pair.Key == key).Value;

    public void Add(string key, Picture picture) => Add(new(key, picture));
}
