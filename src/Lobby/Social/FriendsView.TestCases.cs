/*
 * Supplies sample data for the friends page, from an empty account to one with friends, requests
 * and invitations. The helpers put the user at one end of each request, because the page tells
 * received from sent by comparing user ids with Me.
 */
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Lobby.Gallery.Samples;

namespace Tavorin.Zorvik.Lobby.Social;

public sealed partial class FriendsView
{
    private static readonly DateTime Day = new(2026, 11, 3, 18, 30, 0, DateTimeKind.Utc);

    /// <summary>
    /// The lists also decide which tab opens first: "invitations" opens the rooms although it has a
    /// request too, and "rewards" opens the requests for its one sent request, without counting it
    /// in the badge.
    /// </summary>
    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<FriendsViewData>("nobody", new(Me, [], [], [], 0, 0)),
        new TestCase<FriendsViewData>("friends", new(Me, Persons(12), [], [], 0, 0)),
        new TestCase<FriendsViewData>("requests", new(Me, Persons(3), [Received(3), Received(7), Sent(5)], [], 2, 3)),
        new TestCase<FriendsViewData>("invitations", new(Me, Persons(30), [Received(3)], [Invitation(0), Invitation(7)], 0, 0)),
        new TestCase<FriendsViewData>("rewards", new(Me, [], [Sent(5)], [], 2, 3, Avatars(1)[0].Sprites[0])),
    ];

    private static FriendInviteData Received(int from) => new(new FriendInviteDTO
    {
        FromUser = Person(from),
        ToUser = MeAsOthersSee,
        DateCreated = Day,
    });

    private static FriendInviteData Sent(int to) => new(new FriendInviteDTO { FromUser = MeAsOthersSee, ToUser = Person(to), DateCreated = Day });

    /// <summary>
    /// The sender's number doubles as the RoomId, by which the page's list identifies its rows, so
    /// use different numbers within a case.
    /// </summary>
    private static RoomInviteData Invitation(int from) => new(new RoomInviteDTO
    {
        FromUser = Person(from),
        ToUser = MeAsOthersSee,
        DateCreated = Day,
        Room = new() { RoomId = from, Type = RoomTypeEnumDTO.Private, Game = new() { GameCode = "GINRUMMY", Title = "Gin Rummy" } },
    });
}
