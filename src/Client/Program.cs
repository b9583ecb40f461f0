using Tavorin.Nimbrel.Engine.Desktop;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Client;
using Tavorin.Zorvik.Client.Development;

if (LaunchOptions.Read(args) is not { } options)
{
    Console.WriteLine(LaunchOptions.Help);
    return 2;
}

var data = AppData.Of("Zorvik");
Log.WriteTo(Path.Combine(data.Folder, "log.txt"));
using var loop = new GameLoop();
try
{
    using var window = OpenWindow();
    var content = new OnlineContent(data.Folder, options);
    var player = new GuestAccount(data.Folder, options.Server, content.Web).SignIn();
    player.Forget();
    Services.Register(data.Preferences, player, content.Media);
    content.Load(CancellationToken.None).Forget();
    (options.Develop ? BootstrapGameServerTestController.Execute(CancellationToken.None) : AppJourney.Run(CancellationToken.None)).Forget();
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

void EndWhenAsked()
{
    if (Clock.Frame != options.Frames)
        return;
    if (options.Picture is { } file)
        SceneDrawing.WritePicture(loop.Scene, file);
    loop.Quit();
}
