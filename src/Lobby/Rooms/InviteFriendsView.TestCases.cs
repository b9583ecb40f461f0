/*
 * Samples of the invite window while loading, without friends, and with nine friends and two free
 * seats. Friends 1 and 2 can't be selected, friends 0, 3 and 6 have no rating, and friend 4 has
 * `ShowRating` off.
 */
using Tavorin.Nimbrel.Views;
using static Tavorin.Zorvik.Lobby.Gallery.Samples;

namespace Tavorin.Zorvik.Lobby.Rooms;

public sealed partial class InviteFriendsView
{
    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<Data>("loading", new(2, null)),
        new TestCase<Data>("nobody", new(2, [])),
        new TestCase<Data>("friends", new(2, [.. Persons(9).Select((friend, i) => new InviteFriendControl.Data(
            friend, i switch { 1 => "view.room.label.invited", 2 => "view.room.label.here", _ => null }, HasRatings: true,
            i % 3 == 0 ? null : new() { Rating = 900 + (i * 37), Ranking = i, ShowRating = i != 4 }))])),
    ];
}
