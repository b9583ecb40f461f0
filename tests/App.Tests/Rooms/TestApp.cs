using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.Friends;
using Tavorin.Zorvik.App.Reports;
using Tavorin.Zorvik.App.Rooms;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.LiveChat;

namespace Tavorin.Zorvik.App.Tests.Rooms;

/// <summary>A user's app, reduced to friends, invitations and rooms.</summary>
internal sealed class TestApp
{
    public TestApp(ApiClient client, string name)
    {
        (Client, Name) = (client, name);
        Users = new UserManager(client, Directory.CreateTempSubdirectory("app-").FullName);
        Services = new AppServices(client, () => Users.UserProfile, () => name);
        Invitations = new RoomInviteManager(client, Users, () => Rooms!.IsInRoom);
        Friends = new FriendManager(client, Users, () => Rooms!.IsInRoom);
        Rooms = new RoomManager(client, Users, Invitations, Friends, Voice, () => name);
        Rooms.OnRoomUpdated += room => Seen.Add(SeatsIn(room));
        Rooms.OnError += error => Errors.Add(error.Message);
    }

    public ApiClient Client { get; }

    public string Name { get; }

    public UserManager Users { get; }

    public AppServices Services { get; }

    public RoomManager Rooms { get; }

    public RoomInviteManager Invitations { get; }

    public FriendManager Friends { get; }

    public Microphone Voice { get; } = new();

    /// <summary>Each state of the room that the user was shown.</summary>
    public List<string> Seen { get; } = [];

    public List<string> Errors { get; } = [];

    public long Id => Users.UserProfile!.UserId;

    public string Hash => Users.UserProfile!.UserHash!;

    public string? Seats => Rooms.RoomDto is { } room ? SeatsIn(room) : null;

    /// <summary>Starts to read invitations and friend requests, as the app does at its start.</summary>
    public void Start()
    {
        Invitations.Initialize(Services);
        Friends.Initialize(Services);
    }

    /// <summary>The seats as a text, such as "1:ready 2:not +1" with one computer player.</summary>
    private static string SeatsIn(RoomData room) => string.Join(
        ' ',
        [
            .. room.Players.Joined.Select(player => $"{player.Position}:{(player.IsReadyToPlay ? "ready" : "not")}"),
            .. room.Players.Bots.Count > 0 ? [$"+{room.Players.Bots.Count}"] : Array.Empty<string>(),
        ]);

    /// <summary>Notes whether the user's voice can be heard.</summary>
    public sealed class Microphone : EmptyLiveChat, ILiveChat
    {
        private Action? requested;

        event Action? ILiveChat.OnRequestToken
        {
            add => requested += value;
            remove => requested -= value;
        }

        public event Action? Talked;

        public bool IsOpen { get; private set; }

        bool ILiveChat.IsInChannel => IsOpen;

        public int Joined { get; private set; }

        /// <summary>Asks for a new token, as when the last one expires soon.</summary>
        public void Request() => requested?.Invoke();

        public override int JoinChannel(RoomChannelDTO roomChannelDto)
        {
            IsOpen = true;
            Talked?.Invoke();
            return ++Joined;
        }

        public override void LeaveChannel() => IsOpen = false;
    }
}
