using SDL;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>
/// Draws with the processor, and shows the pixels through a texture. A frame is written down first,
/// then several threads draw it, tile by tile. A tile in which nothing has changed keeps its pixels.
/// </summary>
internal sealed unsafe class ProcessorScreen : Screen
{
    /// <summary>
    /// Small enough that a moving card costs little more than itself. A tile is always drawn whole:
    /// where a shape is cut off has a hair's influence on its edges, and they would flicker.
    /// </summary>
    private static readonly SKSizeI Tile = new(128, 96);

    private static readonly ParallelOptions Threads = new() { MaxDegreeOfParallelism = Math.Clamp(Environment.ProcessorCount / 2, 1, 4) };

    private readonly SDL_Renderer* renderer;
    private SDL_Texture* texture;
    private SKBitmap pixels = new();
    private FrameChanges changes = new();

    public ProcessorScreen(SDL_Window* window)
    {
        // Elsewhere the pixels would take a detour through the OpenGL that this machine can only play.
        if (SDL_GetCurrentVideoDriver() != "wayland")
            SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0"u8);
        renderer = SDL_CreateRenderer(window, "software");
        if (renderer is null)
            throw new DesktopException($"Nothing can be drawn in the window ({SDL_GetError()}).");
    }

    public override void Show(int width, int height, Action<SKCanvas, FrameChanges?> draw)
    {
        if (pixels.Width != width || pixels.Height != height)
            Resize(width, height);
        using var recorder = new SKPictureRecorder();
        draw(recorder.BeginRecording(SKRect.Create(width, height), useRTree: true), changes);
        using var frame = recorder.EndRecording();
        Parallel.ForEach(ChangedTiles(), Threads, tile => DrawTile(frame, tile));
        SDL_UpdateTexture(texture, null, pixels.GetPixels(), pixels.RowBytes);
        SDL_RenderTexture(renderer, texture, null, null);
        SDL_RenderPresent(renderer);
    }

    public override void Dispose()
    {
        pixels.Dispose();
        SDL_DestroyTexture(texture);
        SDL_DestroyRenderer(renderer);
    }

    private void Resize(int width, int height)
    {
        pixels.Dispose();
        SDL_DestroyTexture(texture);
        pixels = new SKBitmap(width, height, SKColorType.Bgra8888, SKAlphaType.Premul);
        changes = new FrameChanges();
        texture = SDL_CreateTexture(
            renderer, SDL_PixelFormat.SDL_PIXELFORMAT_XRGB8888, SDL_TextureAccess.SDL_TEXTUREACCESS_STREAMING, width, height);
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

    private void DrawTile(SKPicture frame, SKRectI tile)
    {
        using var surface = SKSurface.Create(
            pixels.Info.WithSize(tile.Size), pixels.GetAddress(tile.Left, tile.Top), pixels.RowBytes);
        surface.Canvas.Translate(-tile.Left, -tile.Top);
        surface.Canvas.DrawPicture(frame);
    }
}
