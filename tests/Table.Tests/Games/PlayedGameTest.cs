using System.Numerics;
using System.Text.RegularExpressions;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Chat;
using Tavorin.Zorvik.Game.Tests;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Chat;
using Tavorin.Zorvik.Table.Widgets;

namespace Tavorin.Zorvik.Table.Tests.Games;

/// <summary>A real offline game in an invisible window. The test plays it with the pointer, as a user would.</summary>
public abstract class PlayedGameTest : LoopTest, ISoloGameResults, IInAppReview
{
    private static readonly string[] Names = ["You", "Odette", "Marlowe", "Ingrid"];

    private readonly TableServices services;

    protected PlayedGameTest()
    {
        GameContent.Register();
        Loop.Scene.Root.Size = new(1280, 720);
        BackgroundView.DefaultSprite = PackagedContent.Tables[TableContentConstants.DefaultTableId];
        var (screens, art, chat) = (ViewController.Create(), new ContentLoader(), new PackagedChatContent());
        screens.OpenBackground();
        services = new TableServices(screens, Network, art, art, chat, chat, this, this);
    }

    internal Network Network { get; } = new();

    /// <summary>The results that were reported to the backend.</summary>
    protected List<string> Results { get; } = [];

    /// <summary>The feature flags of the next game.</summary>
    protected List<string> Flags { get; } = [];

    protected Task Play { get; private set; } = Task.CompletedTask;

    Task ISoloGameResults.CreateOfflineGameResult(long gameId, CancellationToken ct) => Task.CompletedTask;

    Task ISoloGameResults.UpdateOfflineGameResult(GamePlayedInfo info, CancellationToken ct)
    {
        Results.Add($"{info.GameCode} {info.GameEndingMethod} {info.GameEndingState}");
        return Task.CompletedTask;
    }

    void IInAppReview.IncreaseGamesPlayedCount(bool isWin)
    {
    }

    /// <summary>Starts any game.</summary>
    protected void Start(GameMode mode) =>
        Play = Lay(mode, Game.Games.Of(mode).Players, pause: false, rules: []).Execute(CancellationToken.None);

    protected TView Start<TView>(GameMode mode, int players, params IReadOnlyList<GameRuleSetting> rules)
        where TView : IView => Start<TView>(mode, players, pause: false, rules);

    /// <summary>Starts a game. The user is always the first player.</summary>
    protected TView Start<TView>(GameMode mode, int players, bool pause, params IReadOnlyList<GameRuleSetting> rules)
        where TView : IView
    {
        var (game, view) = Lay<TView>(mode, players, pause, rules);
        Play = game.Execute(CancellationToken.None);
        return view;
    }

    /// <summary>Opens the table of a game that doesn't run yet.</summary>
    protected (IGameFlow Game, TView View) Lay<TView>(GameMode mode, int players, bool pause, params IReadOnlyList<GameRuleSetting> rules)
        where TView : IView => (Lay(mode, players, pause, rules), ViewController.Instance!.GetView<TView>());

    private IGameFlow Lay(GameMode mode, int players, bool pause, IReadOnlyList<GameRuleSetting> rules)
    {
        FeatureFlags.SetEnabledFlags(pause ? [.. Flags, FeatureFlagsConstants.PauseInOffline] : Flags);
        var users = Names.Take(players).Select((name, i) => (Id: (uint)i + 1, Name: name)).ToList();
        var match = new ClientsConnectedData(
            Guid.NewGuid(), null, users.ToDictionary(user => user.Id, user => new UserData(user.Name, user.Name)),
            new Dictionary<string, IReadOnlyList<uint>>(), mode, [], mode.GetGameCode());
        var setup = new GameSetup(
            match,
            rules,
            users.ToDictionary(user => user.Name, user => new AvatarData(user.Name, user.Name, false, user.Id, AvatarOf(user.Id))),
            users.ToDictionary(user => user.Name, _ => new GameCosmeticData(null, null, null)),
            ChatData.Default)
        {
            IsOffline = true,
            Random = new Random(7),
        };
        return Loop.RunUntilEnd(GameFlowCreator.Create(setup, services, CancellationToken.None));
    }

    private static UserInventoryItemData AvatarOf(uint player) => new(
        new InventoryItemData(0, "", "", PackagedContent.Avatars.Keys.ElementAt((int)player), InventoryItemType.Avatar), true, 1, false);

    /// <summary>Lets the game go on until something is visible. If that takes too long, the test fails.</summary>
    protected T WaitFor<T>(Func<T?> look, double atMostSeconds = 60)
        where T : class
    {
        for (var waited = 0.0; waited < atMostSeconds; waited += 0.1)
        {
            if (look() is { } seen)
                return seen;
            Loop.Step(0.1);
        }
        throw new TimeoutException($"Nothing of the kind was seen within {atMostSeconds} s. The log says: {string.Join('\n', Logged.TakeLast(20))}");
    }

    /// <summary>The local player's cards, from left to right.</summary>
    protected IEnumerable<CardVisual> Hand => Seen<CardVisual>()
        .Where(card => card.Card.Region == Regions.Hand(0)).OrderBy(card => card.Object.Order);

    /// <summary>The board that is open.</summary>
    protected ScorePanel? Board => Seen<ScorePanel>().FirstOrDefault(panel => panel.Visible);

    /// <summary>The texts of the score in the corner of the table.</summary>
    protected IEnumerable<string> Corner => Seen<ScorePlate>().Single().Object.FindAll<Label>()
        .Where(label => label.IsActive && label.Text.Length > 0).Select(label => label.Text);

    /// <summary>Plays any allowed card, goes on after every round, and leaves at the end.</summary>
    /// <param name="other">Finds another element to press, if there is one.</param>
    protected void PlayToTheEnd(Func<SceneObject?> other)
    {
        PlayUntil(() => Play.IsCompleted, other);
        Assert.True(Play.IsCompletedSuccessfully, $"The game did not end. The log says: {string.Join('\n', Logged.TakeLast(20))}");
    }

    protected void PlayUntil(Func<bool> isReached, Func<SceneObject?> other)
    {
        for (var moves = 0; moves < 3000 && !isReached(); moves++)
        {
            Loop.Step(0.2, frame: 0.05);
            if (Board is { } board)
            {
                Loop.Step(0.4);
                var next = board[ScoreboardSelection.Resume];
                Loop.Pointer.Tap(next.Object.IsActive ? next : board[ScoreboardSelection.Quit]);
                Loop.Step(0.4);
            }
            else if (other() is { } answer)
            {
                Loop.Step(0.3);
                Loop.Pointer.Tap(answer);
            }
            else if (Hand.FirstOrDefault(card => card.Behaviour.Invites) is { } card)
            {
                Loop.Pointer.Tap(InSight(card));
            }
        }
    }

    protected void Drag(CardVisual card, Vector2 to)
    {
        Loop.Pointer.Press(InSight(card));
        Loop.Pointer.Move(to);
        Loop.Step(0.1);
        Loop.Pointer.Release(to);
    }

    protected static string TextsOf(IScenePart part) => string.Join('\n', part.Object.FindAll<Label>().Select(label => label.Text));

    /// <summary>A text without its markup.</summary>
    protected static string Plain(string text) => Regex.Replace(text, "<.*?>", "");

    /// <summary>A point on the part of a card that the next card in the hand doesn't cover.</summary>
    protected static Vector2 InSight(CardVisual card) => card.Object.ToWorld(card.Object.Area.Min + new Vector2(12, 140));
}
