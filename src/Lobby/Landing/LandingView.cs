using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>
/// The header above the pages of the lobby, with the user, the tabs and the coins. A page can replace the tabs with its title and a button that
/// leads back.
/// </summary>
public sealed partial class LandingView : Screen, IHeader
{
    /// <summary>The height of the header, below which the page begins.</summary>
    public const float HeaderHeight = 92;

    /// <summary>The margin on the left and on the right of each page.</summary>
    public const float Margin = 48;

    private const float FadeSeconds = 0.2f;
    private const float Spacing = 12;

    private readonly SharedButton back = new(Button(Icons.Back, ButtonStyle.Plain), Spacing);
    private readonly SharedButton close = new(Button(Icons.Close, ButtonStyle.Plain), Spacing);
    private readonly PrivateProfilePictureControl picture = PrivateProfilePictureControl.Make(50, hasRing: true);
    private readonly Label name = Plain(TextStyle.Subtitle);
    private readonly Label title = Label(TextStyle.Page).OnOneLine().Centred();
    private readonly Label subtitle = Label(TextStyle.Small with { Color = Theme.TextOnTable }).OnOneLine().Centred();
    private readonly UiItemBase tabs, titleArea, subtitleArea;
    private readonly WalletComponent wallet = WalletComponent.Make().Hidden();
    private readonly StoreWalletComponent storeWallet = StoreWalletComponent.Make().Hidden();

    public LandingView()
    {
        tabs = Hidden(Tabs);
        subtitleArea = Hidden(subtitle);
        titleArea = Hidden(Column(spacing: 0, align: Align.Centre).With(title, subtitle));
    }

    public override string DisplayName => "Landing";

    /// <summary>The places of the lobby. A press doesn't select a tab: that is up to <see cref="LandingController"/>.</summary>
    public TabStrip<Link.Place> Tabs { get; } = TabStrip<Link.Place>.Make(
        new Link.Place[] { new Link.Games(), new Link.Social(), new Link.Rankings(), new Link.Store(), new Link.Inventory() }
            .Select(place => (place, $"view.landing.label.{place.Id}")));

    /// <summary>The user's picture, which opens the side menu. The guided tour points at it.</summary>
    public IScenePart SideMenuLocation => picture;

    /// <summary>Makes a screen that is only a strip at the upper edge of the window.</summary>
    public static SceneObject Header(params IEnumerable<SceneObject> parts)
    {
        var header = Layer().With(parts);
        (header.AnchorMin, header.AnchorMax, header.Pivot) = (Align.UpperLeft, Align.UpperRight, Align.Upper);
        (header.Offset, header.SizeDelta) = (default, new(0, HeaderHeight));
        return Layer().With(header);
    }

    /// <summary>Shows the tabs again.</summary>
    public void Expand()
    {
        subtitleArea.SetVisibility(false);
        titleArea.SetVisibility(false);
        tabs.SetVisibility(true);
    }

    /// <summary>Makes room for a page that has a title in place of the tabs.</summary>
    public void Collapse()
    {
        tabs.SetVisibility(false);
        titleArea.SetVisibility(true);
    }

    /// <inheritdoc cref="Collapse()"/>
    public Task Collapse(CancellationToken ct)
    {
        titleArea.SetVisibility(true);
        return tabs.Hide(ct);
    }

    public Task ShowSubtitle(string subTitle, CancellationToken ct)
    {
        subtitle.Text = subTitle;
        return subtitleArea.Show(ct);
    }

    public Task SelectBack(CancellationToken ct) => back.Select(ct);

    public Task SelectClose(CancellationToken ct) => close.Select(ct);

    public async Task SetNewTitle(string title, CancellationToken ct)
    {
        if (this.title.Text.Length > 0 && this.title.Text != title)
            await this.title.FadeTo(0, FadeSeconds).AwaitCompletion(ct);
        this.title.Text = title;
        await this.title.FadeTo(1, FadeSeconds).AwaitCompletion(ct);
    }

    /// <summary>Shows the store's balance in place of the usual one.</summary>
    public void ShowStoreWallet() => ShowWallet(isStore: true);

    public void HideStoreWallet() => ShowWallet(isStore: false);

    /// <summary>Returns at the next press on the user's picture.</summary>
    public async Task SelectSideMenu(CancellationToken ct)
    {
        picture.Interactable = true;
        await picture.Select(ct);
        picture.Interactable = false;
    }

    /// <summary>Returns at the next press on the balance.</summary>
    public Task SelectWalletButton(CancellationToken ct) =>
        AsyncFlow.Branch().AddBranch(wallet.Button.Select).AddBranch(storeWallet.Button.Select).Await(ct);

    public void EnableWalletButton(bool enable) => wallet.Button.Interactable = storeWallet.Button.Interactable = enable;

    public void BindWallet(Wallet newWallet)
    {
        wallet.Bind(newWallet);
        storeWallet.Bind(newWallet);
        ShowWallet(isStore: false);
    }

    /// <summary>Shows the user's picture and name. Null leaves them as they are.</summary>
    public void UpdateProfilePicture(UserProfileData? userProfile)
    {
        if (userProfile is null)
            return;
        picture.SetData(userProfile);
        name.SetPlain(userProfile.DisplayName ?? "");
    }

    protected override SceneObject Build()
    {
        picture.ShowUserStatus = true;
        return Header(
            Row(Spacing).At(Align.Left, Margin).With(back.Object, picture, name),
            tabs.Object.Centred(),
            titleArea.Object.Centred(),
            Row(Spacing).At(Align.Right, -Margin).With(wallet, storeWallet, close.Object));
    }

    private static UiItemBase Hidden(IScenePart part)
    {
        var item = part.Object.Add(new UiItem { UiAnimation = UiAnimation.Fade(FadeSeconds) });
        item.SetInstantVisibility(false);
        return item;
    }

    private void ShowWallet(bool isStore)
    {
        wallet.ShownIf(!isStore);
        storeWallet.ShownIf(isStore);
    }
}
