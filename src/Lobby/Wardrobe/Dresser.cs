using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Wardrobe;

/// <summary>Shows items on a table, and updates only those that have changed.</summary>
internal sealed class Dresser(AppPass app, InventoryView table)
{
    private static readonly InventoryItemType[] Kinds =
        [InventoryItemType.CardBack, InventoryItemType.CardFront, InventoryItemType.Table, InventoryItemType.Avatar];

    /// <summary>The content ids of the items that are shown or being loaded.</summary>
    private readonly Dictionary<InventoryItemType, string> shown = [];

    /// <param name="find">Finds the item of a kind. For null, the table shows what every user has.</param>
    /// <param name="ct">Cancelled when the table is closed.</param>
    public Task Dress(Func<InventoryItemType, UserInventoryItemData?> find, CancellationToken ct) =>
        Task.WhenAll(Kinds.Select(kind => Put(kind, find(kind)?.InventoryItem, ct)));

    /// <summary>Loads everything anew the next time, since there may be art that was missing.</summary>
    public void Forget() => shown.Clear();

    private async Task Put(InventoryItemType kind, InventoryItemData? item, CancellationToken ct)
    {
        var id = item?.RemoteContentId ?? "";
        if (shown.GetValueOrDefault(kind) == id)
            return;
        shown[kind] = id;
        table.ShowWhetherEquiped(kind, item is not null);
        Action show;
        switch (kind)
        {
            case InventoryItemType.CardBack:
                var back = await app.Art.LoadBack(id, ct);
                show = () => table.UpdateBacks(back);
                break;
            case InventoryItemType.CardFront:
                var fronts = await app.Art.LoadFronts(id, ct);
                show = () => table.UpdateFronts(fronts);
                break;
            case InventoryItemType.Table:
                var cloth = await app.Art.LoadTable(id, ct);
                show = () => table.UpdateTable(cloth);
                break;
            default:
                var face = await app.Art.LoadAvatar(id, ct);
                show = () => table.UpdateAvatar(face);
                break;
        }
        // The background belongs to all pages: a picture that comes after the table was closed must not cover it.
        if (shown.GetValueOrDefault(kind) == id && !ct.IsCancellationRequested && table.IsAlive)
            show();
    }
}
