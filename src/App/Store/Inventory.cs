using Tavorin.Nimbrel.Analytics;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;
using static Tavorin.Zorvik.Backend.InventoryItemType;

namespace Tavorin.Zorvik.App.Store;

/// <summary>The avatar, cards and table that a player has equipped. The defaults replace those that are missing.</summary>
public sealed record EquippedItems(UserInventoryItemData? Avatar, GameCosmeticData Cosmetics);

/// <summary>
/// The items that the signed-in user owns, and those that are equipped
/// for the next game. The caller who makes it has to dispose of it.
/// </summary>
public sealed class Inventory : IDisposable
{
    private const string PersistenceFileName = "SeenInventoryItems.json";

    private readonly ApiClient backend;
    private readonly UserManager users;
    private readonly SeenItemsPersistence<long> seen;
    private readonly RefreshedList<UserInventoryItemData> items;

    /// <summary>Reads the items after each sign-in from now on.</summary>
    /// <param name="backend">Stores the items.</param>
    /// <param name="users">Knows the signed-in user.</param>
    /// <param name="folder">Where the app keeps its files.</param>
    public Inventory(ApiClient backend, UserManager users, string folder)
    {
        (this.backend, this.users) = (backend, users);
        seen = new(Path.Combine(folder, PersistenceFileName), users);
        items = new(users, "inventory", async _ => await GetAllItems(CancellationToken.None));
        users.OnUserUpdated += RefreshInventoryItems;
    }

    /// <summary>Raised each time the items were read.</summary>
    public event Action OnUpdated { add => items.OnUpdated += value; remove => items.OnUpdated -= value; }

    /// <summary>The user's items, as they were read last.</summary>
    public IReadOnlyList<UserInventoryItemData> Items => items.Items;

    public void Dispose()
    {
        users.OnUserUpdated -= RefreshInventoryItems;
        items.Dispose();
        Log.Info("[INVENTORY] Inventory has been disposed.");
    }

    /// <summary>
    /// Reads the items and the user's profile, which holds the balance. A
    /// cancellation doesn't stop the reading, since the next game needs the items.
    /// </summary>
    public async Task RefreshInventoryItems(CancellationToken ct)
    {
        await items.Refresh();
        ct.ThrowIfCancellationRequested();
    }

    /// <summary>Reads the items from the backend. Empty while no user is signed in.</summary>
    public async Task<IReadOnlyList<UserInventoryItemData>> GetAllItems(CancellationToken ct)
    {
        if (!users.LoggedIn)
            return [];
        var owned = backend.Call(InventoryApi.GetUserInventoryItems);
        // A failure to read the profile has been reported. The items are shown all the same.
        await Task.WhenAll(users.UpdateProfile(ct), owned);
        ct.ThrowIfCancellationRequested();
        return [.. (await owned).Select(DtoExtensions.Convert).Select(item => item with { IsNew = seen.IsNew(item.InventoryItem!.Id) })];
    }

    /// <summary>Equips an item, in place of the equipped one of the same kind.</summary>
    public async Task EquipItem(long id, CancellationToken ct)
    {
        CheckSignedIn("featuere");
        await backend.Call(InventoryApi.ActivateInventoryItem.With(new() { InventoryItemId = id }));
        await RefreshInventoryItems(ct);
        ZORAnalytics.ItemEquiped(Find(id)?.InventoryItem);
    }

    public void SetAsSeen(long id)
    {
        CheckSignedIn("featuere");
        seen.MarkAsSeen(id);
        Find(id)?.IsNew = false;
    }

    public IReadOnlyList<UserInventoryItemData> GetItemsOfType(InventoryItemType type)
    {
        CheckSignedIn();
        return [.. Items.Where(item => item.InventoryItem?.Type == type)];
    }

    public IReadOnlyList<UserInventoryItemData> GetCardBacks() => GetItemsOfType(CardBack);

    public IReadOnlyList<UserInventoryItemData> GetCardFronts() => GetItemsOfType(CardFront);

    public IReadOnlyList<UserInventoryItemData> GetTables() => GetItemsOfType(InventoryItemType.Table);

    public IReadOnlyList<UserInventoryItemData> GetAvatars() => GetItemsOfType(Avatar);

