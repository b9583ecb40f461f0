using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>
/// The pictures that artworks were drawn into. The garbage collector doesn't count their memory, so this class
/// releases pictures that have been out of sight for a while as soon as all of them take too much.
/// </summary>
public sealed class DrawnArtworks
{
    /// <summary>
    /// The bytes of pictures kept in a small window. A large one keeps as much as <see cref="WindowsKept"/> pictures of its own size.
    /// </summary>
    private const long Enough = 48 << 20;
    private const int WindowsKept = 9;

    /// <summary>An unseen picture is kept for at least so many drawn frames: a card that was turned over may be turned back.</summary>
    private const int FramesToStay = 120;

    /// <summary>
    /// The pictures kept of one artwork: cards have other sizes on each page. While a window is resized, a backdrop has a new size in each frame.
    /// </summary>
    private const int SizesKept = 12, BackdropSizesKept = 4;

    /// <summary>The pictures kept that fill the window, since drawing one takes several frames: the lobby's, and that of the user's table.</summary>
    private const int BackdropsKept = 2;

    private static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear);

    private readonly Lock gate = new();
    private readonly Dictionary<(Artwork Artwork, SKSize Size, float Density), Drawn> all = [];
    private long frame;
    private long bytes;

    /// <summary>The one set of pictures for all game loops of the process.</summary>
    public static DrawnArtworks Shared { get; } = new();

    public void BeginFrame(SKSizeI window)
    {
        lock (gate)
        {
            frame++;
            var enough = Math.Max(Enough, 4L * window.Width * window.Height * WindowsKept);
            if (bytes <= enough)
                return;
            var backdrops = all.Where(one => one.Value.Fills(window)).OrderByDescending(one => one.Value.LastSeen).Take(BackdropsKept);
            var unseen = all.Where(one => one.Value.LastSeen < frame - FramesToStay).Except(backdrops).OrderBy(one => one.Value.LastSeen);
            foreach (var (old, _) in unseen.ToList())
            {
                Release(old);
                if (bytes <= enough)
                    return;
            }
        }
    }

    /// <summary>Copies an artwork into a box. It is drawn only if there is no picture of it in this size.</summary>
    /// <param name="artwork">The artwork to show.</param>
    /// <param name="density">Pixels of the picture per unit: how many there have to be, and how many there are if it is drawn now.</param>
    /// <param name="canvas">The canvas to draw on.</param>
    /// <param name="box">The area that the artwork fills.</param>
    /// <param name="paint">The paint that tints the artwork.</param>
    public void Show(Artwork artwork, (float Least, float New) density, SKCanvas canvas, SKRect box, SKPaint paint)
    {
        lock (gate)
            canvas.DrawImage(Get(artwork, box, density), artwork.Bounds(box), Smooth, paint);
    }

    /// <summary>Gives back all pictures of an artwork.</summary>
    public void Release(Artwork artwork)
    {
        lock (gate)
            Of(artwork).ForEach(Release);
    }

    /// <summary>Gives back all pictures, and lets go of the artworks.</summary>
    public void Release()
    {
        lock (gate)
            all.Keys.ToList().ForEach(Release);
    }

    private SKImage Get(Artwork artwork, SKRect box, (float Least, float New) density)
    {
        var key = (artwork, box.Size, density.New);
        if (!all.TryGetValue((artwork, box.Size, density.Least), out var drawn) && !all.TryGetValue(key, out drawn))
        {
            if (Of(artwork) is var sizes && sizes.Count >= (artwork.Still ? BackdropSizesKept : SizesKept))
                Release(sizes.MinBy(size => all[size].LastSeen));
            all.Add(key, drawn = new Drawn(artwork.Draw(box, density.New)));
            bytes += drawn.Image.Info.BytesSize64;
        }
        drawn.LastSeen = frame;
        return drawn.Image;
    }

    private List<(Artwork Artwork, SKSize Size, float Density)> Of(Artwork artwork) => [.. all.Keys.Where(key => key.Artwork == artwork)];

    private void Release((Artwork Artwork, SKSize Size, float Density) key)
    {
        all.Remove(key, out var drawn);
        bytes -= drawn!.Image.Info.BytesSize64;
        drawn.Image.Dispose();
    }

    private sealed class Drawn(SKImage image)
    {
        public SKImage Image => image;

        public bool Fills(SKSizeI window) => image.Width >= window.Width && image.Height >= window.Height;

        /// <summary>The last frame in which the picture was shown.</summary>
        public long LastSeen { get; set; }
    }
}
