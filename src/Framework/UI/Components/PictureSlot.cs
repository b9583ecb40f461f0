using SkiaSharp;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>A picture that was loaded for an element. The element has to dispose of it, unless it is shared.</summary>
/// <param name="Artwork">The picture to draw.</param>
/// <param name="Owned">Disposed of together with the picture; null if other elements share it.</param>
public sealed record FoundPicture(Artwork Artwork, IDisposable? Owned = null) : IDisposable
{
    /// <summary>The middle of a photo, as much of it as fits, in a circle or with round corners.</summary>
    /// <param name="photo">The photo, which is disposed of together with the result.</param>
    /// <param name="radius">The corners' radius; null cuts a circle.</param>
    /// <param name="still">Whether it never moves or turns.</param>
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
/// A place for a picture that takes a while to load. It shows only the one that was asked for last, and disposes of each when another replaces it.
/// </summary>
public sealed class PictureSlot : Component
{
    private readonly Sprite sprite = new();
    private FoundPicture? shown;
    private object? wanted;
    private Func<CancellationToken, Task<FoundPicture?>>? search;

    /// <summary>The element that is visible while there is no picture.</summary>
    public SceneObject? StandIn { private get; set; }

    /// <summary>
    /// Loads and shows the picture of a subject, such as a player. If the same subject is asked for again, it keeps
    /// that picture, or goes on loading it.
    /// </summary>
    public async Task Show(object subject, Func<CancellationToken, Task<FoundPicture?>> find)
    {
        if (subject.Equals(wanted))
            return;
        (wanted, search) = (subject, find);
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
            // The old picture belongs to another subject. Forgetting this one lets the next call try again.
            Show(picture: null);
            throw;
        }
        if (IsAlive && ReferenceEquals(wanted, subject))
            Put(found);
        else
            found?.Dispose();
    }

    /// <summary>Loads the picture of the same subject anew. The old one stays until then.</summary>
    public void Reload()
    {
        if (wanted is not { } subject || search is not { } find)
            return;
        wanted = null;
        Show(subject, find).Forget();
    }

    /// <summary>Shows a picture at once; null shows none.</summary>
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