    /// <summary>Null if the user has equipped no item of this kind.</summary>
    public UserInventoryItemData? GetEquiped(InventoryItemType type) => GetItemsOfType(type).FirstOrDefault(item => item.IsEquiped);

    public UserInventoryItemData? GetEquipedCardBack() => GetEquiped(CardBack);

    public UserInventoryItemData? GetEquipedCardFront() => GetEquiped(CardFront);

    public UserInventoryItemData? GetEquipedTable() => GetEquiped(InventoryItemType.Table);

    public UserInventoryItemData? GetEquipedAvatar() => GetEquiped(Avatar);

    /// <summary>-1 if no card back is equipped. The same holds for the other kinds.</summary>
    public long GetEquipedCardBackId() => IdOf(CardBack);

    public long GetEquipedCardFrontId() => IdOf(CardFront);

    public long GetEquipedTableId() => IdOf(InventoryItemType.Table);

    public long GetEquipedAvatarId() => IdOf(Avatar);

    /// <summary>The key of the card back's art; null if none is equipped. The same holds for the other kinds.</summary>
    public string? GetEquipedCardBackAssetId() => AssetIdOf(CardBack);

    public string? GetEquipedCardFrontAssetId() => AssetIdOf(CardFront);

    public string? GetEquipedTableAssetId() => AssetIdOf(InventoryItemType.Table);

    public string? GetEquipedAvatarAssetId() => AssetIdOf(Avatar);

    /// <summary>The user as a player in games on this device, with the items that are equipped now.</summary>
    public LocalPlayer GetLocalPlayer()
    {
        CheckSignedIn();
        var user = users.UserProfile!;
        return new LocalPlayer(
            $"{user.UserId}",
            new AvatarData(user.DisplayName ?? "", user.UserHash ?? "", user.IsGuest, Position: 1, GetEquipedAvatar(), user.ProfileImage?.Url),
            new GameCosmeticData(Worn(CardFront), Worn(CardBack), Worn(InventoryItemType.Table)));

        UserInventoryItemData Worn(InventoryItemType type) => GetEquiped(type) ?? Net.Rooms.Items.CreateDefaultItem(type);
    }

    /// <summary>The items that another player at the table has equipped. A failure is reported, and gives no items.</summary>
    public async Task<EquippedItems> GetEquippedItemData(long userId, CancellationToken ct)
    {
        CheckSignedIn();
        IReadOnlyList<UserInventoryItemData> equipped = [];
        try
        {
            equipped = await GetEquippedItems(userId, ct);
        }
        catch (Exception error)
        {
            // A cancellation is no failure.
            if (error is not OperationCanceledException)
                AppManager.LogException(new InvalidOperationException($"Error when loading equiped items: {error.Message}", error));
        }
        return new EquippedItems(
            equipped.SelectItemOfType(Avatar),
            new GameCosmeticData(
                equipped.SelectItemOfType(CardFront),
                equipped.SelectItemOfType(CardBack),
                equipped.SelectItemOfType(InventoryItemType.Table)));
    }

    /// <summary>The items that a user has equipped, from the public profile.</summary>
    public async Task<IReadOnlyList<UserInventoryItemData>> GetEquippedItems(long userId, CancellationToken ct)
    {
        CheckSignedIn();
        var profile = await backend.Call(UserApi.GetUserPublicProfile.With(userId));
        ct.ThrowIfCancellationRequested();
        return [.. (profile.UserInventoryItems ?? []).Where(item => item.Active).Select(DtoExtensions.Convert)];
    }

    /// <param name="feature">A word of the message. It has two spellings, so that a report tells which methods were called.</param>
    private void CheckSignedIn(string feature = "feature")
    {
        if (!users.LoggedIn)
            throw new InvalidOperationException($"You need to be logged in to use this {feature}");
    }

    private UserInventoryItemData? Find(long id) => Items.FirstOrDefault(item => item.InventoryItem?.Id == id);

    private long IdOf(InventoryItemType type) => GetEquiped(type)?.InventoryItem?.Id ?? -1;

    private string? AssetIdOf(InventoryItemType type) => GetEquiped(type)?.InventoryItem?.RemoteContentId;
}
