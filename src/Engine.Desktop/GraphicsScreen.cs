using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>Draws with the graphics card, through OpenGL.</summary>
internal sealed unsafe class GraphicsScreen : Screen
{
    private const int RendererName = 0x1F01;
    private const uint Rgba8 = 0x8058;

    /// <summary>The files that show that Linux has a graphics card, also when Linux runs within Windows.</summary>
    private static readonly string[] Cards = ["/dev/dri", "/dev/nvidia0", "/dev/dxg"];

    private readonly SDL_Window* window;
    private readonly SDL_GLContextState* state;
    private readonly GRContext context;
    private GRBackendRenderTarget? target;
    private SKSurface? surface;

    private GraphicsScreen(SDL_Window* window, SDL_GLContextState* state, GRContext context)
    {
        this.window = window;
        this.state = state;
        this.context = context;
        // On Wayland, frames of a window that others cover would wait for a display that doesn't show them.
        SDL_GL_SetSwapInterval(DesktopWindow.IsOnWayland ? 0 : 1);
    }

    /// <summary>Has to be called before the window is made. False if there is no graphics card.</summary>
    public static bool Prepare()
    {
        // Without a card, Linux would load a software driver, which takes 55 MB for as long as the app runs.
        if (OperatingSystem.IsLinux() && !Cards.Any(Path.Exists))
            return false;
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 2);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, 8);
        return true;
    }

    /// <summary>Null on a machine without a graphics card: a software driver for OpenGL is ten times slower than drawing directly.</summary>
    public static GraphicsScreen? TryMake(SDL_Window* window)
    {
        var state = SDL_GL_CreateContext(window);
        if (state is null)
            return null;
        if (!IsSoftware())
        {
            using var gl = GRGlInterface.CreateOpenGl(Find);
            if (gl is not null && GRContext.CreateGl(gl) is { } context)
                return new GraphicsScreen(window, state, context);
        }
        SDL_GL_DestroyContext(state);
        return null;
    }

    public override void Show(int width, int height, Action<SKCanvas, FrameChanges?> draw)
    {
        SDL_GL_MakeCurrent(window, state);
        if (surface is null || target!.Width != width || target.Height != height)
        {
            surface?.Dispose();
            target?.Dispose();
            target = new GRBackendRenderTarget(width, height, 0, 8, new GRGlFramebufferInfo(0, Rgba8));
            surface = SKSurface.Create(context, target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888);
        }
        draw(surface.Canvas, null);
        context.Flush();
        SDL_GL_SwapWindow(window);
    }

    public override void Dispose()
    {
        surface?.Dispose();
        target?.Dispose();
        context.Dispose();
        SDL_GL_DestroyContext(state);
    }

    private static bool IsSoftware()
    {
        var getString = (delegate* unmanaged<int, byte*>)SDL_GL_GetProcAddress("glGetString");
        var name = getString is null ? null : Marshal.PtrToStringUTF8((IntPtr)getString(RendererName));
        return name is null || new[] { "llvmpipe", "softpipe", "swrast", "GDI Generic", "SwiftShader" }
            .Any(software => name.Contains(software, StringComparison.OrdinalIgnoreCase));
    }

    // Looking for EGL's own functions crashes under X11, and nothing here needs them.
    private static IntPtr Find(string name) =>
        name.StartsWith("egl", StringComparison.Ordinal) ? IntPtr.Zero : SDL_GL_GetProcAddress(name);
}
