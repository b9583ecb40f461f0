/*
 * Checks which pictures DrawnArtworks keeps and which it releases. An artwork writes its number to
 * the log whenever it is really drawn, so a missing entry means that a kept picture was used. Each
 * call of Show is one frame: BeginFrame first, then the artworks in the given order. Tests let
 * frames pass to age the pictures, clear the log, and see what one more frame has to draw.
 */
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class DrawnArtworksTests : IDisposable
{
    private static readonly SKSizeI Window = new(1280, 720);

    private readonly DrawnArtworks drawn = new();
    private readonly SKPaint paint = new();
    private readonly SKCanvas canvas = new(new SKBitmap(1, 1));
    private readonly List<string> log = [];

    /// <summary>Artworks whose pictures take 4 MB each.</summary>
    private readonly Artwork[] cards;

    public DrawnArtworksTests() => cards = [.. Enumerable.Range(0, 40).Select(i => new Artwork((_, _) => log.Add($"{i}")) { Still = true })];

    [Fact]
    public void Visible_pictures_are_kept_even_if_they_take_too_much_memory()
    {
        for (var frame = 0; frame < 300; frame++)
            Show(cards);
        // All 40 pictures together take 160 MB, yet each is drawn once in 300 frames.
        Assert.Equal(cards.Length, log.Count);
    }

    [Fact]
    public void The_picture_that_was_out_of_sight_for_longest_is_released_first()
    {
        Show(cards[..10]);
        Show(cards[10..20]);
        for (var frame = 0; frame < 200; frame++)
            Show(cards[20]);
        log.Clear();
        Show(cards[..21]);
        // Cards 9 to 20 are still there, which is 48 MB. Cards 0 to 9 were last seen in the same
        // frame, so within a frame the one shown first goes first.
        Assert.Equal(["0", "1", "2", "3", "4", "5", "6", "7", "8"], log);
    }

    [Fact]
    public void The_two_backdrops_that_filled_the_window_last_stay_while_a_page_shows_much_else()
    {
        foreach (var backdrop in cards[..3])
            Show(Window.Width, backdrop);
        // These 20 pictures take 80 MB and are in sight for 200 frames, which would push out
        // ordinary pictures. Only the oldest of the three backdrops may be lost.
        for (var frame = 0; frame < 200; frame++)
            Show(cards[20..]);
        log.Clear();
        Show(Window.Width, cards[..3]);
        Assert.Equal(["0"], log);
    }

    [Fact]
    public void The_picture_of_a_card_that_was_just_turned_over_is_kept()
    {
        Show(cards);
        // 60 frames are one second, too short a time out of sight for a picture to be released,
        // even though all of them together take 160 MB.
        for (var frame = 0; frame < 60; frame++)
            Show(cards[0]);
        Show(cards);
        Assert.Equal(cards.Length, log.Count);
    }

    [Fact]
    public void A_backdrop_keeps_few_sizes_while_a_window_is_resized()
    {
        for (var width = 1000; width < 1020; width++)
            Show(width, cards[0]);
        log.Clear();
        for (var width = 1019; width >= 1010; width--)
            Show(width, cards[0]);
        // Ten widths come back and six are drawn anew, so four of the 20 sizes were kept.
        Assert.Equal(6, log.Count);
    }

    public void Dispose()
    {
        paint.Dispose();
        canvas.Dispose();
    }

    private void Show(params Artwork[] artworks) => Show(1024, artworks);

    private void Show(float width, params Artwork[] artworks)
    {
        drawn.BeginFrame(Window);
        foreach (var artwork in artworks)
            drawn.Show(artwork, (1, 1), canvas, SKRect.Create(width, 1024), paint);
    }
}
