using Tavorin.Nimbrel.Analytics;
using Tavorin.Zorvik.Lobby.Wardrobe;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Lets the user put on one of the faces that they own.</summary>
public sealed class SetAvatarController(AppPass app)
{
    public async Task Execute(CancellationToken ct)
    {
        var inventory = app.Inventory;
        await using var view = await app.Screens.Open(() => new SetAvatarView(), ct);
        // Right after a registration they may still be on their way.
        if (inventory.GetAvatars().Count == 0)
            await inventory.RefreshInventoryItems(ct).WaitAsync(ct);
        var avatars = await InventoryFlow.GetItems(inventory.GetAvatars(), app.Art.LoadAvatar, ct);
        var chosen = inventory.GetEquipedAvatarId();
        do
        {
            if (await view.SelectAvatarImage(avatars, chosen, ct) is not { Back: false } choice)
                return;
            chosen = choice.AvatarItemId;
        }
        while (!await view.Do(Equip, ct) && app.Users.LoggedIn);

        async Task Equip()
        {
            await inventory.EquipItem(chosen, CancellationToken.None);
            ZORAnalytics.Signup("proprietary", "select_avatar");
        }
    }
}
