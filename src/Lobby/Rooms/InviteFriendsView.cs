/*
 * Lets the host search a list of friends, switch some of them on, and confirm the choice through
 * `InviteFriends`. `SetData` sets which parts are visible, and is called first without friends and
 * again once they are loaded. A new search text, a pressed row and new data all lead to
 * `ShowRows`, which builds the rows again from `data`, `selected` and the search text. The rows
 * keep no selection of their own, so a change to `selected` must be followed by `ShowRows`.
 */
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
    private const float RowHeight = 64;
    private readonly Button close = Button(Icons.Close);
    private readonly Label title = Label(TextStyle.Title).OnOneLine().GrowWidth();
    private readonly TextField search = Field("view.friends.search").GrowWidth();
    private readonly Button clearSearch = Button(Icons.Close).Hidden();
    private readonly SceneObject searchRow = Row().GrowWidth();
    private readonly LongList<InviteFriendControl.Data, InviteFriendControl> rows;
    private readonly Label empty = Label(TextStyle.Small, "view.room.label.no_friends").GrowWidth();
    private readonly SceneObject loader = Column(padding: new Insets(0, 24), align: Align.Centre).GrowWidth();
    private readonly SceneObject controls = Column(spacing: 16).GrowWidth();
    private readonly Label count = Label(TextStyle.Strong).OnOneLine().GrowWidth();
    private readonly Button invite = Button("view.room.button.invite_selected", ButtonStyle.Primary, Icons.Friends);
    private readonly SceneObject footer = Row().GrowWidth();
    /// <summary>
    /// Shared by all rows; the chosen friend tells which row was pressed.
    /// </summary>
    private readonly Choice<UserProfilePublicData> pressed = new();

    /// <summary>The ids of the selected friends.</summary>
    private readonly HashSet<long> selected = [];

    private Data data = new(0, null);

    /// <summary>
    /// Rows are told apart by the friend's id, which stays the same when a row's data is replaced.
    /// </summary>
    public InviteFriendsView() => rows = LongList<InviteFriendControl.Data, InviteFriendControl>.Make(
        row => row.Friend.UserId, () => InviteFriendControl.Make(pressed), RowHeight, "view.friends.search.empty");

    /// <summary>Chosen with the friends to invite.</summary>
    public Choice<IReadOnlyList<UserProfilePublicData>> InviteFriends { get; } = new();

    protected override Button? WayOut => close;

    /// <summary>
    /// Null and empty look alike here, so code that must tell loading from having no friends reads
    /// `data.Friends`.
    /// </summary>
    private IReadOnlyList<InviteFriendControl.Data> Friends => data.Friends ?? [];

    public void SetData(Data data)
    {
        // `selected` isn't cleared, so a selection outlives new data.
        this.data = data;
        title.Say("view.room.label.invite_x_friends", data.Limit);
        loader.ShownIf(data.Friends is null);
        controls.Interactive = data.Friends is not null;
        var isEmpty = data.Friends is { Count: 0 };
        empty.ShownIf(isEmpty);
        searchRow.ShownIf(!isEmpty);
        footer.ShownIf(!isEmpty);
        // Counts all friends, not those found: a search without a match leaves the list in place,
        // with its own text for that.
        rows.ShownIf(Friends.Count > 0);
        ShowRows();
    }

    protected override SceneObject BuildPanel()
    {
        close.Clicked += View.Close;
        Backdrop.Clicked += View.Close;
        search.Changed += _ => ShowRows();
        clearSearch.Clicked += () => search.Text = "";
        pressed.Chosen += friend =>
        {
            // A press doesn't say whether the friend was switched on or off. `Remove` returns
            // false for a friend who wasn't selected, who is then added.
            if (!selected.Remove(friend.UserId))
                selected.Add(friend.UserId);
            ShowRows();
        };
        // Goes through all friends, so those hidden by the search are invited too. The result has
        // the order of the list, not of the presses.
        invite.Clicked += () => InviteFriends.Choose([.. Friends.Select(row => row.Friend).Where(friend => selected.Contains(friend.UserId))]);
        return Window(620).With(
            Row().GrowWidth().With(title, close),
            controls.With(
                searchRow.With(search, clearSearch), empty, loader.With(InlineLoader.Make()), rows.GrowWidth().HeightUpTo(ListHeight),
                footer.With(count, invite)));
    }

    /// <summary>Shows the friends whose names contain the searched text, and how many of all are selected.</summary>
    private void ShowRows()
    {
        var wanted = search.Text.Trim();
        clearSearch.ShownIf(search.Text.Length > 0);
        // The limit is below zero if more friends are invited than seats are left: 4 seats, 3
        // taken and 2 invited give -1, shown as 0.
        count.Text = string.Format(CultureInfo.CurrentCulture, "{0}/{1} selected", selected.Count, Math.Max(data.Limit, 0));
        invite.Interactable = selected.Count > 0;
        // A friend without a name passes each search, since null isn't false. With a limit of 2
        // and two selected, `IsFull` locks the other switches, but selected ones can still be
        // switched off.
        rows.Show(Friends
            .Where(row => row.Friend.DisplayName?.Contains(wanted, StringComparison.OrdinalIgnoreCase) != false)
            .Select(row => row with { IsSelected = selected.Contains(row.Friend.UserId), IsFull = selected.Count >= data.Limit }));
    }

    /// <param name="Limit">How many friends can be selected.</param>
    /// <param name="Friends">The host's friends; null while they are being loaded.</param>
    public sealed record Data(int Limit, IReadOnlyList<InviteFriendControl.Data>? Friends);
}
