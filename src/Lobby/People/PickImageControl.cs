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

    protected override void Created() => button.Clicked += () => Pick().Forget();

    private async Task Pick()
    {
        string? problem = null;
        await this.DoAndTell(async () => problem = await Find());
        if (problem is not null && IsAlive)
            await Dialog.Tell(problem, Lifetime);
    }

    /// <summary>The key of what has to be said if there is no photo to be had.</summary>
    private async Task<string?> Find()
    {
        Logger.Info("Getting image from gallery");
        try
        {
            if (await GameLoop.Current.Machine.ChooseFile("picture.kind".Localise(), "png", "jpg", "jpeg") is not { } path)
                return null;
            if (await Task.Run(() => Read(path)) is not { } picture)
                return "picture.unreadable";
            if (IsAlive)
                ImagePicked?.Invoke(picture);
            return null;
        }
        catch (NotSupportedException error)
        {
            Logger.Exception(error);
            return "picture.no_dialog";
        }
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
