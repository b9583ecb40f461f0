using SDL;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>
/// Draws with the processor into the window's own pixels. A frame is written down first, then several threads
/// draw it, tile by tile. A tile in which nothing has changed keeps its pixels, and is not shown again.
/// </summary>
internal sealed unsafe class ProcessorScreen : Screen
{
    /// <summary>
    /// Small enough that a moving card costs little more than itself. A tile is always drawn whole:
    /// where a shape is cut off has a hair's influence on its edges, and they would flicker.
    /// </summary>
    private static readonly SKSizeI Tile = new(128, 96);

    private readonly SDL_Window* window;
    private SDL_Surface* surface;
    private SKBitmap pixels = new();
    private FrameChanges changes = new();

    public ProcessorScreen(SDL_Window* window)
    {
        this.window = window;
        // Elsewhere the pixels would take a detour through the OpenGL that this machine can only play.
        if (SDL_GetCurrentVideoDriver() != "wayland")
            SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0"u8);
        if (SDL_GetWindowSurface(window) is null)
            throw new DesktopException($"Nothing can be drawn in the window ({SDL_GetError()}).");
    }

    public override void Show(int width, int height, Action<SKCanvas, FrameChanges?> draw)
    {
        if (pixels.Width != width || pixels.Height != height)
            Resize(width, height);
        using var recorder = new SKPictureRecorder();
        draw(recorder.BeginRecording(SKRect.Create(width, height), useRTree: true), changes);
        using var frame = recorder.EndRecording();
        var tiles = ChangedTiles();
        Tiles.Draw(frame, pixels, tiles);

        var shown = SDL_GetWindowSurface(window);
        var areas = tiles.ConvertAll(tile => new SDL_Rect { x = tile.Left, y = tile.Top, w = tile.Width, h = tile.Height }).ToArray();
        fixed (SDL_Rect* first = areas)
        {
            for (var i = 0; i < areas.Length; i++)
                SDL_BlitSurface(surface, first + i, shown, first + i);
            SDL_UpdateWindowSurfaceRects(window, first, areas.Length);
        }
    }

    public override void Uncovered() => changes = new FrameChanges();

    public override void Dispose()
    {
        SDL_DestroySurface(surface);
        pixels.Dispose();
    }

    private void Resize(int width, int height)
    {
        Dispose();
        pixels = new SKBitmap(width, height, SKColorType.Bgra8888, SKAlphaType.Premul);
        surface = SDL_CreateSurfaceFrom(width, height, SDL_PixelFormat.SDL_PIXELFORMAT_XRGB8888, pixels.GetPixels(), pixels.RowBytes);
        changes = new FrameChanges();
    }

    private List<SKRectI> ChangedTiles()
    {
        var tiles = new List<SKRectI>();
        for (var top = 0; top < pixels.Height; top += Tile.Height)
        {
            for (var left = 0; left < pixels.Width; left += Tile.Width)
            {
                var tile = SKRectI.Intersect(SKRectI.Create(left, top, Tile.Width, Tile.Height), pixels.Info.Rect);
                if (changes.Areas.Any(tile.IntersectsWith))
                    tiles.Add(tile);
            }
        }
        return tiles;
    }
}
