namespace Tavorin.Zorvik.Table;

/// <summary>A row that shows its last cards only; the others lie below the first of these.</summary>
public sealed class TalonLayout(Properties properties, int cardsToDisplay = 3) : LinearLayout(properties)
{
    protected override (float Part, bool Shadow) PlaceOf(int card, int count)
    {
        var shown = card - Math.Max(0, count - cardsToDisplay);
        return (Math.Max(0, (float)shown / cardsToDisplay), shown >= 0);
    }
}
