/*
 * Builds gallery pages that each put the seats of a table in one condition, such as talking, muted
 * or absent. Most pages call Table, which creates four seats from fixed names, and then change the
 * seats it returns. The voice pages also call the Talk that joins a chat channel, while the other
 * Talk makes the seats speak in bubbles. Player ids run from 1 to 4 and the arrays from 0, so id
 * minus one is the index throughout; player 1 is the local one.
 */
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core.Chat;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Table.Chat;
using Tavorin.Zorvik.Table.Seats;
using Tavorin.Zorvik.Table.Widgets;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Gallery;

/// <summary>The players around a table, with their chat, their marks and their buttons.</summary>
internal sealed class SeatPages : IGalleryPages
{
    /// <summary>
    /// These three arrays run in parallel. Index 2, for instance, is player 3: Marlowe at the top,
    /// with the third score.
    /// </summary>
    private static readonly string[] Regions = ["hand_self", "hand_left", "hand_top", "hand_right"];
    private static readonly string[] Names = ["You", "Odette", "Marlowe", "Ingrid"];
    private static readonly string[] Scores = ["bid 4 · won 2", "bid 4 · won 3", "bid 3 · won 1", "bid 2 · won 2"];

    static SeatPages() => GameContent.Register();

    public IEnumerable<GalleryPage> Pages =>
    [
        new("seats/table", async root =>
        {
            // The cards are dealt before the seats are laid over them, and PlayFrom has to follow
            // Deal, since it takes a card from each hand. Seats 1 to 3 have then played, so it is
            // the local seat that pulses.
            var cards = new DemoOfFour(root);
            cards.Deal();
            var (page, seats) = Table(root, onCards: true);
            await Clock.FrameDelay(3);
            cards.PlayFrom(1, 2, 3);
            seats[0].StartPulsing();
            Hint(page).Countdown.StartCountdown(6, Theme.Accent);
        })
        { Seconds = 5 },
        new("seats/other-turn", root =>
        {
            var (page, seats) = Table(root);
            seats[2].StartPulsing();
            var hint = Hint(page);
            // The name contains markup, so the page shows how the bar treats a tag that arrives
            // inside an argument. The colour is that of the seat that pulses.
            hint.SetText("<color=#{0}>{1}</color> is thinking", "Marlowe <b>", seats[2].Color);
            hint.Countdown.StartCountdown(10, seats[2].Color);
        })
        { Seconds = 2 },
        new("seats/ring", root => Table(root).Seats[0].RadialMenu.ToggleMenu()),
        new("seats/phrases", root =>
        {
            // The ring is opened first, and then its first round button is clicked as a player
            // would do it. That button has to exist.
            var seat = Table(root).Seats[0];
            seat.RadialMenu.ToggleMenu();
            seat.RadialMenu.Object.Find<RoundImageButton>()!.Button.Click();
        }),
        new("seats/resting", root =>
        {
            var seat = Table(root).Seats[0];
            // The buttons start their cooldown before the ring opens, so it opens with all of them
            // resting.
            foreach (var button in seat.RadialMenu.Object.FindAll<RoundImageButton>())
                button.Cooldown(5);
            seat.RadialMenu.ToggleMenu();
        })
        { Seconds = 1.5 },
        new("seats/emotes", root => Talk(root, (bubbles, i) =>
            bubbles.Display(new PackagedChatContent().LoadEmote(ChatData.Default.EmoteIds[i], default).Result!))),
        new("seats/talk", root => Talk(root, (bubbles, i) =>
            bubbles.Display(new PackagedChatContent().LoadPhrase(ChatData.Default.PhraseIds[i], default).Result!))),
        new("seats/troubles", root =>
        {
            // Seat 2 gets both icons, so that the page shows them together; seats 0 and 1 show one
            // each, and seat 3 is away.
            var seats = Table(root).Seats;
            seats[0].ShowHighPingIcon(true);
            seats[1].ShowPingSpikeIcon(true);
            seats[2].ShowPingSpikeIcon(true);
            seats[2].ShowHighPingIcon(true);
            seats[3].OnPlayerAfk(true, 4, 1);
        }),
        new("seats/teams", root =>
        {
            // Seats 0 and 2 form one team and seats 1 and 3 the other, so partners sit opposite
            // each other.
            foreach (var (i, seat) in Table(root).Seats.Index())
                seat.SetTeamColors(i % 2);
        }),
        new("seats/stranger", root =>
        {
            // A name of wide letters with a tag inside shows how the plate deals with both width
            // and markup.
            var seats = Table(root).Seats;
            seats[1].SetProfileName("WWWWW<b>WWWWW");
            var seat = seats[2];
            seat.Object.Add(new PlayerInviteUI(seat.RadialMenu, "", Names[2], seat.Color));
            // The two added buttons do nothing when pressed; they only fill places in the ring.
            seat.RadialMenu.AddButton(RoundImageButton.Make(Icon(Icons.Person), () => { }), position: 0);
            seat.RadialMenu.AddButton(RoundImageButton.Make(Icon(Icons.Sound), () => { }), position: 7);
            seat.RadialMenu.ToggleMenu();
        }),
        new("seats/profile", async root =>
        {
            var (page, seats) = Table(root);
            // Player 1 looks at the profile of player 2. The seats are handed over by player id
            // before the profile is asked for, and the page waits for it to be displayed.
            var profiles = Layer().Add(new PublicProfileController(new Acquaintances(), People(), GameMode.Hearts, localPlayerId: 1));
            page.With(profiles);
            profiles.Sit(seats.ToDictionary(seat => seat.PlayerID));
            await profiles.DisplayForPlayer(2);
        }),
        new("seats/voices", Voices),
        new("seats/voices-cut-off", Voices) { Seconds = 4 },
        new("seats/voices-lobby", VoicesOfLobby),
        new("seats/voices-lobby-cut-off", VoicesOfLobby) { Seconds = 4 },
        new("seats/exclamation", root =>
        {
            var page = Table(root).Page;
            var words = Layer();
            page.With(words);
            // The long name tests how the words fit. The task is not awaited, so the page is ready
            // while the exclamation still runs.
            words.Add(new ExclamationText()).StartExclamation("Maximiliane von Habsburg-Lothringen took all five tricks alone!", default).Forget();
        }),
        new("seats/busy", root => Felt(root).With(Column(spacing: 40, align: Align.Upper).Centred().With(
            Row().Add(new AnimatedLoadingText(TextStyle.Subtitle, "view.loadingscreen.loading")),
            Dots(new PulsatingDots { Count = 5 }),
            Dots(new PulsatingDots { Count = 5, SkipEndsOnLoop = false }),
            Dots(new PulsatingDots { Count = 5, IsPingPongAnimation = false, IsZenAnimation = true }),
            Dots(new PulsatingDots { Count = 5, IsPingPongAnimation = false, IsInOut = false }))))
        { Seconds = 3.5 },
        new("seats/widgets", root => Felt(root).With(Column(spacing: 32, align: Align.Upper).Centred().With(
            Row(spacing: 8).With(Enumerable.Range(0, 14).Select(BidButtonOf)),
            Panel(Theme.Surface).With(new SceneObject("partners") { Size = new(300, 60) }.Add(Partners()))))),
    ];

