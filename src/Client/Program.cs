using System.Runtime.InteropServices;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Desktop;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.App.Services.Linking;
using Tavorin.Zorvik.Client;
using Tavorin.Zorvik.Client.Development;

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
    var session = new Session(app);
    Services.Register(data.Preferences, app, session);
    Start(session).Forget();
    Run(window, app).Forget();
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

// No game waits for any of this.
async Task Start(Session session)
{
    // The first picture goes first.
    await Clock.NextFrame();
    await Clock.NextFrame();
    session.Start().Forget();
    var catalogs = DI.Get<ContentCatalogs>();
    var paths = await ContentCatalogLoader.LoadPaths(catalogs, options.Catalogs);
    await RemoteContentLoader.LoadRemoteCatalogs(catalogs, paths, CancellationToken.None);
}

async Task Run(DesktopWindow window, Bootstrap app)
{
    var news = options.Unattended || options.Develop
        ? null
        : new StartupMessages(DI.Get<ServerMessages>(), app.Users, app.Storage.PersistentDataPath, app.Backend.Client.Configuration);
    var links = await DeepLinkingManager.Create(tell => door.Open(options.Link, tell), CancellationToken.None);
    links.OnNewLatestDeepLink += window.Raise;
    DI.Register(links);
    DI.Register(door);
    await (options.Develop ? DeveloperMenu.Execute(CancellationToken.None) : new AppJourney(news).Run(CancellationToken.None));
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
