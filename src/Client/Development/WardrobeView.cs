/*
 * Shows a bar with the card back, card faces, table and avatar in use, and lets the user step
 * through what they own. Build makes one place for each entry in Kinds, and a press on it calls
 * WearNext, which equips the next item. The pictures are not changed there: the inventory raises
 * OnUpdated, and ShowWorn then loads name and picture for all places again.
 */
using System.Numerics;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Lobby.Landing;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>A bar with what the user plays with. A press on a picture puts the next thing of that kind on the table.</summary>
internal sealed class WardrobeView(UserManager users, Inventory inventory, Wallet wallet) : Screen
{
    public const float Height = 124;

    private static readonly InventoryItemType[] Kinds =
        [InventoryItemType.CardBack, InventoryItemType.CardFront, InventoryItemType.Table, InventoryItemType.Avatar];

    /// <summary>
    /// One picture and one name for each kind, made before Build so that Show can fill them in
    /// later by kind.
    /// </summary>
    private readonly Dictionary<InventoryItemType, (Sprite Picture, Label Name)> places = Kinds.ToDictionary(
        kind => kind,
        kind => (new SceneObject("picture") { Size = SizeOf(kind) }.Add(new Sprite()), Label(TextStyle.Strong).OnOneLine()));

    private readonly WalletComponent coins = WalletComponent.Make();
    private readonly Button close = Button(Icons.Close);
    /// <summary>
    /// Guards against a second press while an item is still being equipped; it holds for all kinds
    /// together.
    /// </summary>
    private bool isChanging;

    public Task SelectClose(CancellationToken ct) => AsyncUtil.SelectButton(close, ct);

    protected override SceneObject Build()
    {
        var bar = Row(spacing: 36, new Insets(32, 0)).With(
            Column(spacing: 0).With(
                Label(TextStyle.Page, "Store").OnOneLine(),
                Label(TextStyle.Note, "Press a picture to play with\nanother thing that is yours.")),
            Space());
        foreach (var (kind, (picture, name)) in places)
        {
            var place = Row(spacing: 12).With(picture, Column(spacing: 0).With(Label(TextStyle.Note, NameOf(kind)).OnOneLine(), name));
            place.Named($"{kind}").AsButton(() => WearNext(kind).Forget());
            bar.With(place);
        }
        bar.With(Space(), coins, close);
        bar.Add(new Box { Fill = Theme.Night, Shadow = Shadow.Soft });
        bar.Filling().Height(Height);
        (bar.AnchorMin, bar.AnchorMax, bar.Pivot) = (Align.UpperLeft, Align.UpperRight, Align.Upper);
        // Subscribed before the first ShowWorn, so a change that comes while pictures load is not
        // missed.
        inventory.OnUpdated += ShowWorn;
        coins.Bind(wallet);
        ShowWorn();
        return bar;
    }

    /// <summary>The store stays in sight below.</summary>
    protected override void Configure(View view) => view.DisableViewsUnderneath = false;

    /// <summary>
    /// The inventory can outlive this view, and its updates would otherwise go on to labels and
    /// pictures that are gone.
    /// </summary>
    protected override void Destroyed() => inventory.OnUpdated -= ShowWorn;

    private static Vector2 SizeOf(InventoryItemType kind) => kind switch
    {
        InventoryItemType.Table => new(112, 72),
        InventoryItemType.Avatar => new(72),
        _ => new(52, 73),
    };

    private static string NameOf(InventoryItemType kind) => kind switch
    {
        InventoryItemType.CardBack => "Back",
        InventoryItemType.CardFront => "Faces",
        _ => $"{kind}",
    };

    /// <summary>
    /// Brings four kinds of content to one Artwork. Card faces come as a whole set, of which the
    /// queen of hearts stands for the rest. Kinds not named here are loaded as avatars.
    /// </summary>
    private static async Task<Artwork> LoadPicture(InventoryItemType kind, string id, CancellationToken ct) => kind switch
    {
        InventoryItemType.CardBack => (await DI.Get<ICardLoader>().LoadBack(id, ct)).With(null),
        InventoryItemType.CardFront => (await DI.Get<ICardLoader>().LoadFronts(id, ct))[CardSuit.Hearts, CardFace.Queen]!.With(null),
        InventoryItemType.Table => await DI.Get<ITableLoader>().LoadTable(id, ct),
        _ => await DI.Get<IAvatarLoader>().LoadAvatar(id, ct),
    };

    private void ShowWorn() => Show().Forget();

    private async Task Show()
    {
        foreach (var (kind, (picture, name)) in places)
        {
            // Without a signed-in user or an equipped item the place keeps what it showed before,
            // and the loop goes on with the next kind.
            if (!users.LoggedIn || inventory.GetEquiped(kind)?.InventoryItem is not { } item)
                continue;
            name.SetPlain(item.Name);
            // Pictures are awaited one after another, so a name can appear before its picture. An
            // item without content id asks the loader for an empty id.
            picture.Artwork = await LoadPicture(kind, item.RemoteContentId ?? "", Lifetime);
        }
    }

    private async Task WearNext(InventoryItemType kind)
    {
        var owned = inventory.GetItemsOfType(kind).ToList();
        // With fewer than two items there is nothing to change to. This also keeps the remainder
        // below from dividing by zero.
        if (isChanging || owned.Count < 2)
            return;
        isChanging = true;
        // Goes round in a circle: with 3 items and the last one equipped, (2 + 1) % 3 gives 0, the
        // first. If none is equipped, FindIndex gives -1 and the sum is again 0.
        var next = owned[(owned.FindIndex(item => item.IsEquiped) + 1) % owned.Count];
        // Try hands the error back as a value, so the guard is released after a failure too and
        // the next press works.
        var error = await AppManager.Try(() => inventory.EquipItem(next.InventoryItem!.Id, Lifetime));
        isChanging = false;
        // No dialog if the view went away in the meantime.
        if (error is not null && !Lifetime.IsCancellationRequested)
            await Dialog.ShowException(error, Lifetime);
    }
}
