using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>A button that lets the user choose a photo from the files of this machine.</summary>
public sealed class PickImageControl(Button button) : Component
{
    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<PickImageControl>();

    /// <summary>Raised with the photo, which belongs to whoever hears it.</summary>
    public event Action<Picture>? ImagePicked;

    public static PickImageControl Make(string key, ButtonStyle style)
    {
        var button = Button(key, style);
        return button.Object.Add(new PickImageControl(button));
    }

    protected override void Created() => button.Clicked += () => this.DoAndTell(Pick).Forget();

    private async Task Pick()
    {
        Logger.Info("Getting image from gallery");
        if (await GameLoop.Current.Machine.ChooseFile("picture.kind".Localise(), "png", "jpg", "jpeg") is not { } path || !IsAlive)
            return;
        if (await Task.Run(() => Read(path)) is { } picture)
            ImagePicked?.Invoke(picture);
        else if (IsAlive)
            await Dialog.ShowMessage("picture.unreadable.title".Localise(), "picture.unreadable.message".Localise(), Lifetime);
    }

    private static Picture? Read(string path)
    {
        try
        {
            return Picture.Decode(File.ReadAllBytes(path));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Logger.Exception(error);
            return null;
        }
    }
}
