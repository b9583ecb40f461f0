/*
 * Builds sample data for the view, from a single card back to twenty. Case fills the card and
 * table samples with packaged pictures, gathered as soon as the list is read; its lambda makes
 * items and texts later.
 */
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Lobby.Gallery;

namespace Tavorin.Zorvik.Lobby.Wardrobe;

public sealed partial class InventoryItemSelectView
{
    /// <summary>
    /// Fronts[2] needs at least three packaged sets of fronts. The null for tables hides the store
    /// bar.
    /// </summary>
    public static IReadOnlyList<TestCase> TestCases =>
    [
        Case("back", "back", InventoryItemType.CardBack, 1, Backs, Backs.Select(back => back[0])),
        Case("backs", "back", InventoryItemType.CardBack, 20, Backs, Backs.Select(back => back[0])),
        Case("fronts", "front", InventoryItemType.CardFront, 2, Fronts, Fronts[2]),
        Case("tables", "table", InventoryItemType.Table, 6, Tables, null),
        new TextTestCase<Data>("avatars", () => new("view.inventory.select.avatar.title".Localise(), Samples.Avatars(24), 5)),
    ];

    private static IReadOnlyList<Artwork>[] Backs => [.. PackagedContent.Backs.Values.Select(back => new[] { back.With(CardHalo.Shadow) })];

    private static IReadOnlyList<Artwork>[] Fronts =>
        [.. PackagedContent.Fronts.Values.Select(fronts => InventoryFlow.GetSpecificFronts(fronts, CardHalo.Shadow))];

    private static IReadOnlyList<Artwork>[] Tables => [.. PackagedContent.Tables.Values.Select(table => new[] { table })];

    private static TextTestCase<Data> Case(
        string name, string kind, InventoryItemType type, int count, IReadOnlyList<Artwork>[] pictures, IEnumerable<Artwork>? inStore)
    {
        var texts = $"view.inventory.select.{kind}.";
        // Ids start at 0, so the first item is selected. Pictures repeat in turn: with 4 of them,
        // item 5 gets picture 1, so the array must not be empty. The button text stays a key,
        // because SetData hands it to SetKey.
        return new(name, () => new(
            $"{texts}title".Localise(),
            [.. Enumerable.Range(0, count).Select(i => new InventoryItemUi.Data(i, $"Number {i + 1}", pictures[i % pictures.Length], type))],
            SelectedItemId: 0,
            inStore is null ? null : new($"{texts}call_to_action.title".Localise(), $"{texts}call_to_action.button", [.. inStore.Take(3)], type)));
    }
}
