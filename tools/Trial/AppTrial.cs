using System.Diagnostics;
using System.Globalization;
using System.Numerics;
using System.Runtime;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Desktop;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Engine.Ui;
using Tavorin.Zorvik.App;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Client;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Lobby.Catalogue;
using Tavorin.Zorvik.Service;
using Tavorin.Zorvik.Table;
using Tavorin.Zorvik.Table.Boards;

namespace Tavorin.Zorvik.Trial;

/// <summary>
/// One app that plays all games in turn, each to its end and back to the lobby, in an invisible window. Its clock
/// moves with the frames, so a game takes only as long as drawing it.
/// </summary>
internal sealed class AppTrial : IDisposable
{
    /// <summary>Seconds of the app's time in each frame. Cards still fly for several frames.</summary>
    private const double Frame = 0.2;

    private readonly ManualTime time = new();
    private readonly string folder = Directory.CreateTempSubdirectory("trial-").FullName;
    private readonly GameLoop loop;
    private readonly DesktopWindow window;
    private readonly Bootstrap bootstrap;

    private AppTrial(Vector2 size)
    {
        loop = new GameLoop(time);
        window = new DesktopWindow(loop, "Trial", AppIcon.Draw, size, unseen: true);
        var app = new ZorvikApp(OpenBackend(), new Preferences(), folder);
        bootstrap = new SceneObject("bootstrap", loop.Scene.Root).Add(new Bootstrap(app));
    }

    /// <summary>Prints the memory at the first table, and after every tenth game.</summary>
    public static int Play(int games, Vector2 size)
    {
        if (GCSettings.IsServerGC)
            return PlayWithOneHeap();
        using var trial = new AppTrial(size);
        trial.Start().Forget();
        trial.loop.RunUntilEnd(trial.Play(games), atMostSeconds: double.PositiveInfinity, Frame);
        return 0;
    }

    public void Dispose()
    {
        window.Dispose();
        loop.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>Starts the trial anew with one heap, as an app has it. Other trials have a heap for each processor.</summary>
    private static int PlayWithOneHeap()
    {
        var start = new ProcessStartInfo(Environment.ProcessPath!, [.. OnlineTrial.Assembly, .. Environment.GetCommandLineArgs()[1..]]);
        start.Environment["DOTNET_gcServer"] = "0";
        using var process = Process.Start(start)!;
        process.WaitForExit();
        return process.ExitCode;
    }

    private static void Print(string when) =>
        Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{when}: {Environment.WorkingSet >> 20} MB"));

    private static void ChooseQuickGame(GameSettingsView page) => page.Object.FindAll<RuleSettingsToggleGroup>()
        .FirstOrDefault(rule => rule.Key == GameRules.QuickGames)?.Object.FindNamed(bool.TrueString)!.Get<Toggle>()!.IsOn = true;

    /// <summary>The app's own backend, but it answers within the same frame, since the app's clock doesn't wait for another thread.</summary>
    private BackendAccess OpenBackend()
    {
        var service = new ZorvikService(new ServiceSettings(Path.Combine(folder, "backend"))
        {
            IsWithinApp = true,
            Time = time,
            Flags = BackendAccess.OfflineGames,
        });
        var (addresses, web) = (new ZorvikRemoteConfig(InProcess.Server), new Web(new InProcess(service)));
        var gatekeeper = new ApiClient(new Configuration { BasePath = addresses.GatekeeperBasePath }, web);
        return new BackendAccess(
            new ApiClient(new Configuration { BasePath = addresses.BasePath }, web),
            () => GatekeeperService.Get(gatekeeper),
            (_, _, ct) => AsyncUtil.Infinite(ct),
            web);
    }

    private async Task Start()
    {
        await bootstrap.Initialize(catalogs: null, tell => tell(DeepLinkData.Create(canonicalUrl: null, null), null), bootstrap.Lifetime);
        await bootstrap.Execute(bootstrap.Lifetime);
    }

    private async Task Play(int games)
    {
        await Autopilot.EnterLobby();
        for (var number = 1; number <= games; number++)
        {
            await Autopilot.StartGame((number - 1) % Games.All.Length, ChooseQuickGame);
            var table = Games.All.Select(game => game.Accept(new Chair(loop.Scene))).OfType<Component>().Single();
            if (number == 1)
            {
                await Clock.Delay(5);
                Print("At the first table");
            }
            while (table.Exists())
            {
                await Clock.Delay(1);
                LeaveBoards();
            }
            if (number % 10 == 0)
                Print($"After game {number}");
        }
    }

    /// <summary>Leaves the score of a round for the next one, and the score of the game for the lobby.</summary>
    private void LeaveBoards()
    {
        foreach (var board in loop.Scene.FindAll<ScorePanel>().Where(board => board.Visible))
        {
            var way = board[ScoreboardSelection.Resume] is { IsActive: true } goOn ? goOn : board[ScoreboardSelection.Quit];
            if (way.Interactable)
                way.Click();
        }
    }

    /// <summary>Has a computer player move for the user at a table. Null if that game isn't played.</summary>
    private sealed class Chair(Scene scene) : IGameVisitor<Component?>
    {
        public Component? Visit<TData>(GameDefinition<TData> game)
            where TData : GameData
        {
            var table = scene.Find<GameView<TData>>();
            table?.AutoPlayer = game.CreateComputerPlayer(new EngineDelay(), new Random(1));
            return table;
        }
    }
}
