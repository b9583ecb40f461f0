using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>
/// Draws with the processor, and shows the pixels through a texture. A frame is written down first,
/// then several threads draw it, each taking the next strip when it is done with one.
/// </summary>
internal sealed unsafe class ProcessorScreen : Screen
{
    /// <summary>Thin enough that the threads share the work fairly when all cards lie at the lower edge.</summary>
    private const int StripHeight = 24;

    private static readonly ParallelOptions Threads = new() { MaxDegreeOfParallelism = Math.Clamp(Environment.ProcessorCount / 2, 1, 4) };

    private readonly SDL_Renderer* renderer;
    private SDL_Texture* texture;
    private SKBitmap pixels = new();

    public ProcessorScreen(SDL_Window* window)
    {
        // Elsewhere the pixels would take a detour through the OpenGL that this machine can only play.
        if (SDL_GetCurrentVideoDriver() != "wayland")
            SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0"u8);
        renderer = SDL_CreateRenderer(window, "software");
        if (renderer is null)
            throw new DesktopException($"Nothing can be drawn in the window ({SDL_GetError()}).");
    }

    public override void Show(int width, int height, Action<SKCanvas> draw)
    {
        if (pixels.Width != width || pixels.Height != height)
            Resize(width, height);
        using var recorder = new SKPictureRecorder();
        draw(recorder.BeginRecording(SKRect.Create(width, height)));
        using var frame = recorder.EndRecording();
        DrawStrips(frame, (height + StripHeight - 1) / StripHeight);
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
        texture = SDL_CreateTexture(
            renderer, SDL_PixelFormat.SDL_PIXELFORMAT_XRGB8888, SDL_TextureAccess.SDL_TEXTUREACCESS_STREAMING, width, height);
    }

    /// <summary>From the lowest up, since the hand of cards there takes most of the time.</summary>
    private void DrawStrips(SKPicture frame, int left) => Parallel.For(0, Threads.MaxDegreeOfParallelism, Threads, _ =>
    {
        for (int strip; (strip = Interlocked.Decrement(ref left)) >= 0;)
            DrawStrip(frame, strip * StripHeight);
    });

    private void DrawStrip(SKPicture frame, int top)
    {
        var size = pixels.Info.WithSize(pixels.Width, Math.Min(StripHeight, pixels.Height - top));
        using var strip = SKSurface.Create(size, pixels.GetPixels() + (top * pixels.RowBytes), pixels.RowBytes);
        strip.Canvas.Translate(0, -top);
        strip.Canvas.DrawPicture(frame);
    }
}
