using System.Globalization;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>A window in which the host selects friends to invite, at most as many as there are free seats.</summary>
public sealed partial class InviteFriendsView : ModalScreen, IDataView<InviteFriendsView.Data>, ITestCases
{
    private const float ListHeight = 400;

    /// <summary>The time between two new rows. All rows of a long list at once would make a long frame.</summary>
    private const double SecondsPerRow = 0.05;

    /// <summary>After the last row has come, the list is off for this long, so that a press doesn't hit a row that has just moved there.</summary>
    private const double SecondsToSettle = 0.5;

    private readonly Button close = Button(Icons.Close);
    private readonly Label title = Label(TextStyle.Title).OnOneLine().GrowWidth();
    private readonly TextField search = Field("view.friends.search").GrowWidth();
    private readonly Button clearSearch = Button(Icons.Close).Hidden();
    private readonly SceneObject searchRow = Row().GrowWidth();
    private readonly SceneObject friends = Column(spacing: 8).GrowWidth();
    private readonly Label empty = Label(TextStyle.Small, "view.room.label.no_friends").GrowWidth().Hidden();
    private readonly SceneObject loader = Column(padding: new Insets(0, 24), align: Align.Centre).GrowWidth();
    private readonly SceneObject controls = Column(spacing: 16).GrowWidth();
    private readonly Label selected = Label(TextStyle.Strong).OnOneLine().GrowWidth();
    private readonly Button invite = Button("view.room.button.invite_selected", ButtonStyle.Primary, Icons.Friends);
    private readonly SceneObject footer = Row().GrowWidth();
    private int limit;

    /// <summary>Chosen with the friends to invite.</summary>
    public Choice<IReadOnlyList<UserProfilePublicData>> InviteFriends { get; } = new();

    protected override Button? WayOut => close;

    private List<InviteFriendControl> Rows => [.. friends.FindAll<InviteFriendControl>()];

    public void SetData(Data data)
    {
        ShowLoading(data.Limit);
        if (data.Friends is { } found)
            Show(found, Lifetime).Forget();
    }

    /// <param name="maxFriendsToInvite">The number of free seats.</param>
    public void ShowLoading(int maxFriendsToInvite)
    {
        limit = maxFriendsToInvite;
        title.Say("view.room.label.invite_x_friends", limit);
        loader.Shown();
        EnableUI(false);
        ShowSelection();
    }

    /// <summary>Fills the list, one friend after the other.</summary>
    public async Task Show(IReadOnlyList<InviteFriendControl.Data> list, CancellationToken ct)
    {
        friends.DestroyChildren();
        foreach (var friend in list)
        {
            var row = InviteFriendControl.Make();
            row.Object.Parent = friends;
            row.SetData(friend);
            row.SelectionChanged += ShowSelection;
            await Clock.FrameDelay(SecondsPerRow, ct);
        }
        loader.Hidden();
        var isEmpty = list.Count == 0;
        empty.ShownIf(isEmpty);
        searchRow.ShownIf(!isEmpty);
        footer.ShownIf(!isEmpty);
        await Clock.FrameDelay(SecondsToSettle, ct);
        EnableUI(true);
        ShowSelection();
    }

    protected override SceneObject BuildPanel()
    {
        close.Clicked += View.Close;
        Backdrop.Clicked += View.Close;
        search.Changed += _ => Filter();
        clearSearch.Clicked += () => search.Text = "";
        invite.Clicked += () => InviteFriends.Choose([.. Rows.Where(row => row.IsSelected).Select(row => row.Friend)]);
        return Window(620).With(
            Row().GrowWidth().With(title, close),
            controls.With(
                searchRow.With(search, clearSearch),
                Scroll(Column(spacing: 8).GrowWidth().With(friends, empty, loader.With(InlineLoader.Make()))).GrowWidth().HeightUpTo(ListHeight),
                footer.With(selected, invite)));
    }

    private void EnableUI(bool enable) => controls.Interactive = enable;

    private void ShowSelection()
    {
        var rows = Rows;
        var count = rows.Count(row => row.IsSelected);
        selected.Text = string.Format(CultureInfo.CurrentCulture, "{0}/{1} selected", count, Math.Max(limit, 0));
        invite.Interactable = count > 0;
        foreach (var row in rows)
            row.Interactable = row.IsSelected || count < limit;
    }

    private void Filter()
    {
        var wanted = search.Text.Trim();
        clearSearch.ShownIf(search.Text.Length > 0);
        foreach (var row in Rows)
            row.ShownIf(row.Friend.DisplayName?.Contains(wanted, StringComparison.OrdinalIgnoreCase) != false);
    }

    /// <param name="Limit">How many friends can be selected.</param>
    /// <param name="Friends">The host's friends; null while they are being loaded.</param>
    public sealed record Data(int Limit, IReadOnlyList<InviteFriendControl.Data>? Friends);
}
