using SkiaSharp;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>A button that lets the user choose a photo from the files of this machine.</summary>
public sealed class PickImageControl(Button button) : Component
{
    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<PickImageControl>();

    /// <summary>Raised with the photo, which belongs to the handler from then on.</summary>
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

    /// <summary>Lets the user choose a file, and reads it. If that fails, it answers with the key of a message.</summary>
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
            return Picture.Decode(File.ReadAllBytes(path)) is { } photo ? Shrink(photo) : null;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Logger.Exception(error);
            return null;
        }
    }

    /// <summary>Makes the photo as small as apps send it. In a camera's full size, it would take 50 MB of memory.</summary>
    private static Picture Shrink(Picture photo)
    {
        var (shorter, longer) = (MathF.Min(photo.Width, photo.Height), MathF.Max(photo.Width, photo.Height));
        var scale = MathF.Min(ProfilePhoto.ShorterSide / shorter, ProfilePhoto.LongerSide / longer);
        if (scale >= 1)
            return photo;
        using (photo)
        {
            var small = SKRect.Create(MathF.Max(1, MathF.Round(photo.Width * scale)), MathF.Max(1, MathF.Round(photo.Height * scale)));
            var smooth = new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear);
            return Picture.Draw((int)small.Width, (int)small.Height, canvas => canvas.DrawImage(photo.Image, small, smooth));
        }
    }
}