    /// <summary>
    /// The seats show different mixes: user 2 without sound, user 3 with nothing muted, user 4
    /// without sound and picture. The call without an id concerns the local player, whose camera it
    /// turns on.
    /// </summary>
    private static void Voices(SceneObject root)
    {
        var seats = Table(root).Seats;
        var chat = Talk();
        chat.MuteAudio(2, true);
        chat.MuteAudio(4, true);
        chat.MuteVideo(4, true);
        chat.MuteVideo(false);
        var voices = new SeatVoice(chat);
        // Chat users have the same numbers as the players, so the mutes above hit the seats with
        // index 1 and 3.
        foreach (var (i, seat) in seats.Index())
            voices.SetUserID(seat, i + 1, isLocal: i == 0);
        seats[0].RadialMenu.AddButton(RoundImageButton.Make(Icon(Icons.Person), () => { }), position: 0);
        seats[0].RadialMenu.ToggleMenu();
    }

    /// <summary>
    /// Here the avatars stand in a row without a table, so each one gets its own voice element,
    /// picture and colour by id. User 3 has both sound and picture muted.
    /// </summary>
    private static void VoicesOfLobby(SceneObject root)
    {
        var chat = Talk();
        chat.MuteAudio(3, true);
        chat.MuteVideo(3, true);
        chat.MuteVideo(false);
        Felt(root).With(Row(spacing: 140).Centred().With(Enumerable.Range(1, 3).Select(id =>
        {
            var seat = new SceneObject("seat").Add(new PlayerAvatar(112));
            seat.UpdateImage(Image(id - 1));
            var voice = seat.Object.Add(new LiveChatVoiceUI(chat, seat.Picture));
            voice.SetUserID((uint)id, isMe: id == 1);
            voice.SetColor(PlayerColorManager.GetColorFromPosition(id));
            return seat.Object;
        })));
    }

