namespace Tavorin.Zorvik.Table.Layouts;

/// <summary>Arranges the cards of a region.</summary>
public interface ICardLayout
{
    /// <summary>One position for each card, the lowest card first.</summary>
    IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards);
}
