namespace Tavorin.Zorvik.Table;

/// <summary>Says where the cards of a region lie.</summary>
public interface ILayout
{
    /// <summary>One position for each card, the lowest card first.</summary>
    IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards);
}

public static class CardLayout
{
    /// <summary>The layout that a region's description names.</summary>
    public static ILayout Of(RegionData region) => region.Layout switch
    {
        "deck" or "stack" => new StackLayout(region.Properties),
        "pile" => new PileLayout(region.Properties),
        "fold" => new FoldLayout(region.Properties),
        "tableau" => new TableauLayout(region.Properties),
        "talon" => new TalonLayout(region.Properties),
        _ => new LinearLayout(region.Properties),
    };
}
