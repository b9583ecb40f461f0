/*
 * Draws the waiting room in several states, from a host alone to a full table that can start. Each
 * entry of Pages gives a few counts and flags, from which Page builds a whole RoomDTO with sample
 * people, computer players and invitations. It then hands the room to a DynamicRoomView, with a
 * function that makes up ratings.
 */
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.Rooms;
using static Tavorin.Zorvik.Lobby.Gallery.Samples;

namespace Tavorin.Zorvik.Lobby.Gallery;

/// <summary>The room in which people wait for a game, on the table where it will be played.</summary>
internal sealed class RoomPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        Page("public", "HEARTS", RoomTypeEnumDTO.Public, isHost: false, people: 3),
        Page("made-public", "HEARTS", RoomTypeEnumDTO.Public, isHost: true, people: 2, invited: 1),
        Page("host", "SPADES", RoomTypeEnumDTO.Private, isHost: true, people: 2, invited: 1),
        Page("host-alone", "GIN_RUMMY", RoomTypeEnumDTO.Private, isHost: true, people: 1),
        Page("host-begins", "SPADES", RoomTypeEnumDTO.Private, isHost: true, people: 1),
        Page("host-with-computers", "SPADES", RoomTypeEnumDTO.Private, isHost: true, people: 1, bots: 2),
        Page("host-can-start", "SPADES", RoomTypeEnumDTO.Private, isHost: true, people: 2, bots: 2, ready: true),
        Page("guest", "EUCHRE", RoomTypeEnumDTO.Private, isHost: false, people: 3),
        Page("guest-ready", "HEARTS", RoomTypeEnumDTO.Private, isHost: false, people: 3, bots: 1, ready: true),
    ];

    /// <summary>A room whose host has the first seat. If the user isn't the host, the second seat is the user's.</summary>
    private static GalleryPage Page(
        string name, string game, RoomTypeEnumDTO type, bool isHost, int people, int bots = 0, int invited = 0, bool ready = false) =>
        new($"dynamic-room/{name}", _ =>
        {
            var view = LobbyStage.Open<DynamicRoomView>();
            // LobbyStage.Open has already opened the usual background; this puts the table on it.
            ViewController.Instance!.OpenBackground().SetSprite(BackgroundView.DefaultTable);
            // The number is used as the least and the greatest number of players too. People and
            // bots together should not exceed it: two of each fill the four seats of spades.
            var seats = game == "GIN_RUMMY" ? 2 : 4;
            // The count of people includes the user, so one sample person fewer is made. It must
            // be at least 1, as Range throws on a negative count.
            List<UserProfilePublicDTO> users = [.. Enumerable.Range(0, people - 1).Select(Person)];
            // The index decides the seat. With three people and another host, the list is
            // Person(0), the user, Person(1), in positions 1, 2 and 3. A user who isn't the host
            // needs at least two people, or Insert throws.
            users.Insert(isHost ? 0 : 1, MeAsOthersSee);
            // A private room carries the id of the first user, its host; a public one carries 0.
            // Bots sit behind the people, so after two people they get positions 3 and 4. They
            // borrow names and pictures from Person(7) onwards, which keeps them apart from the
            // joined and invited people.
            var room = new RoomDTO
            {
                RoomId = 7,
                UserId = type == RoomTypeEnumDTO.Private ? users[0].UserId : 0,
                Type = type,
                NumberOfPlayers = seats,
                Game = new() { GameCode = game, PlayersMin = seats, PlayersMax = seats },
                Players = new()
                {
                    Joined = [.. users.Select((user, i) => new PlayerDTO(ready) { UserId = user.UserId, User = user, Position = i + 1 })],
                    Bots = [.. Enumerable.Range(0, bots).Select(i => new RoomBotDTO
                    {
                        Position = people + i + 1,
                        FakeUserId = i,
                        Nickname = Person(i + 7).DisplayName,
                        Image = new() { Url = Person(i + 7).UserInventoryItems![0].InventoryItem!.RemoteContentUrl },
                        UserInventoryItems = [],
                    })],
                    Teams = new() { TeamPlayersMap = game is "SPADES" or "EUCHRE" ? new() { ["1"] = [] } : null },
                },
            };
            // Guests are taken from Person(4) onwards, as the people at a table of four reach
            // Person(2) at most.
            var outbox = Enumerable.Range(4, invited).Select(i => new RoomInviteData(new()
            {
                FromUser = MeAsOthersSee,
                ToUser = Person(i),
                Room = room,
            }));
            // Users with an even id have no rating, so both cases appear. Person(0) has id 2 and
            // gets null; Person(1) has id 3 and gets a rating of 1003 and rank 3.
            view.SetData(new(new(room), Me.UserId, isHost, [.. outbox], HasUnlimitedBots: false, user => Task.FromResult<GameRatingDTO?>(
                user % 2 == 0 ? null : new() { Rating = 1000 + (int)user, Ranking = (int)user, ShowRating = true })));
        });
}
