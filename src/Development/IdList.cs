namespace Tavorin.Zorvik.Development;

/// <summary>Gives its ids out in their order, once. From then on it has only the first one to give.</summary>
internal sealed class IdList(IEnumerable<string> items)
{
    private readonly string[] items = [.. items];
    private int currIdx = -1;

    public string Next() => items[currIdx < items.Length - 1 ? ++currIdx : 0];
}
