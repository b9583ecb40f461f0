namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>A place on the web where whoever runs the app tells of it.</summary>
/// <param name="Text">The key of its name.</param>
/// <param name="Icon">Beside it.</param>
/// <param name="Label">What reports call it.</param>
/// <param name="Address">Empty if there is none.</param>
public sealed record BrandLink(string Text, IconShape Icon, string Label, string Address);

public static class BrandLinks
{
    /// <summary>In the order of the side menu, which leaves out those without an address.</summary>
    public static IReadOnlyList<BrandLink> All { get; set; } = [];
}
