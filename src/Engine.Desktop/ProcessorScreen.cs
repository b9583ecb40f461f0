using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>Draws with the processor, and shows the pixels through a texture.</summary>
internal sealed unsafe class ProcessorScreen : Screen
{
    private readonly SDL_Renderer* renderer;
    private SDL_Texture* texture;
    private SKSurface? surface;
    private SKImageInfo size;

    public ProcessorScreen(SDL_Window* window)
    {
        // Elsewhere the pixels would take a detour through the OpenGL that this machine can only play.
        if (SDL_GetCurrentVideoDriver() != "wayland")
            SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0"u8);
        renderer = SDL_CreateRenderer(window, "software");
        if (renderer is null)
            throw new DesktopException($"Nothing can be drawn in the window: {SDL_GetError()}");
    }

    public override void Show(int width, int height, Action<SKCanvas> draw)
    {
        if (surface is null || size.Width != width || size.Height != height)
        {
            surface?.Dispose();
            SDL_DestroyTexture(texture);
            size = new SKImageInfo(width, height, SKColorType.Bgra8888, SKAlphaType.Premul);
            surface = SKSurface.Create(size);
            texture = SDL_CreateTexture(
                renderer, SDL_PixelFormat.SDL_PIXELFORMAT_XRGB8888, SDL_TextureAccess.SDL_TEXTUREACCESS_STREAMING, width, height);
        }
        draw(surface.Canvas);
        using var pixels = surface.PeekPixels();
        SDL_UpdateTexture(texture, null, pixels.GetPixels(), pixels.RowBytes);
        SDL_RenderTexture(renderer, texture, null, null);
        SDL_RenderPresent(renderer);
    }

    public override void Dispose()
    {
        surface?.Dispose();
        SDL_DestroyTexture(texture);
        SDL_DestroyRenderer(renderer);
    }
}
