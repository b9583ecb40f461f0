using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Desktop;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Client;
using Tavorin.Zorvik.Client.Development;

if (LaunchOptions.Read(args) is not { } options)
{
    Console.WriteLine(LaunchOptions.Help);
    return 2;
}

using var loop = new GameLoop();
try
{
    using var window = OpenWindow();
    Services.Register(AppData.Of("Zorvik").Preferences);
    if (options.Develop)
        BootstrapGameServerTestController.Execute(CancellationToken.None).Forget();
    else
        ShowFirstScreen();
    loop.FrameEnded += EndWhenAsked;
    window.Run();
    return 0;
}
catch (DesktopException error)
{
    Console.Error.WriteLine($"Zorvik cannot start. {error.Message}");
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

void ShowFirstScreen()
{
    var hand = FirstScreen.Build(loop.Scene.Root);
    loop.Keys.Unused += (key, _) =>
    {
        if (key == Key.Escape)
            loop.Quit();
    };
    if (options.Measure)
        Measurement.Run(hand).Forget();
}

void EndWhenAsked()
{
    if (Clock.Frame != options.Frames)
        return;
    if (options.Picture is { } file)
        SceneDrawing.WritePicture(loop.Scene, file);
    loop.Quit();
}
