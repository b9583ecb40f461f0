using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Crowd;

/// <summary>A user and the client of the user's app.</summary>
internal sealed record Person(ApiClient App, long Id);

/// <summary>The backend with the database of a folder, and apps that send it requests. Its clock stands still until it is moved.</summary>
internal sealed class Backend
{
    private const string Account = "games", Password = "secret";

    private readonly ManualTime time;
    private readonly ZorvikService service;
    private readonly Web web;
    private readonly ApiClient gameServer;

    public Backend(string folder, ManualTime time)
    {
        this.time = time;
        service = new ZorvikService(new ServiceSettings(folder)
        {
            Time = time,
            GameServer = $"{Account}:{Password}",
            PasswordRounds = 1,
        });
        web = new Web(new InProcess(service)) { Timeout = TimeSpan.FromHours(1) };
        gameServer = App();
        (gameServer.Configuration.Username, gameServer.Configuration.Password) = (Account, Password);
    }

    /// <summary>Starts as a server does: reads the whole database, and brings its tables up to date.</summary>
    public void Start() => service.CheckDatabase();

    public ApiClient App() => new(new Configuration { BasePath = new ZorvikRemoteConfig(InProcess.Server).BasePath }, web);

    /// <summary>Sends a request that only reads, from a network address.</summary>
    public async Task Read<T>(string network, IRequest<T> request, Person? sender = null)
    {
        var reply = await service.Answer(new Request(
            HttpMethod.Get, InProcess.Server, ZorvikRemoteConfig.ServicePath + request.Operation.PathWith(request.Arguments),
            $"Bearer {sender?.App.Configuration.AccessToken}", null, [])
        {
            Sender = network,
        });
        if (reply.Status != 200)
            throw new InvalidOperationException($"{request.Operation} was refused.");
    }

    public async Task<Person> Guest()
    {
        var app = App();
        var tokens = await app.Call(AuthApi.AuthGuestSignup);
        (app.Configuration.AccessToken, app.Configuration.RefreshToken) = (tokens.AccessToken, tokens.RefreshToken);
        return new Person(app, (await app.Call(UserApi.GetCurrentUser)).UserId);
    }

    public async Task<Person> Member()
    {
        var guest = await Guest();
        var tokens = await guest.App.Call(AuthApi.UpgradeGuestUser.With(new() { Email = $"{Guid.NewGuid()}@example.org", Password = Password }));
        (guest.App.Configuration.AccessToken, guest.App.Configuration.RefreshToken) = (tokens.AccessToken, tokens.RefreshToken);
        await guest.App.Call(UserApi.SetUserDisplayName.With(guest.Id, new() { DisplayName = "Countess" }));
        return guest;
    }

    /// <summary>These people play a public game, and come in the order of the list. Yields its room.</summary>
    public async Task<long> Begin(long game, IReadOnlyList<Person> people)
    {
        foreach (var person in people)
            await person.App.Call(LobbyApi.JoinLobby.With(game, new()));
        var room = (await people[0].App.Call(RoomApi.CheckForLobbyRoom)).Room!.RoomId;
        gameServer.Configuration.AccessToken ??= (await gameServer.Call(AuthApi.GetClientCredentialToken)).AccessToken;
        await gameServer.Call(GameserverApi.EventStartedGame.With(room));
        return room;
    }

    public Task<NewHighScoresDTO> End(long room, IReadOnlyList<Person> people) => gameServer.Call(GameserverApi.EventEndedGame.With(room, new()
    {
        EndMethod = RoomEndMethodEnumDTO.Gamefinished,
        PlayerPositions = people.Index().ToDictionary(one => $"{one.Item.Id}", one => one.Index),
    }));

    /// <summary>A host invites friends into a room for four, and then lets strangers in.</summary>
    public static async Task Host(long game, Person host, IReadOnlyList<Person> friends)
    {
        var room = (await host.App.Call(RoomApi.CreateRoom.With(
            new() { GameId = game, Type = RoomTypeEnumDTO.Private, NumberOfPlayers = 4 }))).RoomId;
        foreach (var friend in friends)
        {
            await host.App.Call(RoomApi.InviteFriendToRoom.With(room, new() { FriendUserId = friend.Id }));
            var invitation = (await friend.App.Call(UserApi.GetUserRoomInvitesInbox.With(friend.Id))).Invite!.Single();
            await friend.App.Call(RoomApi.JoinRoom.With(room, new() { AccessToken = invitation.AccessToken }));
        }
        await host.App.Call(RoomApi.MakeRoomPublic.With(room));
    }

    /// <summary>Lets time pass in which only this user's app sends requests.</summary>
    public async Task Wait(int seconds, Person watcher)
    {
        const int Step = 10;
        for (var passed = 0; passed < seconds; passed += Step)
        {
            time.Advance(Step);
            await watcher.App.Call(UserApi.UserPing);
        }
    }
}
