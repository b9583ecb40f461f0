using SkiaSharp;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>A picture that was found for somebody, who has to dispose of it if it is theirs.</summary>
/// <param name="Artwork">What is shown.</param>
/// <param name="Owned">Null if it is shared with others.</param>
public sealed record FoundPicture(Artwork Artwork, IDisposable? Owned = null) : IDisposable
{
    /// <summary>As much of the middle of a photo as fits, in a circle or with round corners.</summary>
    /// <param name="photo">Goes with the place that shows it.</param>
    /// <param name="radius">Of the corners; null is a circle.</param>
    /// <param name="still">Whether it stays upright in its place.</param>
    public static FoundPicture Of(Picture photo, float? radius = null, bool still = false) => new(
        new Artwork((canvas, box) =>
        {
            var middle = SKRect.Create(photo.Width, photo.Height).AspectFit(box.Size);
            canvas.DrawImage(photo.Image, middle, box, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Nearest));
        }).Rounded(radius, still),
        photo);

    public void Dispose()
    {
        if (Owned is null)
            return;
        Artwork.Release();
        Owned.Dispose();
    }
}

/// <summary>
/// A place for pictures that take a while to come. Only the newest one asked for is shown, and each goes when another takes its place.
/// </summary>
public sealed class PictureSlot : Component
{
    private readonly Sprite sprite = new();
    private FoundPicture? shown;
    private object? wanted;

    /// <summary>Seen for as long as there is no picture.</summary>
    public SceneObject? StandIn { private get; set; }

    /// <summary>Shows what is found for somebody or something. Asked for the same again, it leaves what stands there or is on its way.</summary>
    public async Task Show(object subject, Func<CancellationToken, Task<FoundPicture?>> find)
    {
        if (subject.Equals(wanted))
            return;
        wanted = subject;
        FoundPicture? found;
        try
        {
            found = await find(Lifetime);
        }
        catch (OperationCanceledException) when (!IsAlive)
        {
            return;
        }
        catch when (ReferenceEquals(wanted, subject))
        {
            // What stands here is of somebody else, and the next time there may be something to find.
            Show(picture: null);
            throw;
        }
        if (IsAlive && ReferenceEquals(wanted, subject))
            Put(found);
        else
            found?.Dispose();
    }

    /// <summary>Shows a picture at once, or none.</summary>
    public void Show(FoundPicture? picture)
    {
        wanted = null;
        Put(picture);
    }

    protected override void Created() => Object.Add(sprite);

    protected override void Destroyed() => shown?.Dispose();

    private void Put(FoundPicture? picture)
    {
        sprite.Artwork = picture?.Artwork;
        shown?.Dispose();
        shown = picture;
        StandIn?.Active = picture is null;
    }
}
