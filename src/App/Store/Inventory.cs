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

/// <summary>What a player has put on: a face, and the look of cards and table. What is missing is as everybody has it.</summary>
public sealed record EquippedItems(UserInventoryItemData? Avatar, GameCosmeticData Cosmetics);

/// <summary>What the signed-in user owns, and what of it is on the table in the next game. Whoever creates it disposes it.</summary>
public sealed class Inventory : IDisposable
{
    private const string PersistenceFileName = "SeenInventoryItems.json";

    private readonly ApiClient backend;
    private readonly UserManager users;
    private readonly SeenItemsPersistence<long> seen;
    private readonly RefreshedList<UserInventoryItemData> items;

    /// <summary>Reads the items after each sign-in from now on.</summary>
    /// <param name="backend">Keeps them.</param>
    /// <param name="users">Whose they are.</param>
    /// <param name="folder">Where the app keeps its files.</param>
    public Inventory(ApiClient backend, UserManager users, string folder)
    {
        (this.backend, this.users) = (backend, users);
        seen = new(Path.Combine(folder, PersistenceFileName), users);
        items = new(users, "inventory", async _ => await GetAllItems(CancellationToken.None));
        users.OnUserUpdated += RefreshInventoryItems;
    }

    /// <summary>Raised whenever the items were read anew.</summary>
    public event Action OnUpdated { add => items.OnUpdated += value; remove => items.OnUpdated -= value; }

    /// <summary>As they were read last.</summary>
    public IReadOnlyList<UserInventoryItemData> Items => [.. items.Items];

    public void Dispose()
    {
        users.OnUserUpdated -= RefreshInventoryItems;
        items.Dispose();
        Log.Info("[INVENTORY] Inventory has been disposed.");
    }

    /// <summary>
    /// Also reads the user's profile, and with it the balance. It does so even if nobody waits for it any more: the next game needs it.
    /// </summary>
    public async Task RefreshInventoryItems(CancellationToken ct)
    {
        await items.Refresh();
        ct.ThrowIfCancellationRequested();
    }

    /// <summary>What the backend says at the moment. None while nobody is signed in.</summary>
    public async Task<IReadOnlyList<UserInventoryItemData>> GetAllItems(CancellationToken ct)
    {
        if (!users.LoggedIn)
            return [];
        var owned = backend.Call(InventoryApi.GetUserInventoryItems);
        // A profile that can't be read has been reported, and is no reason to keep the items from anybody.
        await Task.WhenAll(users.UpdateProfile(ct), owned);
        ct.ThrowIfCancellationRequested();
        return [.. (await owned).Select(DtoExtensions.Convert).Select(item => item with { IsNew = seen.IsNew(item.InventoryItem!.Id) })];
    }

    /// <summary>Puts an item on the table, in place of the one of its kind that was there.</summary>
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
        return [.. items.Items.Where(item => item.InventoryItem?.Type == type)];
    }

    public IReadOnlyList<UserInventoryItemData> GetCardBacks() => GetItemsOfType(CardBack);

    public IReadOnlyList<UserInventoryItemData> GetCardFronts() => GetItemsOfType(CardFront);

    public IReadOnlyList<UserInventoryItemData> GetTables() => GetItemsOfType(InventoryItemType.Table);

    public IReadOnlyList<UserInventoryItemData> GetAvatars() => GetItemsOfType(Avatar);

    /// <summary>Null if the user plays with none of this kind.</summary>
    public UserInventoryItemData? GetEquiped(InventoryItemType type) => GetItemsOfType(type).FirstOrDefault(item => item.IsEquiped);

    public UserInventoryItemData? GetEquipedCardBack() => GetEquiped(CardBack);

    public UserInventoryItemData? GetEquipedCardFront() => GetEquiped(CardFront);

    public UserInventoryItemData? GetEquipedTable() => GetEquiped(InventoryItemType.Table);

    public UserInventoryItemData? GetEquipedAvatar() => GetEquiped(Avatar);

    /// <summary>-1 if there is none, as for the other kinds.</summary>
    public long GetEquipedCardBackId() => IdOf(CardBack);

    public long GetEquipedCardFrontId() => IdOf(CardFront);

    public long GetEquipedTableId() => IdOf(InventoryItemType.Table);

    public long GetEquipedAvatarId() => IdOf(Avatar);

    /// <summary>The key of its art; null if there is none, as for the other kinds.</summary>
    public string? GetEquipedCardBackAssetId() => AssetIdOf(CardBack);

    public string? GetEquipedCardFrontAssetId() => AssetIdOf(CardFront);

    public string? GetEquipedTableAssetId() => AssetIdOf(InventoryItemType.Table);

    public string? GetEquipedAvatarAssetId() => AssetIdOf(Avatar);

    /// <summary>The user as a game on this device shows them, with what is equipped now.</summary>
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

    /// <summary>What any user plays with, for a table at which both sit. A failure is reported, and leaves everything out.</summary>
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
            // If it was cancelled, nobody waits for them any more.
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

    /// <summary>As anybody may see it.</summary>
    public async Task<IReadOnlyList<UserInventoryItemData>> GetEquippedItems(long userId, CancellationToken ct)
    {
        CheckSignedIn();
        var profile = await backend.Call(UserApi.GetUserPublicProfile.With(userId));
        ct.ThrowIfCancellationRequested();
        return [.. (profile.UserInventoryItems ?? []).Where(item => item.Active).Select(DtoExtensions.Convert)];
    }

    /// <param name="feature">Has two spellings, by which reports tell who asked.</param>
    private void CheckSignedIn(string feature = "feature")
    {
        if (!users.LoggedIn)
            throw new InvalidOperationException($"You need to be logged in to use this {feature}");
    }

    private UserInventoryItemData? Find(long id) => items.Items.FirstOrDefault(item => item.InventoryItem?.Id == id);

    private long IdOf(InventoryItemType type) => GetEquiped(type)?.InventoryItem?.Id ?? -1;

    private string? AssetIdOf(InventoryItemType type) => GetEquiped(type)?.InventoryItem?.RemoteContentId;
}
