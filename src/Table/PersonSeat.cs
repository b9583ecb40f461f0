using System.Collections.Immutable;
using System.Globalization;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table;

/// <summary>The seat of this device's user, in an offline or an online game. It opens the table, and closes it when the game ends.</summary>
/// <param name="game">The game to play.</param>
/// <param name="setup">The match.</param>
/// <param name="services">The services that the table needs.</param>
/// <param name="player">The user's player id.</param>
internal sealed class PersonSeat<TData>(GameDefinition<TData> game, GameSetup setup, TableServices services, uint player)
    where TData : GameData
{
    /// <summary>Reports lost and bad connections. It is set only in an online game.</summary>
    public ServerStatusMatchMessenger? Status { private get; init; }

    /// <param name="lay">Makes the screen of the game.</param>
    /// <param name="start">The state before the first deal.</param>
    /// <param name="hidden">The regions that the player may not look into.</param>
    /// <param name="ready">Called with the table before the game begins.</param>
    /// <param name="ct">Cancels the game.</param>
    public async Task<Seat<TData>> Take(
        Func<TableSetup<TData>, GameView<TData>> lay,
        TData start,
        ImmutableArray<byte> hidden,
        Action<GameView<TData>> ready,
        CancellationToken ct)
    {
        var pictures = new AvatarUIResourceLoader(services.Avatars, services.Web);
        GameView<TData>? view = null;
        try
        {
            var table = await Describe(start, pictures, ct);
            view = await services.Screens.Open(() => lay(table), ct);
            // The table shows the photos until it has faded away.
            view.Lifetime.Register(pictures.Dispose);
            ready(view);
            var analytics = new ClientAnalytics<TData>(game, player, CreateAnalytics());
            analytics.BeginListeningForQuit(view, view.Lifetime);
            if (Status is not null)
            {
                Follow(Status, view.ServerStatusDisplay);
                Status.OnAnyDisconnected += analytics.OnAnyDisconnected;
            }
            return new Seat<TData>(new GameClient<TData>(player, game.MustAct, [view, analytics], ct, view.View.Close), hidden);
        }
        catch
        {
            view?.View.Close();
            pictures.Dispose();
            throw;
        }
    }

    private static void Follow(ServerStatusMatchMessenger status, ServerStatusDisplay display)
    {
        status.OnAnyDisconnected += display.NotifyPlayerDisconnected;
        status.OnGameStartTimedOut += display.NotifyStartTimeout;
        status.OnGameRestartTimedOut += display.NotifyRestartTimeout;
        status.OnNetworkError += error => display.NotifyNetworkError(error.NetworkErrorType);
    }

    /// <summary>Loads the pictures and the cards of the players.</summary>
    private async Task<TableSetup<TData>> Describe(TData start, AvatarUIResourceLoader pictures, CancellationToken ct)
    {
        var decks = new Dictionary<uint, CardDeck>();
        foreach (var (id, look) in setup.Match.ByPlayer(setup.Cosmetics))
        {
            decks.Add(id, await services.Cards.LoadDeck(
                look.Front?.InventoryItem?.RemoteContentId ?? CardContentConstants.DefaultFrontId,
                look.Back?.InventoryItem?.RemoteContentId ?? CardContentConstants.DefaultBackId,
                ct));
        }
        var byPlayer = setup.Match.ByPlayer(setup.Avatars);
        // The players have joined in any order, but the table needs them in seat order.
        var avatars = new OrderedDictionary<uint, AvatarData>(start.PlayerIds.Select(id =>
            KeyValuePair.Create(id, byPlayer[id] with { Position = PositionOf(id, byPlayer[id].Position) })));
        var company = Status is null ? TableCompany.None : services.FindCompany();
        // Strangers don't see each other's photos, so a public game shows none.
        var images = await pictures.LoadAvatarOrProfileImages(avatars, tryUseProfileImage: setup.IsOffline || setup.IsPrivate, ct);
        return new TableSetup<TData>(start, new TablePlayers(player, avatars, images, setup.Match.UserIds), decks, setup.Rules)
        {
            Chat = setup.Chat,
            ChatContent = (services.Emotes, services.Phrases),
            Online = Status is null ? null : new OnlineSeats(
                (IDeviceNetwork)services.Network, Status, company.Friends, company.Voice, GetPeople(), setup.IsPrivate),
            Profiles = company.Profiles is { } profiles
                ? new PublicProfileController(profiles.People, await GetProfiles(decks, images, pictures, profiles.Tables, ct), game.Mode, player)
                : null,
            IsRated = !setup.IsOffline && !avatars[player].IsGuest && GetPeople().Keys.Any(IsOpponent),
            IsBotsGame = setup.IsOffline && avatars.Count > 1,
            IsPublic = !setup.IsOffline && !setup.IsPrivate,
            HasWon = data => game.IsTie(data) ? null : game.HasWon(data, player),
        };

        // Partners sit across from each other.
        bool IsOpponent(uint id) => id != player && !(game.HasTeams && (start.SeatOf(id) - start.SeatOf(player)) % 2 == 0);

        // The position decides the player's colour. Partners get their team's colours, wherever the local player sits.
        long PositionOf(uint id, long position) =>
            game.HasTeams ? 1 + ((start.SeatOf(id) - start.SeatOf(player) + start.PlayerIds.Length) % start.PlayerIds.Length) : position;
    }

    private Dictionary<uint, string> GetPeople() => setup.Match.UserIds
        .Where(user => setup.Bots.All(bot => bot.UserID != user.Value)).ToDictionary();

    private async Task<IReadOnlyDictionary<uint, PublicProfileData>> GetProfiles(
        Dictionary<uint, CardDeck> decks,
        IReadOnlyDictionary<uint, PublicProfileAvatar> images,
        AvatarUIResourceLoader pictures,
        ITableLoader tables,
        CancellationToken ct)
    {
        var (avatars, looks) = (setup.Match.ByPlayer(setup.Avatars), setup.Match.ByPlayer(setup.Cosmetics));
        var profiles = new Dictionary<uint, PublicProfileData>();
        foreach (var (id, userId) in GetPeople())
        {
            // A player that a developer has typed in may have no account.
            if (!long.TryParse(userId, CultureInfo.InvariantCulture, out var account))
                continue;
            var (person, look, deck) = (avatars[id], looks[id], decks[id]);
            var table = look.Table?.InventoryItem?.RemoteContentId ?? TableContentConstants.DefaultTableId;
            profiles.Add(id, new PublicProfileData(
                new PublicProfileUser(account, person.UserName, person.UserHash, person.IsGuest, IsBot: false),
                images[id],
                new PublicProfileCards(look.Front, deck.Fronts, look.Back, deck.Back),
                new PublicProfileTable(look.Table, await tables.LoadTable(table, ct)),
                await pictures.FetchAchievements(setup.Achievements.GetValueOrDefault(userId, AchievementCosmeticsData.None), ct)));
        }
        return profiles;
    }

    private IGameAnalytics CreateAnalytics() => DebugBuild.IsOn
        ? new EditorClientAnalytics(setup.IsOffline, setup.GameId, services.Review)
        : new ZorClientAnalytics(setup.IsOffline, setup.GameId, services.Results, services.Review);
}
