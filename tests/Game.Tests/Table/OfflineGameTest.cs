/*
 * Sets up a whole offline card game for the tests that derive from it. Create registers content,
 * loaders and a small backend in the container, then describes four players and hands back the
 * game flow, which the test runs on the loop. After that, a test looks at the scene through Cards,
 * Texts and Find, acts with Tap, and reads from Records how games ended.
 */
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Text;
using Tavorin.Nimbrel.Engine.Ui;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Table;
using Tavorin.Zorvik.Game.Table.Chat;
using Tavorin.Zorvik.Game.Table.Seats;
using Tavorin.Zorvik.Game.Tests.Core;

namespace Tavorin.Zorvik.Game.Tests.Table;

/// <summary>A real game on this device. Player 1 sees the table and plays with the pointer; all others are computer players.</summary>
public abstract class OfflineGameTest : LoopTest
{
    private protected Network Network { get; } = new();

    /// <summary>How the games ended that were reported.</summary>
    protected List<GamePlayedInfo> Records { get; } = [];

    /// <summary>
    /// Searches the scene anew whenever it is enumerated, so a kept reference shows later changes,
    /// too.
    /// </summary>
    protected IEnumerable<CardVisual> Cards => Loop.Scene.Root.FindAll<CardVisual>();

    protected IEnumerable<string> Texts =>
        Loop.Scene.Root.FindAll<Label>().Where(label => label.IsActive && label.Text.Length > 0).Select(label => label.Text);

    /// <summary>Lays the table. The game begins when it is executed.</summary>
    protected IGameFlow Create(GameMode mode, IReadOnlyList<GameRuleSetting> rules, params IReadOnlyList<string> flags)
    {
        // What the game looks up in the container has to be registered before the flow is created
        // at the end of this method.
        GameContent.Register();
        FeatureFlags.SetEnabledFlags(flags);
        Loop.Scene.Root.Size = new(1280, 720);
        ViewController.Create();
        var (art, chat) = (new ContentLoader(), new PackagedChatContent());
        DI.Register<INetworkManager>(Network);
        DI.Register<ICardLoader>(art);
        DI.Register<IAvatarLoader>(art);
        DI.Register<IEmoteLoader>(chat);
        DI.Register<IPhraseLoader>(chat);
        var backend = new Backend(Records);
        DI.Register<ISoloGameResults>(backend);
        DI.Register<IInAppReview>(backend);

        var users = Enumerable.Range(1, 4).ToDictionary(id => (uint)id, id => new UserData($"user {id}", $"Player {id}"));
        var match = new ClientsConnectedData(
            Guid.NewGuid(), null, users, new Dictionary<string, IReadOnlyList<uint>>(), mode, [], mode.GetGameCode());
        // The match knows its users by number, but avatars and looks are keyed by the user ID,
        // such as "user 1" for number 1.
        var avatars = users.ToDictionary(
            user => user.Value.UserID, user => new AvatarData(user.Value.UserName, $"#{user.Key}", IsGuest: false, user.Key));
        var looks = users.ToDictionary(user => user.Value.UserID, _ => new GameCosmeticData(null, null, null));
        var setup = new GameSetup(match, rules, avatars, looks, ChatData.Default) { IsOffline = true };
        return Loop.RunUntilEnd(GameFlowCreator.Create(setup, default));
    }

    /// <summary>
    /// Compares the whole label, and gives null if no active button has this text.
    /// </summary>
    protected Button? Find(string text) => Loop.Scene.Root.FindAll<Button>().FirstOrDefault(
        button => button.IsActive && button.Object.Find<Label>()?.Text == text);

    /// <summary>Taps a card where it can be seen, as in a hand that is held as a fan.</summary>
    protected void Tap(CardVisual card)
    {
        // In a fan, neighbours cover much of a card, so the tap goes near one edge: on a card 100
        // wide and 150 high, 10 and 90 from the minimum corner.
        Loop.Pointer.Tap(card.Object.ToWorld(card.Object.Area.Min + (card.Size * new System.Numerics.Vector2(0.1f, 0.6f))));
        Loop.Step(0.5);
    }

    /// <summary>
    /// Stands in for two services at once. It writes into the list it is given, which is Records,
    /// and its tasks are complete on return, so the game never waits for it.
    /// </summary>
    private sealed class Backend(List<GamePlayedInfo> records) : ISoloGameResults, IInAppReview
    {
        public Task CreateOfflineGameResult(long gameId, CancellationToken ct) => Task.CompletedTask;

        public Task UpdateOfflineGameResult(GamePlayedInfo info, CancellationToken ct)
        {
            records.Add(info);
            return Task.CompletedTask;
        }

        public void IncreaseGamesPlayedCount(bool isWin)
        {
        }
    }
}
