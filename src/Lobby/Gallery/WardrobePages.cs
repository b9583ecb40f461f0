/*
 * Shows the inventory table in four pages through one method, which picks the back, front, table
 * and avatar by a single number; the deal and table pages differ only in name and Seconds.
 */
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Lobby.Wardrobe;

namespace Tavorin.Zorvik.Lobby.Gallery;

/// <summary>The table with a user's items, while the cards are dealt and at rest.</summary>
internal sealed class WardrobePages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        new("inventory/deal", _ => Show(0, enableTags: true)) { Seconds = 1 },
        new("inventory/table", _ => Show(0, enableTags: true)) { Seconds = 3 },
        new("inventory/other-things", _ => Show(3, enableTags: true)) { Seconds = 3 },
        new("inventory/preview", _ => Show(4, enableTags: false)) { Seconds = 3 },
    ];

    private static void Show(int number, bool enableTags)
    {
        var (screens, header) = LobbyStage.OpenHeader("view.landing.label.inventory");
        // The preview, which has no tags, goes without the subtitle too.
        if (enableTags)
            header.ShowSubtitle("view.landing.label_subtitle.inventory".Localise(), default).Forget();
        var table = new InventoryView(screens.OpenBackground());
        screens.Open(() => table, default).Forget();
        table.Begin(enableTags);
        table.UpdateBacks(PackagedContent.Backs.Values.ElementAt(number));
        // Only the fronts wrap round: with three of them, number 4 picks index 1. Backs, tables
        // and avatars need at least five entries for that number, or ElementAt throws.
        table.UpdateFronts(PackagedContent.Fronts.Values.ElementAt(number % PackagedContent.Fronts.Count));
        table.UpdateTable(PackagedContent.Tables.Values.ElementAt(number));
        table.UpdateAvatar(PackagedContent.Avatars.Values.ElementAt(number));
        table.Show(default).Forget();
    }
}