    /// <summary>A voice channel in which the player may talk and be seen, but is alone. No relay answers.</summary>
    private static ILiveChat Talk()
    {
        // Flags are shared by the whole process, so they are emptied here to keep the page
        // independent of what was enabled before. The cast that follows needs a game loop run by a
        // ManualMachine and throws with any other.
        FeatureFlags.SetEnabledFlags([]);
        ((ManualMachine)GameLoop.Current.Machine).Camera = () => new BallCamera(SKColors.Orange);
        // The chat is created, loaded and then joined to a channel, in that order. The channel
        // starts with voice and video muted, which is why the callers unmute the local camera
        // themselves.
        var chat = LiveChatManager.Create();
        chat.Load("udp://127.0.0.1:7778");
        chat.JoinChannel(new RoomChannelDTO
        {
            Uuid = 1,
            ChannelName = "gallery",
            StreamingStartState = LiveStreamStartStateEnumDTO.Videoandvoicestartmuted,
            StreamingQuality = new(liveBitrate: 600) { Dimensions = new LiveStreamQualityDimensionsDTO() },
        });
        return chat;
    }

    private static SceneObject Dots(PulsatingDots dots) => Row(spacing: 20).Add(dots);

    private static SceneObject BidButtonOf(int bid)
    {
        // The widgets page makes buttons for bids 0 to 13; those from 10 on are switched off, so
        // both looks can be seen.
        var button = new SceneObject("bid").Add(new BidButton(bid));
        button.SwitchEnable(bid < 10);
        return button;
    }

    private static ScoreboardTeamAvatars Partners()
    {
        var partners = new ScoreboardTeamAvatars();
        // Indexes 0 and 2 are partners, as in the page with teams.
        partners.Init(Data(0), Data(2));
        return partners;
    }

    /// <summary>
    /// A page with its own canvas and background, for pages that have no card table beneath them.
    /// </summary>
    private static SceneObject Felt(SceneObject root)
    {
        var page = new SceneObject("page", root);
        page.Add(new Canvas());
        page.Add(new Box { Fill = Theme.Felt });
        return page;
    }

    private static (SceneObject Page, PlayerUI[] Seats) Table(SceneObject root, bool onCards = false)
    {
        // Over the demo cards the seats get a bare canvas, since a felt fill would cover the
        // cards.
        var page = onCards ? new SceneObject("seats", root).Add(new Canvas()) : Felt(root);
        var layer = Layer();
        page.With(layer);
        // The key is the index plus one. The pictures, regions and scores below are all found by
        // taking that one off again: id 3 gives picture 2 and "hand_top".
        var players = Enumerable.Range(0, 4).ToDictionary(i => (uint)i + 1, i => new AvatarData(Names[i], Names[i], false, i + 1));
        var content = new PackagedChatContent();
        var seats = new PlayerUICreator(layer.Add(new PlayerUIProvider()), content, content).CreatePlayerUi(
            new(1, players, players.Keys.ToDictionary(id => id, id => Image((int)id - 1)), new Dictionary<uint, string>()),
            id => Regions[id - 1],
            ChatData.Default);
        foreach (var (id, seat) in seats)
            seat.SetScoreText(Scores[id - 1]);
        // Callers take index 0 for the local player and index i for player i + 1, so the values
        // have to come in the order of the ids.
        return (page, [.. seats.Values]);
    }

