/*
 * Reads the launch options, then runs the app in rounds until one ends without asking for a new
 * start. Run builds a fresh backend and game loop each round, while the window is kept here and
 * handed over by reference, so it outlives them and is disposed only at the very end. The exit
 * code is 2 for options that can't be read, 1 if the desktop fails, otherwise 0.
 */
using System.Runtime.InteropServices;
using SkiaSharp;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Desktop;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Client;
using Tavorin.Zorvik.Development;

var options = LaunchOptions.Read(args, out var advice);
if (options is null or { Measure: true })
    ParentConsole.Borrow();
if (options is null)
{
    Console.WriteLine(advice);
    return 2;
}

var data = AppData.Of("Zorvik");
DesktopWindow? window = null;
try
{
    while (true)
    {
        // Made anew each round, so that a server chosen during the last one counts now. A server
        // from the launch options goes before it.
        var servers = new ServerChoice(data.Preferences, isGiven: options.Server is not null);
        var result = Run(options with { Server = options.Server ?? servers.Chosen }, data, servers, ref window);
        if (!servers.StartsAnew)
            return result;
        // Only the link is carried over. The chosen server stays out of these options, or the next
        // round would take it for one given at launch.
        options = options with { Link = servers.NextLink };
    }
}
finally
{
    window?.Dispose();
}

// Starts the app, and returns when it has ended. Nothing of it is left then but its window, in which it can start anew.
static int Run(LaunchOptions options, AppData data, ServerChoice servers, ref DesktopWindow? open)
{
    // Declared first, so disposed last: the door stays held until the loop and the backend are
    // gone.
    using var door = new LinkDoor(data.Folder);
    if (!options.Unattended)
    {
        DesktopWindow.LetOthersRaise();
        if (!door.Open(options.Develop ? null : new LaterStart(options.Link, servers.IsFree ? null : options.Server)))
            return 0;
    }
    Log.WriteTo(Path.Combine(data.Folder, "log.txt"));
    using var backend = BackendAccess.To(data.Folder, options.Server);
    using var loop = new GameLoop();
    using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, EndFromOutside);
    using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, EndFromOutside);
    try
    {
        open?.Show(loop);
        // A local copy, because the lambda below can't capture a ref parameter.
        var window = open ??= OpenWindow();
        // The hue comes from the process, so that apps side by side can be told apart: process 100
        // gives 4700 % 360 = 20, process 101 gives 67.
        if (options.TestCamera || options.Measure)
            window.MadeUpCamera = () => new BallCamera(SKColor.FromHsl(Environment.ProcessId * 47 % 360, 80, 60));
        var app = new ZorvikApp(backend, data.Preferences, data.Folder) { Servers = servers };
        var start = new SceneObject("bootstrap", loop.Scene.Root).Add(new Bootstrap(app));
        FeatureFlags.Debug.SetOverride(options.Flags);
        door.Answer(later =>
        {
            window.Raise();
            start.Greet(later);
        });
        Play(app, start).Forget();
        if (options.Measure)
            Measurement.Run().Forget();
        loop.FrameEnded += EndWhenAsked;
        // Asked as a function, since the wish to start anew may arise only while the window runs.
        window.Run(staysOpen: () => servers.StartsAnew);
        return 0;
    }
    catch (DesktopException error)
    {
        Log.Error($"Zorvik cannot start. {error.Message}");
        return 1;
    }

    async Task Play(ZorvikApp app, Bootstrap start)
    {
        await start.Initialize(options.Catalogs, tell => door.Listen(options.Link, tell), start.Lifetime);
        if (!options.Develop)
        {
            await start.Execute(start.Lifetime);
            return;
        }
        DI.Register(start.Links);
        DI.Register(door);
        await DeveloperMenu.Execute(app, start.Lifetime);
    }

    DesktopWindow OpenWindow()
    {
        try
        {
            return new DesktopWindow(loop, "Zorvik", AppIcon.Draw, options.Size);
        }
        catch (DesktopException) when (options.Unattended)
        {
            // Without anybody watching, a window that can't open is replaced by an unseen one.
            // Otherwise the exception reaches Run, which logs it and returns 1.
            return new DesktopWindow(loop, "Zorvik", AppIcon.Draw, options.Size, unseen: true);
        }
    }

    // After the first signal, the app can tell its servers that it leaves. Another signal ends it at once.
    void EndFromOutside(PosixSignalContext signal)
    {
        signal.Cancel = !loop.Quitting;
        loop.Quit();
    }

    void EndWhenAsked()
    {
        // Equality makes this act on one frame only. The picture is written before the loop is
        // told to quit.
        if (Clock.Frame != options.Frames)
            return;
        if (options.Picture is { } file)
            SceneDrawing.WritePicture(loop.Scene, file);
        loop.Quit();
    }
}
