using SDL;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>
/// Draws with the processor into the window's own pixels. A frame is recorded first, then several threads draw it, tile by tile.
/// A tile in which nothing has changed keeps its pixels, and is not shown again.
/// </summary>
internal sealed unsafe class ProcessorScreen : Screen
{
    /// <summary>
    /// Tiles are so small that a moving card costs little more than itself. Each is always drawn whole: cutting a
    /// shape off within a tile would change its edges a little, and they would flicker.
    /// </summary>
    private static readonly SKSizeI Tile = new(128, 96);

    private readonly SDL_Window* window;

    /// <summary>The pixels to draw on: the window's own, or those of the detour. They are replaced when the window's size changes.</summary>
    private SKBitmap pixels = new();

    /// <summary>A copy of the window's pixels; null if Skia can draw on the window's own.</summary>
    private SDL_Surface* detour;
    private FrameChanges changes = new();

    public ProcessorScreen(SDL_Window* window)
    {
        this.window = window;
        // This machine has no graphics card. Without this setting, the pixels would go through a slow OpenGL driver.
        if (!DesktopWindow.IsOnWayland)
            SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0"u8);
        if (SDL_GetWindowSurface(window) is null)
            throw new DesktopException($"Nothing can be drawn in the window ({SDL_GetError()}).");
    }

    public override void Show(int width, int height, Action<SKCanvas, FrameChanges?> draw)
    {
        var shown = SDL_GetWindowSurface(window);
        if (shown is null)
            return;
        if (pixels.Width != shown->w || pixels.Height != shown->h || (detour is null && pixels.GetPixels() != shown->pixels))
            Take(shown);
        using var recorder = new SKPictureRecorder();
        draw(recorder.BeginRecording(SKRect.Create(width, height), useRTree: true), changes);
        using var frame = recorder.EndRecording();
        var tiles = ChangedTiles();
        Tiles.Draw(frame, pixels, tiles);

        var areas = tiles.ConvertAll(tile => new SDL_Rect { x = tile.Left, y = tile.Top, w = tile.Width, h = tile.Height }).ToArray();
        fixed (SDL_Rect* first = areas)
        {
            for (var i = 0; i < areas.Length && detour is not null; i++)
                SDL_BlitSurface(detour, first + i, shown, first + i);
            SDL_UpdateWindowSurfaceRects(window, first, areas.Length);
        }
    }

    public override void Uncovered() => changes = new FrameChanges();

    public override void Dispose()
    {
        SDL_DestroySurface(detour);
        detour = null;
        pixels.Dispose();
    }

    private void Take(SDL_Surface* shown)
    {
        Dispose();
        var on = shown;
        if (shown->format is not (SDL_PixelFormat.SDL_PIXELFORMAT_XRGB8888 or SDL_PixelFormat.SDL_PIXELFORMAT_ARGB8888))
        {
            on = detour = SDL_CreateSurface(shown->w, shown->h, SDL_PixelFormat.SDL_PIXELFORMAT_XRGB8888);
            // SDL takes a window with 30 bits a pixel for one with a wider range of colours, and would make them pale.
            SDL_SetSurfaceColorspace(detour, SDL_GetSurfaceColorspace(shown));
        }
        pixels = new SKBitmap();
        pixels.InstallPixels(new SKImageInfo(on->w, on->h, SKColorType.Bgra8888, SKAlphaType.Premul), on->pixels, on->pitch);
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
