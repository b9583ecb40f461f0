using System.Runtime.InteropServices;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Desktop;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.App.Linking;
using Tavorin.Zorvik.Client;
using Tavorin.Zorvik.Development;

if (LaunchOptions.Read(args) is not { } options)
{
    Console.WriteLine(LaunchOptions.Help);
    return 2;
}

var data = AppData.Of("Zorvik");
using var door = new LinkDoor(data.Folder);
if (options.Link is { } link && door.HandOver(link))
    return 0;
Log.WriteTo(Path.Combine(data.Folder, "log.txt"));
using var loop = new GameLoop();
using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, EndFromOutside);
using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, EndFromOutside);
try
{
    using var window = OpenWindow();
    var app = new Bootstrap(data.Preferences, data.Folder, BackendAccess.To(data.Folder, options.Server), options.Server);
    new SceneObject("bootstrap", loop.Scene.Root).Add(app);
    Services.Register(data.Preferences, app);
    FeatureFlags.Debug.SetOverride(options.Flags);
    DI.Register(door);
    door.Open();
    Play(window, app).Forget();
    if (options.Measure)
        Measurement.Run().Forget();
    loop.FrameEnded += EndWhenAsked;
    window.Run();
    return 0;
}
catch (DesktopException error)
{
    Log.Error($"Zorvik cannot start. {error.Message}");
    return 1;
}

async Task Play(DesktopWindow window, Bootstrap app)
{
    await app.Initialize(options.Catalogs, tell => door.Listen(options.Link, tell), app.Lifetime);
    DI.Get<DeepLinkingManager>().OnNewLatestDeepLink += window.Raise;
    await (options.Develop ? DeveloperMenu.Execute(app.Lifetime) : app.Execute(app.Lifetime));
}

DesktopWindow OpenWindow()
{
    try
    {
        return new DesktopWindow(loop, "Zorvik", AppIcon.Draw);
    }
    catch (DesktopException) when (options.Unattended)
    {
        return new DesktopWindow(loop, "Zorvik", AppIcon.Draw, unseen: true);
    }
}

// The first signal lets the app say goodbye, another one doesn't wait for that.
void EndFromOutside(PosixSignalContext signal)
{
    signal.Cancel = !loop.Quitting;
    loop.Quit();
}

void EndWhenAsked()
{
    if (Clock.Frame != options.Frames)
        return;
    if (options.Picture is { } file)
        SceneDrawing.WritePicture(loop.Scene, file);
    loop.Quit();
}
