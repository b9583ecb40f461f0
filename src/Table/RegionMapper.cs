namespace Tavorin.Zorvik.Table;

/// <summary>
/// Translates between the regions of a game's state and those of the table. Each player sits at the lower edge of
/// their own table, so this depends on the seat.
/// </summary>
public sealed class RegionMapper(IEnumerable<(byte Region, string Name)> regions)
{
    private readonly (byte Region, string Name)[] regions = [.. regions];

    public string Map(byte region) => Array.Find(regions, known => known.Region == region).Name
        ?? throw new KeyNotFoundException($"The game has no region {region}.");

    public byte Reverse(string name) => Array.FindIndex(regions, known => known.Name == name) is >= 0 and var index
        ? regions[index].Region
        : throw new KeyNotFoundException($"The game has no region \"{name}\".");
}