    /// <summary>
    /// Keys are player ids from 1, while the users inside are numbered from 0. The packaged content
    /// must hold at least one front, two backs and one table, or the lookups throw.
    /// </summary>
    private static Dictionary<uint, PublicProfileData> People() => Enumerable.Range(0, 4).ToDictionary(i => (uint)i + 1, i => new PublicProfileData(
        new PublicProfileUser(i, Names[i], Names[i], IsGuest: false, IsBot: false),
        Image(i) with { Item = Items.Equipped(InventoryItemType.Avatar, Names[i]) },
        new PublicProfileCards(
            Items.Equipped(InventoryItemType.CardFront, "Classic"), PackagedContent.Fronts.Values.First(),
            Items.Equipped(InventoryItemType.CardBack, "Ruby"), PackagedContent.Backs.Values.ElementAt(1)),
        new PublicProfileTable(Items.Equipped(InventoryItemType.Table, "Walnut"), PackagedContent.Tables.Values.Last()),
        new PublicProfileAchievement([], new Dictionary<string, Artwork>())));

    /// <summary>
    /// Pictures are taken by position, so four avatars must be packaged for the four seats. No item
    /// is set here; People adds one with its copy.
    /// </summary>
    private static PublicProfileAvatar Image(int i) => new(null, PackagedContent.Avatars.Values.ElementAt(i));

    /// <summary>
    /// The colour is looked up by player id, hence the plus one.
    /// </summary>
    private static PlayerUIData Data(int i) => new(Names[i], Names[i], false, PlayerColorManager.GetColorFromPosition(i + 1), Image(i));

    /// <summary>
    /// Returns the bar so that a page can replace the text and start its countdown.
    /// </summary>
    private static HintBar Hint(SceneObject page)
    {
        var hint = new SceneObject("hint") { Offset = new(0, -111) }.Add(new HintBar());
        page.With(hint);
        hint.SetText("Your turn: follow diamonds");
        hint.Show();
        return hint;
    }

    /// <summary>
    /// Calls the action once per seat with the seat's index. The callers use that index to pick an
    /// emote or a phrase, so the default chat data needs at least four of each.
    /// </summary>
    private static void Talk(SceneObject root, Action<FloatingChatBubbleControl, int> say)
    {
        foreach (var (i, seat) in Table(root).Seats.Index())
            say(seat.Object.Find<FloatingChatBubbleControl>()!, i);
    }

    /// <summary>Players with ratings in several games, none of whom is a friend yet.</summary>
    private sealed class Acquaintances : IPublicProfiles
    {
        /// <summary>
        /// The answer is the same for whichever user is asked: ratings for three games, with
        /// Hearts, the mode of the profile page, among them.
        /// </summary>
        public Task<UserRatingData> GetUserRating(long userId, CancellationToken ct) => Task.FromResult(new UserRatingData(
            new[] { (GameMode.Hearts, 1200), (GameMode.Spades, 1500), (GameMode.Euchre, 1300) }.ToDictionary(
                one => one.Item1,
                one => (GameRatingData?)new GameRatingData(new UserProfilePublicData(new()), one.Item2, Ranking: 1, ShowRating: true))));

        /// <summary>
        /// With these answers each player has a valid hash, is no friend and has no invitation
        /// pending. InviteFriend completes without changing them, so they stay the same after an
        /// invitation.
        /// </summary>
        public bool IsValidOtherHash(string? userHash) => true;

        public bool IsInFriendsList(string userHash) => false;

        public bool IsInvitePending(long userId) => false;

        public Task InviteFriend(long userId) => Task.CompletedTask;
    }
}
