/*
 * Lists gallery pages that bring a card table to a chosen moment: a game in progress, a pause, a
 * trick, a notice or a result. Pages open their table through Start, which sets up a backend, an
 * app, the players and a game flow. With play set to false the flow is created but not run, so the
 * view gets only what the page pushes to it. ShowTrick, ShowEnd and ShowSpades build such data,
 * with player 1 as the local player at seat 0. The Gin Rummy and Solitaire pages also open their
 * tables through Start, so a change there reaches them too.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Play;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Hearts;
using Tavorin.Zorvik.Game.Spades;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Table;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Hearts;
using Tavorin.Zorvik.Table.Seats;
using Tavorin.Zorvik.Table.Spades;
using Tavorin.Zorvik.Table.Widgets;

namespace Tavorin.Zorvik.App.Gallery;

/// <summary>Games that are being played, and their results.</summary>
internal sealed class GamePages : IGalleryPages
{
    /// <summary>
    /// Rename indexes this by position minus 2, so it serves positions 2 to 4. A table with a fifth
    /// player needs a fourth name here before it can use longNames.
    /// </summary>
    private static readonly string[] LongNames = ["Bartholomew.92", "Maximiliane.77", "Konstantin_004"];

    /// <summary>
    /// Each read builds the pages anew, but the code of a page runs only when its delegate is
    /// called. Every entry of Tables.All yields two pages, one running and one paused, named after
    /// the game's code in lower case.
    /// </summary>
    public IEnumerable<GalleryPage> Pages =>
    [
        .. Tables.All.Select(table => new GalleryPage($"game/{table.Game.Code.ToLowerInvariant()}", _ => Start(table.Game.Mode)) { Seconds = 8 }),
        new("game/hearts-passing", async _ =>
        {
            // Leaves play on, so the flow itself deals the cards and gets to the passing. The taps
            // are useless before that, hence the wait of 4. With a wait of 1 before each tap, the
            // last one comes at 4 + 3 = 7, within the page's 8.
            await Start<HeartsView>(GameMode.Hearts);
            await Clock.FrameDelay(4);
            foreach (var place in new[] { 300, 600, 900 })
            {
                await Clock.FrameDelay(1);
                GameLoop.Current.Pointer.Tap(new Vector2(place, 60));
            }
        }) { Seconds = 8 },
        new("game/hearts-moon", _ => ShowEnd(GameActions.EndRound, (12, 3), (0, 26))) { Seconds = 2 },
        new("game/hearts-end", _ => ShowEnd(GameActions.EndGame, (12, 0), (7, 3), (0, 26), (20, 1))) { Seconds = 3 },
        .. Tables.All.Select(table => new GalleryPage($"game/{table.Game.Code.ToLowerInvariant()}-paused", async _ =>
        {
            // The game varies, so there is no view type to ask for. The table is found as the
            // scene's IPausable instead, and a table without one ends this page with a null
            // reference.
            await Start(table.Game.Mode);
            await Clock.FrameDelay(5);
            GameLoop.Current.Scene.Root.Find<IPausable>()!.OnPaused(true);
        }) { Seconds = 6 }),
        new("game/spades-paused-by-a-lost-host", async _ =>
        {
            var view = await Start<SpadesView>(GameMode.Spades);
            await Clock.FrameDelay(5);
            // CanPause is cleared first, so that it already holds when OnPaused runs. The overlay
            // is looked up after OnPaused, and has to be in the view by then.
            view.CanPause = false;
            view.OnPaused(true);
            view.Object.Find<GamePausedOverlay>()!.Trouble = HintBar.FormatWithNameAndColor(
                "view.maingame.lost_connection", "Walter", PlayerColorManager.GetColorFromPosition(2));
        }) { Seconds = 6 },
        new("game/spades-why-not", async _ =>
        {
            var view = await Start<SpadesView>(GameMode.Spades, play: false, longNames: true);
            // With player 4 as the dealer, player 1 is next, which agrees with the first player of
            // the deal and with InTurnId below.
            var start = new SpadesDefinition().NewGame([1, 2, 3, 4], Clock.NoLimit) with { DealerId = 4 };
            var dealt = start.Deal(SpadesRules.CardsToDeal, first: 1, new Random(1));
            // Sets the phase directly, so the table goes from the deal to the play without any
            // bids.
            view.PushGame(dealt with
            {
                Phase = SpadesPhase.Play,
                InTurnId = 1,
                Cards = dealt.Cards.Hide([.. Regions.OtherHands(seat: 0)]),
            });
            await Clock.FrameDelay(2);
            // Moves the pointer without pressing, so that only the reaction to hovering shows and
            // no card is played.
            GameLoop.Current.Pointer.Move(new Vector2(1020, 60));
        }) { Seconds = 4 },
        new("game/spades-notice", async _ =>
        {
            await Start<SpadesView>(GameMode.Spades, play: false, longNames: true);
            AchievementsNotifications.Inform("view.maingame.house_rules".Localise(), "How long a game? Quick game.", seconds: 9);
        }) { Seconds = 3 },
        new("game/spades-trick", async _ => ShowTrick(
            await Start<SpadesView>(GameMode.Spades, play: false),
            new SpadesDefinition().NewGame([1, 2, 3, 4], Clock.NoLimit) with
            {
                Phase = SpadesPhase.Play,
                Bids = new([new(1, 3), new(2, 0), new(3, 4), new(4, 3)]),
                TrickScore = new([new(1, 1), new(2, 0), new(3, 2), new(4, 1)]),
            },
            SpadesRules.PlayCard,
            cardsEach: 9,
            players: [2, 3, 4])) { Seconds = 3 },
        new("game/hearts-full-trick", async _ => ShowTrick(
            await Start<HeartsView>(GameMode.Hearts, play: false),
            new HeartsDefinition().NewGame([1, 2, 3, 4], Clock.NoLimit) with { Phase = HeartsPhase.Play },
            HeartsRules.PlayCard,
            players: [3, 4, 1, 2])) { Seconds = 3 },
        new("game/hearts-trick-on-a-bought-table", async _ =>
        {
            var view = await Start<HeartsView>(GameMode.Hearts, play: false, longNames: true);
            // Has to come after Start, which sets the default table itself and would replace this
            // one.
            ViewController.Instance!.OpenBackground().SetSprite(PackagedContent.Tables["Table_Burgundy"]);
            // The trick starts with player 2, who is also the TrickWinner, and leaves the last
            // card to player 1.
            ShowTrick(
                view,
                new HeartsDefinition().NewGame([1, 2, 3, 4], Clock.NoLimit) with
                {
                    Phase = HeartsPhase.Play,
                    TrickWinner = 2,
                    RoundScore = new([new(1, 31), new(2, 8), new(3, 54), new(4, 11)]),
                    TrickScore = new([new(1, 0), new(2, 13), new(3, 1), new(4, 0)]),
                },
                HeartsRules.PlayCard,
                players: [2, 3, 4]);
        }) { Seconds = 3 },
        new("game/spades-round", _ => ShowSpades(GameActions.EndRound, rounds: 6)) { Seconds = 4 },
        new("game/spades-round-seen", async _ =>
        {
            // The tap is meant for the score, so the score is pushed first and gets time to
            // appear.
            await ShowSpades(GameActions.EndRound, rounds: 6);
            await Clock.FrameDelay(4);
            GameLoop.Current.Pointer.Tap(new Vector2(888, 135));
        }) { Seconds = 6 },
        new("game/spades-end", _ => ShowSpades(GameActions.EndGame, rounds: 1)) { Seconds = 4 },
    ];

    /// <summary>Deals the cards, and has these players play one each. If the trick isn't full then, it is the local player's turn.</summary>
    private static void ShowTrick<TData>(
        GameView<TData> view, TData data, Move<TData, int> playCard, int cardsEach = 13, params IEnumerable<uint> players)
        where TData : TrickGameData
    {
        // The cards dealt have to agree with the tricks already counted. The Spades page has a
        // TrickScore of 1 + 0 + 2 + 1 = 4, so it asks for 13 - 4 = 9 cards each.
        data = data.Deal(cardsEach, first: 1, new Random(3));
        // Each player plays the first card in hand that the rules allow after the cards before it,
        // so the order of the players is the order of the trick. First throws if a player has no
        // allowed card.
        foreach (var player in players)
            data = playCard.Apply(data, player, data.GetPlayerHand(player).First(card => playCard.IsAllowed(data, player, card.ID)).ID);
        // After players 3, 4, 1 and 2 the trick is full and nobody is in turn; after 2, 3 and 4 it
        // is player 1's turn. The other hands are hidden only now, in the pushed copy, because the
        // loop above chooses cards from them.
        var isFull = data.PlayerIds.All(data.HasPlayedCard);
        view.PushGame(data with { InTurnId = isFull ? GameData.NoPlayer : 1, Cards = data.Cards.Hide([.. Regions.OtherHands(seat: 0)]) });
    }

    /// <summary>Shows the results of rounds of Hearts, given by the points of the local player and of each other player.</summary>
    private static async Task ShowEnd(string action, params (int Own, int Others)[] rounds)
    {
        var view = await Start<HeartsView>(GameMode.Hearts, play: false, longNames: true);
        var data = new HeartsData([1, 2, 3, 4], CardUtils.GenerateDeck()) { Phase = HeartsPhase.EndRound };
        foreach (var (own, others) in rounds)
        {
            // Adds one round to the totals. For hearts-end, player 1 gets 12 + 7 + 0 + 20 = 39
            // points and each other player 0 + 3 + 26 + 1 = 30. A value of 26 for the others marks
            // a moon shot by player 1, so it belongs with 0 points of their own.
            data = data with
            {
                PlayedRounds = data.PlayedRounds + 1,
                PlayerThatShotMoon = others == 26 ? 1 : GameData.NoPlayer,
                TrickScore = new([new(1, own), new(2, others), new(3, others), new(4, others)]),
                RoundScore = new(data.PlayerIds, player => data.RoundScore[player] + (player == 1 ? own : others)),
            };
            // Pushed inside the loop, so the view receives the rounds one after the other and not
            // just the final totals.
            view.PushGame(data);
        }
        view.UpdateRankings(Rankings);
        view.PushAction(action);
    }

    /// <summary>Shows a score of Spades with every kind of result: a nil that failed, bags and their price, and a bid that was made.</summary>
    private static async Task ShowSpades(string action, int rounds)
    {
        var view = await Start<SpadesView>(GameMode.Spades, play: false, longNames: true);
        // The tricks add up to a full round, 1 + 5 + 6 + 1 = 13. Player 1 bid 0 but took 1, player
        // 2 took exactly 5, and player 3 took 6 on a bid of 3. Keep the sum at 13 when changing
        // them.
        var data = new SpadesData([1, 2, 3, 4], CardUtils.GenerateDeck())
        {
            Phase = SpadesPhase.EndRound,
            Bids = new([new(1, 0), new(2, 5), new(3, 3), new(4, 1)]),
            TrickScore = new([new(1, 1), new(2, 5), new(3, 6), new(4, 1)]),
        };
        // Each AwardRound starts from the result of the last, so scores and bags pile up. Only the
        // state after the final round is pushed, unlike in ShowEnd.
        for (var round = 0; round < rounds; round++)
            data = data.AwardRound() with { PlayedRounds = round + 1 };
        view.PushGame(data);
        view.UpdateRankings(Rankings);
        view.PushAction(action);
    }

    /// <summary>Opens the table of a game against computer players.</summary>
    /// <param name="mode">The game.</param>
    /// <param name="play">Whether the game begins. If not, the table shows only what the page sends to it.</param>
    /// <param name="longNames">Whether the computer players have names as long as many people's.</param>
    /// <param name="fronts">The content id of the local player's cards; null for the default ones.</param>
    public static async Task<TView> Start<TView>(GameMode mode, bool play = true, bool longNames = false, string? fronts = null)
        where TView : IView
    {
        // The table is opened here, so its view can be fetched only afterwards. TView has to be
        // the view that belongs to the mode.
        await Start(mode, play, longNames, fronts);
        return ViewController.Instance!.GetView<TView>();
    }

    private static async Task Start(GameMode mode, bool play = true, bool longNames = false, string? fronts = null)
    {
        // A new backend for each start, so what one page stores there does not reach the next.
        var app = SampleBackend.Open();
        // The flags are static, so they outlast a page and are set again on each start.
        // SolitaireHints comes on top of the defaults for the pages that press the hint button.
        FeatureFlags.SetEnabledFlags([.. FeatureFlagsConstants.DefaultFeatureFlags, FeatureFlagsConstants.SolitaireHints]);
        app.Screens.OpenBackground().SetSprite(BackgroundView.DefaultTable);
        var game = new GamesData(0, mode.GetGameCode(), Games.Of(mode).Players);
        // You is shared by all pages, so other card fronts go into a copy of it.
        var you = fronts is null
            ? You
            : You with { Cosmetics = Items.DefaultCosmetics with { Front = Items.Equipped(InventoryItemType.CardFront, fronts) } };
        var players = await new BotDataGenerator(_ => Task.FromResult(you), new Random(1)).GenerateVisualDataWithMyPlayer(game, default);
        // Done before the users are made from the avatars, so that both carry the long names.
        var avatars = longNames ? players.AvatarDatas.ToDictionary(player => player.Key, player => Rename(player.Value)) : players.AvatarDatas;
        // The key is the position, which serves as the player id in the game data. Two avatars
        // with the same position would throw here.
        var users = avatars.ToDictionary(
            player => (uint)player.Value.Position, player => new UserData(player.Value.UserName, player.Key));
        var match = new ClientsConnectedData(Guid.NewGuid(), null, users, new Dictionary<string, IReadOnlyList<uint>>(), mode, [], game.GameCode);
        var flow = await GameFlowCreator.Create(
            new GameSetup(match, [], avatars, players.GameCosmeticDatas, players.ChatData) { IsOffline = true },
            app.Table,
            default);
        // Not awaited, since the caller needs the open table now and not the end of the game.
        if (play)
            flow.Execute(default).Forget();
    }

    /// <summary>
    /// Position 2 gets LongNames[0] and position 4 gets LongNames[2]; the local player at position
    /// 1 keeps the name.
    /// </summary>
    private static AvatarData Rename(AvatarData player) =>
        player.Position == 1 ? player : player with { UserName = LongNames[(int)player.Position - 2] };

    private static IReadOnlyList<RankingData> Rankings { get; } =
        [new("You", 1, -12.5, 7, true), new("-5", 1, 8.25, 3, true), new("-4", 1, 0.4, 4, true), new("-3", 1, 1, 5, true)];

    /// <summary>The local player, who is signed in, since guests see no rankings.</summary>
    private static LocalPlayer You { get; } = new(
        "You",
        new AvatarData("You", UserHash: "", IsGuest: false, Position: 1, Items.Equipped(InventoryItemType.Avatar, AvatarContentConstants.DefaultId)),
        Items.DefaultCosmetics);
}
