using System.Globalization;

namespace Tavorin.Zorvik.Table;

/// <summary>
/// The settings of a layout as the table's description writes them. What is missing or can't be read leaves the caller's own value.
/// </summary>
public sealed class Properties : Dictionary<string, string>
{
    public float GetFloat(string key, float fallback) =>
        float.TryParse(this.GetValueOrDefault(key), NumberStyles.Any, CultureInfo.InvariantCulture, out var value) ? value : fallback;

    public int GetInt(string key, int fallback) =>
        int.TryParse(this.GetValueOrDefault(key), NumberStyles.Any, CultureInfo.InvariantCulture, out var value) ? value : fallback;

    public bool GetBool(string key, bool fallback) => bool.TryParse(this.GetValueOrDefault(key), out var value) ? value : fallback;

    public T GetEnum<T>(string key, T fallback)
        where T : struct, Enum => Enum.TryParse<T>(this.GetValueOrDefault(key), ignoreCase: true, out var value) ? value : fallback;
}
