namespace Tavorin.Zorvik.Table.Layouts;

/// <summary>A row that shows only its last cards. The others lie below the first of these.</summary>
public sealed record TalonLayout : LinearLayout
{
    private const int CardsToDisplay = 3;

    protected override (float Part, bool Shadow) PlaceOf(int card, int count)
    {
        var shown = card - Math.Max(0, count - CardsToDisplay);
        return (Math.Max(0, (float)shown / CardsToDisplay), shown >= 0);
    }
}
