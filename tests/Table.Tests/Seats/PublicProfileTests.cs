/*
 * Tests the profile that opens from the ring of a seat: its ratings, the friend request, the keys
 * and the closing of the table. The class is itself the IPublicProfiles service of the controller
 * that Create builds; Sit then connects this controller to the seats, and Open goes through the
 * ring as a player would. A friend request stays unanswered until the test completes the field
 * answer, so the time in between can be checked. The list asked decides who counts as having a
 * pending request.
 */
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Tests.Seats;

/// <summary>Player 1 sits at this device, 3 is a friend, 4 is a guest, and 5 has a pending friend request.</summary>
public sealed class PublicProfileTests : SeatsTest, IPublicProfiles
{
    private static readonly PublicProfileCards Cards =
        new(Items.CreateDefaultItem(InventoryItemType.CardFront), PackagedContent.Fronts.Values.First(), null, PackagedContent.Backs.Values.First());

    /// <summary>
    /// InviteFriend doesn't add to this list. A test that wants a request to become pending has to
    /// add the player itself.
    /// </summary>
    private readonly List<long> asked = [5];
    /// <summary>
    /// A completion source can be completed only once, so a second request needs a new one, set
    /// before the button is pressed.
    /// </summary>
    private TaskCompletionSource answer = new();

    [Fact]
    public void A_profile_opens_from_the_ring_and_can_ask_its_player_to_be_friends()
    {
        var seats = Sit();
        Create(people: 4).Sit(seats);
        ViewController.Create();
        Open(seats[2]);
        // The current game comes first, and then the games with the best ratings.
        Assert.Equal("Hearts 1,200 Spades 1,500 Euchre 1,300", string.Join(' ', Texts.SkipWhile(text => text != "Hearts")));
        Assert.Contains("Default CardFront", Texts);

        Press("Add friend");
        Loop.Step();
        // The request has been pending since the press; now it fails with a conflict whose code
        // the profile has to turn into a readable message.
        answer.SetException(new ApiException(409, "", new ServiceExceptionDTO("NOT_FOUND")));
        Loop.Step(1);
        Assert.Contains("It’s gone", Texts);
        Loop.Keys.Press(Key.Enter);
        Loop.Keys.Release(Key.Enter);
        Loop.Step(1);
        Assert.DoesNotContain("Invited", Texts);

        answer = new();
        Press("Add friend");
        Loop.Step();
        Assert.DoesNotContain("Invited", Texts);
        // The player is added before the answer completes, so that IsInvitePending(2) already says
        // yes when the profile continues.
        asked.Add(2);
        answer.SetResult();
        Loop.Step();
        Assert.Contains("Invited", Texts);
        // The first entry is the request that failed, the second the one that succeeded; a failure
        // must leave the button usable.
        Assert.Equal(["asked 2", "asked 2"], Told);
        Press("close");
        Loop.Step(1);
        Assert.DoesNotContain("Invited", Texts);

        Open(seats[4]);
        var games = Game.Games.All.Select(game => $"game.{game.Code}.title".Localise()).ToList();
        // GetUserRating returns the same ratings for whoever is asked about, so the dashes for
        // this guest must come from the controller. Prepend and Distinct move Hearts to the front
        // without listing it twice.
        Assert.Equal(games.Prepend("Hearts").Distinct().SelectMany(game => new[] { game, "-" }), Texts.SkipWhile(text => text != "Hearts"));
    }

    [Fact]
    public void The_keys_stay_within_an_open_profile()
    {
        var seats = Sit();
        Create(people: 4).Sit(seats);
        Open(seats[2]);

        // Of the two Enter presses just one may send a request. The answer is never completed
        // here, so "Invited" can't appear either.
        foreach (var key in new[] { Key.Tab, Key.Tab, Key.Enter, Key.Tab, Key.Enter })
        {
            Loop.Keys.Press(key);
            Loop.Keys.Release(key);
            Loop.Step(0.5);
        }
        Assert.Equal(["asked 2"], Told);
        Assert.DoesNotContain("Invited", Texts);
    }

    [Fact]
    public void A_table_can_close_while_a_profile_is_open()
    {
        var seats = Sit();
        var profiles = Create(people: 4);
        profiles.Sit(seats);
        Open(seats[2]);
        // The controller goes away while its profile is still on screen; the empty log shows that
        // the following second ran without a reported error.
        profiles.Object.Destroy();
        Loop.Step(1);
        Assert.Empty(Logged);
    }

    [Theory]
    [InlineData(1u, FriendInviteStatus.Self)]
    [InlineData(2u, FriendInviteStatus.None)]
    [InlineData(3u, FriendInviteStatus.Accepted)]
    [InlineData(4u, FriendInviteStatus.Guest)]
    [InlineData(5u, FriendInviteStatus.Pending)]
    public void A_profile_tells_whether_its_player_is_a_friend(uint player, FriendInviteStatus expected)
    {
        Assert.Equal(expected, Create(people: 5).GetStatus(player));
        // If the local player is a guest, the result is Guest for all five players, even for the
        // friend 3 and for the local player 4.
        Assert.Equal(FriendInviteStatus.Guest, Create(people: 5, local: 4).GetStatus(player));
    }

    public Task<UserRatingData> GetUserRating(long userId, CancellationToken ct) => Task.FromResult(new UserRatingData(
        new Dictionary<GameMode, GameRatingData?>
        {
            [GameMode.Euchre] = Rate(1300),
            [GameMode.Hearts] = Rate(1200),
            [GameMode.Spades] = Rate(1500),
        }));

    public bool IsValidOtherHash(string? userHash) => userHash != "#1";

    public bool IsInFriendsList(string userHash) => userHash == "#3";

    public bool IsInvitePending(long userId) => asked.Contains(userId);

    /// <summary>
    /// The id is noted at the call, before any answer, so Told also counts requests that fail
    /// later.
    /// </summary>
    Task IPublicProfiles.InviteFriend(long userId)
    {
        Told.Add($"asked {userId}");
        return answer.Task;
    }

    private static GameRatingData Rate(int rating) => new(new UserProfilePublicData(new()), rating, Ranking: 1, ShowRating: true);

    /// <summary>
    /// Players get the ids 1 to people, so with 4 the player with the pending request is left out.
    /// Player 4 is the guest whatever local is.
    /// </summary>
    private PublicProfileController Create(int people, uint local = 1)
    {
        // The table has no badges to show in place of the ratings.
        FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.PublicProfileBadges]);
        var players = Enumerable.Range(1, people).ToDictionary(id => (uint)id, id => new PublicProfileData(
            new PublicProfileUser(id, $"Player {id}", $"#{id}", IsGuest: id == 4, IsBot: false),
            new PublicProfileAvatar(null, null),
            Cards,
            new PublicProfileTable(null, PackagedContent.Tables.Values.First()),
            new PublicProfileAchievement([], new Dictionary<string, Artwork>())));
        return new SceneObject("profiles", Loop.Scene.Root).Fill().Add(new PublicProfileController(this, players, GameMode.Hearts, local));
    }

    /// <summary>
    /// The ring needs half a second to open before its button can be tapped. It holds other buttons
    /// as well, so the right one is found by its name.
    /// </summary>
    private void Open(PlayerUI seat)
    {
        seat.RadialMenu.ToggleMenu();
        Loop.Step(0.5);
        Loop.Pointer.Tap(ButtonsOf(seat).First(button => button.Object.Name == "profile"));
        Loop.Step(1);
    }
}
