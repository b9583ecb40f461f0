using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Desktop;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Client;

if (LaunchOptions.Read(args) is not { } options)
{
    Console.WriteLine(LaunchOptions.Help);
    return 2;
}

Log.WriteTo(Path.Combine(AppData.Of("Zorvik").Folder, "log.txt"));
using var loop = new GameLoop();
try
{
    using var window = OpenWindow();
    var hand = FirstScreen.Build(loop.Scene.Root);
    loop.Keys.Unused += (key, _) =>
    {
        if (key == Key.Escape)
            loop.Quit();
    };
    loop.FrameEnded += EndWhenAsked;
    if (options.Measure)
        Measurement.Run(hand).Forget();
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

void EndWhenAsked()
{
    if (Clock.Frame != options.Frames)
        return;
    if (options.Picture is { } file)
        SceneDrawing.WritePicture(loop.Scene, file);
    loop.Quit();
}
