using Tavorin.Nimbrel.Analytics;
using Tavorin.Zorvik.Lobby.Wardrobe;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Lets the user choose one of their avatars.</summary>
public sealed class SetAvatarController(AppPass app)
{
    public async Task Execute(CancellationToken ct)
    {
        await using var view = await app.Screens.Open(() => new SetAvatarView(), ct);
        // Right after a registration, the app may not have read the user's avatars yet.
        if (app.Inventory.GetAvatars().Count == 0)
            await app.Inventory.RefreshInventoryItems(ct).WaitAsync(ct);
        var avatars = await InventoryFlow.GetItems(app.Inventory.GetAvatars(), app.Art.LoadAvatar, ct);
        var chosen = app.Inventory.GetEquipedAvatarId();
        do
        {
            if (await view.SelectAvatarImage(avatars, chosen, ct) is not { Back: false } choice)
                return;
            chosen = choice.AvatarItemId;
        }
        while (!await view.Do(Equip, ct) && app.Users.LoggedIn);

        async Task Equip()
        {
            await app.Inventory.EquipItem(chosen, CancellationToken.None);
            ZORAnalytics.Signup("proprietary", "select_avatar");
        }
    }
}
