using SkiaSharp;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>A button that lets the user choose a photo from the files of this machine, or take one if there is a camera.</summary>
public sealed class PickImageControl(Button button) : Component
{
    /// <summary>The two answers to the question where the photo comes from.</summary>
    private const DialogResult FromCamera = DialogResult.Yes, FromFile = DialogResult.Continue;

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
        var source = GameLoop.Current.Machine.HasCamera ? await AskForSource() : FromFile;
        string? problem = null;
        if (source == FromCamera)
            problem = await TakePhoto();
        else if (source == FromFile)
            await this.DoAndTell(async () => problem = await ChooseFile());
        if (problem is not null && IsAlive)
            await Dialog.Tell(problem, Lifetime);
    }

    private Task<DialogResult> AskForSource() => Dialog.Show(
        DialogData.Create()
            .WithTitle("picture.source.title".Localise())
            .AndOptionButtons(new("picture.source.file".Localise(), FromFile), new("picture.source.camera".Localise(), FromCamera))
            .AndCloseButton(DialogResult.Cancel)
            .AndBackgroundInteraction(DialogResult.Cancel),
        Lifetime);

    /// <summary>Lets the user take a photo. If that fails, it answers with the key of a message.</summary>
    private async Task<string?> TakePhoto()
    {
        Logger.Info("Getting image from camera");
        ICamera? opened = null;
        await this.DoAndTell(async () => opened = await GameLoop.Current.Machine.OpenCamera());
        using var camera = opened;
        if (camera is null)
            return "picture.no_camera";
        await using var window = await ViewController.Instance!.Open(() => new TakePhotoView(camera, ProfilePhoto.ShorterSide), Lifetime);
        if (await window.Photo.Select(Lifetime) is { } photo)
            ImagePicked?.Invoke(photo);
        else if (camera.IsGone)
            return "picture.no_camera";
        return null;
    }

    /// <summary>Lets the user choose a file, and reads it. If that fails, it answers with the key of a message.</summary>
    private async Task<string?> ChooseFile()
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
            // Twice the size that is sent keeps it sharp.
            return Picture.Decode(File.ReadAllBytes(path), shorterSide: 2 * ProfilePhoto.ShorterSide) is { } photo ? Shrink(photo) : null;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Logger.Exception(error);
            return null;
        }
    }

    /// <summary>Makes the photo ready to be sent: small, and on white, because a drawing's transparent ground would be black in a JPEG.</summary>
    private static Picture Shrink(Picture photo)
    {
        using (photo)
        {
            var (shorter, longer) = (MathF.Min(photo.Width, photo.Height), MathF.Max(photo.Width, photo.Height));
            var scale = MathF.Min(1, MathF.Min(ProfilePhoto.ShorterSide / shorter, ProfilePhoto.LongerSide / longer));
            var small = SKRect.Create(MathF.Max(1, MathF.Round(photo.Width * scale)), MathF.Max(1, MathF.Round(photo.Height * scale)));
            var smooth = new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear);
            return Picture.Draw((int)small.Width, (int)small.Height, canvas =>
            {
                canvas.Clear(SKColors.White);
                canvas.DrawImage(photo.Image, small, smooth);
            });
        }
    }
}
