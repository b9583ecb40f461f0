namespace Tavorin.Zorvik.Development;

/// <summary>Returns its ids one after another. After the last one, it always returns the first.</summary>
internal sealed class IdList(IEnumerable<string> items)
{
    private readonly string[] items = [.. items];
    private int currIdx = -1;

    public string Next() => items[currIdx < items.Length - 1 ? ++currIdx : 0];
}
