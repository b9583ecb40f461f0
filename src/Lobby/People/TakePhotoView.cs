using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views.Dialogs;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>
/// A window that shows what the camera sees, as a mirror would, until the user takes a photo. Then it shows the photo as others will see it.
/// </summary>
/// <param name="camera">The open camera.</param>
/// <param name="photoSize">The width and the height of the photo.</param>
public sealed class TakePhotoView(ICamera camera, int photoSize) : ModalScreen
{
    private const float ShownSize = 320;

    private readonly Button close = Button(Icons.Close);
    private readonly Image picture = Image(null, ImageFit.Cover, ShownSize / 2).Size(ShownSize, ShownSize);
    private readonly Button take = Button("picture.take", ButtonStyle.Primary);
    private readonly Button again = Button("picture.again");
    private readonly Button keep = Button("picture.keep", ButtonStyle.Primary);
    private OwnThread<Film>? film;
    private bool isTaken;

    /// <summary>
    /// Chosen with the photo that the user keeps;
    /// null if the user has closed the window or minimised the app, or the camera is gone.
    /// </summary>
    public Choice<Picture?> Photo { get; } = new();

    protected override Button? WayOut => close;

    protected override SceneObject BuildPanel()
    {
        close.Clicked += () => Photo.Choose(null);
        take.Clicked += () => SetTaken(true);
        again.Clicked += () => SetTaken(false);
        keep.Clicked += () =>
        {
            var photo = picture.Picture;
            picture.Picture = null;
            Photo.Choose(photo);
        };
        take.Interactable = false;
        SetTaken(false);
        var frame = new SceneObject("frame") { Size = new(ShownSize) };
        frame.Add(new Box { Fill = Theme.Panel, Radius = ShownSize / 2 });
        return Window(ShownSize + 120).With(
            Row().GrowWidth().With(Label(TextStyle.Title, "picture.take.title").GrowWidth(), close),
            Row(align: Align.Centre).GrowWidth().With(frame.With(picture.Centred())),
            Row(align: Align.Centre, padding: new Insets(0, 12, 0, 0)).GrowWidth().With(take, again, keep));
    }

    protected override void Created()
    {
        base.Created();
        film = new OwnThread<Film>("photo", tell => new Film(camera, photoSize, frame => tell(() => Show(frame))));
        Every(1, () =>
        {
            if (camera.IsGone && !isTaken)
                Photo.Choose(null);
        });
    }

    /// <summary>No camera is open while the app can't be seen.</summary>
    protected override void AppPaused(bool paused)
    {
        if (paused)
            Photo.Choose(null);
    }

    protected override void Destroyed()
    {
        film?.Dispose();
        picture.Picture?.Dispose();
    }

    private void Show(Picture frame)
    {
        if (isTaken)
        {
            frame.Dispose();
            return;
        }
        var old = picture.Picture;
        picture.Picture = frame;
        old?.Dispose();
        take.Interactable = true;
    }

    private void SetTaken(bool taken)
    {
        isTaken = taken;
        picture.Object.Scale = new(taken ? 1 : -1, 1);
        take.ShownIf(!taken);
        again.ShownIf(taken);
        keep.ShownIf(taken);
    }

    /// <summary>Reads the camera on a thread of its own.</summary>
    private sealed class Film(ICamera camera, int size, Action<Picture> show) : Component, IUpdated
    {
        public void Update()
        {
            if (camera.Read(size, size) is { } frame)
                show(frame);
        }
    }
}
