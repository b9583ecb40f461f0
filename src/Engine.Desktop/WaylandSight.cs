using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>
/// Finds out whether the user can see a window on Wayland, since not every desktop tells SDL that the window is minimised. While the window lacks
/// the focus, this asks once a second when the desktop shows its next frame. There is no answer as long as the user sees nothing of the window.
/// </summary>
internal sealed unsafe partial class WaylandSight : IDisposable
{
    private const string Library = "libwayland-client.so.0";

    /// <summary>The numbers of two requests to a wl_surface.</summary>
    private const uint Frame = 3, Commit = 6;

    /// <summary>How many seconds the desktop has for its answer, and how many lie between two questions.</summary>
    private const float Patience = 1;

    private readonly SDL_Window* window;
    private readonly nint display;
    private readonly nint answerType;

    /// <summary>Only the answers are in this queue, so that SDL's own events are left to SDL.</summary>
    private readonly nint answers;

    /// <summary>The question that has no answer yet; 0 if there is none.</summary>
    private nint question;
    private float secondsSince;

    private WaylandSight(SDL_Window* window, nint answerType)
    {
        this.window = window;
        this.answerType = answerType;
        display = SDL_GetPointerProperty(SDL_GetWindowProperties(window), SDL_PROP_WINDOW_WAYLAND_DISPLAY_POINTER, 0);
        answers = wl_display_create_queue(display);
    }

    /// <summary>Whether the desktop has ended. There is no way back to it.</summary>
    public bool IsOver => wl_display_get_error(display) != 0;

    private bool HasFocus => SDL_GetWindowFlags(window).HasFlag(SDL_WindowFlags.SDL_WINDOW_INPUT_FOCUS);

    /// <summary>Null if the window isn't on Wayland.</summary>
    public static WaylandSight? Of(SDL_Window* window) =>
        DesktopWindow.IsOnWayland && NativeLibrary.TryLoad(Library, out var library)
            ? new(window, NativeLibrary.GetExport(library, "wl_callback_interface"))
            : null;

    /// <summary>Whether the user can see the window. Null if there is nothing new. Has to be called in each frame.</summary>
    public bool? Look()
    {
        secondsSince += Clock.DeltaTime;
        if (question == 0)
            return null;
        if (wl_display_dispatch_queue_pending(display, answers) <= 0 && !HasFocus)
            return secondsSince > Patience ? false : null;
        Forget();
        return true;
    }

    /// <summary>
    /// Asks, if it is time. This also sends what SDL has prepared for the next picture, such as its size. So it has to be called after drawing.
    /// </summary>
    public void Ask()
    {
        if (question != 0 || secondsSince < Patience || HasFocus)
            return;
        secondsSince = 0;
        var surface = SDL_GetPointerProperty(SDL_GetWindowProperties(window), SDL_PROP_WINDOW_WAYLAND_SURFACE_POINTER, 0);
        nint nothing = 0;
        question = wl_proxy_marshal_array_constructor(surface, Frame, &nothing, answerType);
        wl_proxy_set_queue(question, answers);
        wl_proxy_marshal_array(surface, Commit, &nothing);
    }

    /// <summary>Drops an open question, so that the next one begins anew.</summary>
    public void Forget()
    {
        if (question != 0)
            wl_proxy_destroy(question);
        question = 0;
    }

    public void Dispose()
    {
        Forget();
        wl_event_queue_destroy(answers);
    }

    [LibraryImport(Library)]
    private static partial int wl_display_get_error(nint display);

    [LibraryImport(Library)]
    private static partial nint wl_display_create_queue(nint display);

    [LibraryImport(Library)]
    private static partial int wl_display_dispatch_queue_pending(nint display, nint queue);

    [LibraryImport(Library)]
    private static partial void wl_event_queue_destroy(nint queue);

    [LibraryImport(Library)]
    private static partial nint wl_proxy_marshal_array_constructor(nint proxy, uint request, nint* arguments, nint type);

    [LibraryImport(Library)]
    private static partial void wl_proxy_marshal_array(nint proxy, uint request, nint* arguments);

    [LibraryImport(Library)]
    private static partial void wl_proxy_set_queue(nint proxy, nint queue);

    [LibraryImport(Library)]
    private static partial void wl_proxy_destroy(nint proxy);
}
