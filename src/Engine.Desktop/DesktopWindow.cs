using System.Diagnostics;
using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>
/// The app's window. It gives the loop its frames, the pointer, the keys and the sound, and shows the scene
/// whenever it has changed. The scene's units are as large on a high-density display as on any other.
/// </summary>
public sealed unsafe partial class DesktopWindow : IDisposable
{
    /// <summary>A little less than a sixtieth of a second, so that a display of 60 Hz sets the pace itself.</summary>
    private const double FrameSeconds = 0.0165;

    /// <summary>The smallest size of the window, in the scene's units. Below it, texts can't be read.</summary>
    private static readonly Vector2 SmallestSize = new(960, 540);

    /// <summary>The height of the title bar, for systems that don't tell it.</summary>
    private const int TitleBar = 40;

    private const string X11 = "libX11.so.6";

    /// <summary>Set when an X11 desktop has ended. Nothing can be drawn any more.</summary>
    private static bool isDesktopOver;

    private readonly SDL_Window* window;
    private readonly Screen screen;
    private readonly WindowInput input;
    private readonly int? desktopScale;
    private readonly WaylandSight? sight;
    private readonly Vector2 smallest;
    private GameLoop loop;
    private DesktopMachine machine;
    private float density = 1;

    /// <summary>
    /// The <see cref="Unit"/> for which the window was last fitted to its display, the size that it wanted, in the scene's units, and the size
    /// that it got.
    /// </summary>
    private (float Unit, Vector2 Wanted, SKSizeI Got) fitted;
    private bool hidden;

    /// <summary>Whether the system still holds a camera or a sound device that was closed.</summary>
    private bool isStuck;

    /// <param name="loop">The loop that the window shows first.</param>
    /// <param name="title">The name on the window.</param>
    /// <param name="icon">Draws the window's icon into a square.</param>
    /// <param name="size">The size in the scene's units; 1280 x 720 by default.</param>
    /// <param name="unseen">Opens no real window, and needs neither a display nor a loudspeaker.</param>
    public DesktopWindow(GameLoop loop, string title, Action<SKCanvas, SKRect> icon, Vector2? size = null, bool unseen = false)
    {
        NativeHeap.GiveBack();
        if (unseen)
        {
            // The user's own settings, such as SDL_VIDEO_DRIVER=wayland, would open a real window and a real loudspeaker.
            SDL_SetHintWithPriority(SDL_HINT_VIDEO_DRIVER, "dummy"u8, SDL_HintPriority.SDL_HINT_OVERRIDE);
            SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "dummy"u8, SDL_HintPriority.SDL_HINT_OVERRIDE);
        }
        // The system's mixer shows this name.
        SDL_SetAppMetadata(title, null, null);
        // The click that brings the window to the front presses a button, too.
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"u8);
        // Where OpenGL fails, SDL removes its window class once too often. This keeps it for the next window of this process.
        if (OperatingSystem.IsWindows())
            SDL_RegisterApp((byte*)null, 0, 0);
        StartVideo();
        var wanted = size ?? new(1280, 720);
        window = Open(title, (int)wanted.X, (int)wanted.Y, out screen);
        input = new WindowInput(loop, window);
        desktopScale = DesktopScale.Read(window);
        sight = WaylandSight.Of(window);
        SetIcon(icon);
        if (!unseen)
            FitDisplay(wanted, TitleBar);
        SDL_ShowWindow(window);
        // Some systems tell the width of the window's frame only after the window is shown.
        if (!unseen)
            FitDisplay(wanted);
        SetSmallestSize(smallest = Vector2.Min(SmallestSize, wanted));
        fitted = (Unit, wanted, Place.Size);
        // Some systems turn text input on at the start. Here it begins with the first text field.
        SDL_StopTextInput(window);
        Begin(loop);
        SDL_AddEventWatch(&RunHeldFrame, 0);
        if (IsOnX11)
            XSetIOErrorHandler(&EndWithDesktop);
    }

    /// <summary>Makes a camera that takes the place of the machine's own, for trying pictures without one.</summary>
    public Func<ICamera> MadeUpCamera { set => machine.MadeUpCamera = value; }

    /// <summary>Where the window is on the desktop, in the system's own units.</summary>
    private SKRectI Place
    {
        get
        {
            int left, top, width, height;
            SDL_GetWindowPosition(window, &left, &top);
            SDL_GetWindowSize(window, &width, &height);
            return SKRectI.Create(left, top, width, height);
        }
        set
        {
            SDL_SetWindowSize(window, value.Width, value.Height);
            SDL_SetWindowPosition(window, value.Left, value.Top);
        }
    }

    /// <summary>How many pixels belong to one of the scene's units.</summary>
    private float Scale => MathF.Max(SDL_GetWindowDisplayScale(window), desktopScale ?? 0.5f);

    /// <summary>How long one of the scene's units should be in the system's own units, which are pixels on X11 and Windows.</summary>
    private float Unit => MathF.Max(1, Scale / SDL_GetWindowPixelDensity(window));

    /// <summary>Whether SDL uses Wayland itself. Most Wayland desktops take X11 as well, and then this is false.</summary>
    internal static bool IsOnWayland => SDL_GetCurrentVideoDriver() == "wayland";

    private static bool IsOnX11 => SDL_GetCurrentVideoDriver() == "x11" && NativeLibrary.TryLoad(X11, out _);

    /// <summary>Reads a size such as "1280x720". Null if the text isn't one.</summary>
    public static Vector2? ReadSize(string text) =>
        text.Split('x') is [var width, var height] && ushort.TryParse(width, out var across) && ushort.TryParse(height, out var down)
            ? new Vector2(across, down)
            : null;

    /// <summary>
    /// Passes on the right to come to the front, which Windows gives to a program that the user has just started, to an app that runs already.
    /// On other systems it does nothing.
    /// </summary>
    public static void LetOthersRaise()
    {
        const int AnyProcess = -1;
        if (OperatingSystem.IsWindows())
            AllowSetForegroundWindow(AnyProcess);
    }

    /// <summary>Brings the window to the front, such as when the app is started a second time.</summary>
    public void Raise()
    {
        if (IsOnWayland)
        {
            // No program may raise its window there, but one that is shown anew comes to the front.
            SDL_HideWindow(window);
            SDL_SyncWindow(window);
            // On GNOME 43, a window that comes back before it has faded away stays empty.
            SDL_Delay(250);
            SDL_ShowWindow(window);
        }
        else if (hidden)
        {
            var place = Place;
            if (!(SDL_RestoreWindow(window) && SDL_SyncWindow(window)))
            {
                // GNOME doesn't let a program restore its window either.
                SDL_HideWindow(window);
                SDL_RestoreWindow(window);
                SDL_ShowWindow(window);
            }
            // Many desktops show it lower by its title bar. A maximised window would take its present size for the one to go back to.
            if (!SDL_GetWindowFlags(window).HasFlag(SDL_WindowFlags.SDL_WINDOW_MAXIMIZED))
                Place = place;
        }
        // On X11, GNOME raises a window only if it is to stay above all others.
        SDL_SetWindowAlwaysOnTop(window, true);
        SDL_SetWindowAlwaysOnTop(window, false);
        SDL_RaiseWindow(window);
    }

    /// <summary>
    /// Shows another loop in place of the one before, which has ended. The window stays as the user has placed it. A new one would move by its
    /// title bar on many X11 desktops, and Wayland doesn't even tell where the last one was.
    /// </summary>
    public void Show(GameLoop next)
    {
        End();
        screen.Uncovered();
        // The mouse may rest on a button of the next loop, and SDL only tells when it moves.
        next.Pointer.Move(loop.Pointer.Position);
        Begin(next);
        // The collector doesn't know how large the pictures of the loop before are, and would leave them for hours.
        DrawnArtworks.Shared.Release();
        GC.Collect();
    }

    /// <summary>Runs frames until the window is closed or the app quits. Then the app can tell its servers that it leaves.</summary>
    /// <param name="staysOpen">Whether the window stays open at the end, because the app starts anew in it.</param>
    public void Run(Func<bool>? staysOpen = null)
    {
        var pace = new Pace(FrameSeconds);
        // The user may have minimised the window before the app started anew in it.
        if (hidden)
            loop.TellPaused(true);
        while (!loop.Quitting)
        {
            loop.RunFrame();
            Rest();
        }
        if (staysOpen?.Invoke() != true)
        {
            hidden = true;
            SDL_HideWindow(window);
        }
        loop.RunGoodbyes(Rest);

        // Events are fetched between the frames, since that can take as long as the user holds the window.
        void Rest()
        {
            pace.Wait();
            machine.Sound.PumpEvents();
            FollowScale();
        }
    }

    public void Dispose()
    {
        SDL_RemoveEventWatch(&RunHeldFrame, 0);
        if (IsOnX11)
            XSetIOErrorHandler(null);
        End();
        sight?.Dispose();
        screen.Dispose();
        SDL_DestroyWindow(window);
        // SDL would wait for ever until an unplugged camera is closed, or a sound server answers. It ends with the process as well.
        if (!isStuck)
            SDL_Quit();
    }

    /// <summary>
    /// Runs a frame while the user moves or resizes the window. On Windows, <see cref="SDL_PumpEvents"/> only returns when the user lets go,
    /// and tells this watcher again and again that the window is to be drawn.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static SDLBool RunHeldFrame(nint data, SDL_Event* happened)
    {
        if (happened->Type == SDL_EventType.SDL_EVENT_WINDOW_EXPOSED && happened->window.data1 == 1)
            GameLoop.Current.RunFrame();
        return true;
    }

    /// <summary>
    /// Lets the app tell its servers that it leaves, when an X11 desktop has ended. X11's library calls this in the middle of a frame or between
    /// two, and ends the process afterwards.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int EndWithDesktop(nint display)
    {
        var loop = GameLoop.Current;
        if (!isDesktopOver)
        {
            isDesktopOver = true;
            loop.Quit();
            loop.RunGoodbyes(() => SDL_Delay(16));
        }
        return 0;
    }

    private static void StartVideo()
    {
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO))
            throw new DesktopException($"There is no display to open a window on ({SDL_GetError()}).");
    }

    private static SDL_Window* Open(string title, int width, int height, out Screen screen)
    {
        const SDL_WindowFlags Flags =
            SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY | SDL_WindowFlags.SDL_WINDOW_HIDDEN;

        var window = GraphicsScreen.Prepare() ? SDL_CreateWindow(title, width, height, Flags | SDL_WindowFlags.SDL_WINDOW_OPENGL) : null;
        if (window is not null)
        {
            if (GraphicsScreen.TryMake(window) is { } graphics)
            {
                screen = graphics;
                return window;
            }
            SDL_DestroyWindow(window);
        }
        if (IsOnWayland)
        {
            // Without a graphics card, SDL shows pixels there through an OpenGL driver that takes far longer than X11.
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
            SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "x11,wayland"u8);
            StartVideo();
        }
        window = SDL_CreateWindow(title, width, height, Flags);
        if (window is null)
            throw new DesktopException($"The window cannot be opened ({SDL_GetError()}).");
        screen = new ProcessorScreen(window);
        return window;
    }

    [MemberNotNull(nameof(loop), nameof(machine))]
    private void Begin(GameLoop next)
    {
        input.Loop = loop = next;
        loop.Machine = machine = new DesktopMachine(window, loop.Sound);
        loop.ReadingInput += ReadInput;
        loop.Drawing += Draw;
    }

    private void End()
    {
        loop.ReadingInput -= ReadInput;
        loop.Drawing -= Draw;
        machine.Dispose();
        isStuck |= machine.Cameras.AreStuck || machine.Sound.AreStuck;
    }

    private void SetIcon(Action<SKCanvas, SKRect> icon)
    {
        using var bitmap = new SKBitmap(new SKImageInfo(128, 128, SKColorType.Bgra8888, SKAlphaType.Unpremul));
        using (var canvas = new SKCanvas(bitmap))
            icon(canvas, bitmap.Info.Rect);
        var surface = SDL_CreateSurfaceFrom(
            bitmap.Width, bitmap.Height, SDL_PixelFormat.SDL_PIXELFORMAT_ARGB8888, bitmap.GetPixels(), bitmap.RowBytes);
        SDL_SetWindowIcon(window, surface);
        SDL_DestroySurface(surface);
    }

    /// <summary>The place of a window: with its frame, it never reaches beyond the display's free area.</summary>
    /// <param name="room">The display's free area.</param>
    /// <param name="frame">How far the frame reaches beyond the window on each side.</param>
    /// <param name="width">The window's width, if there is room.</param>
    /// <param name="height">The window's height, if there is room.</param>
    /// <param name="middle">The window's middle, if there is room; by default that of the free area.</param>
    internal static SKRectI Fit(SKRectI room, SKRectI frame, float width, float height, SKPointI? middle = null)
    {
        room = new(room.Left + frame.Left, room.Top + frame.Top, room.Right - frame.Right, room.Bottom - frame.Bottom);
        var size = new SKSizeI(Math.Min((int)width, room.Width), Math.Min((int)height, room.Height));
        var (x, y) = middle is { } wanted ? (wanted.X, wanted.Y) : (room.MidX, room.MidY);
        return SKRectI.Create(
            new(Math.Clamp(x - (size.Width / 2), room.Left, room.Right - size.Width),
                Math.Clamp(y - (size.Height / 2), room.Top, room.Bottom - size.Height)),
            size);
    }

    private void FitDisplay(Vector2 size, int titleBar = 0)
    {
        if (Fit(size, titleBar) is { } place)
            Place = place;
    }

    private void SetSmallestSize(Vector2 size)
    {
        if (Fit(size) is { } place)
            SDL_SetWindowMinimumSize(window, place.Width, place.Height);
    }

    /// <summary>
    /// The place on this window's display. Where the system measures windows in pixels, a dense display needs a larger one. Null if the system
    /// doesn't tell how large the display is.
    /// </summary>
    private SKRectI? Fit(Vector2 size, int titleBar = 0, SKPointI? middle = null)
    {
        int top, left, bottom, right;
        if (!SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right))
            top = TitleBar;
        SDL_Rect room;
        if (!SDL_GetDisplayUsableBounds(SDL_GetDisplayForWindow(window), &room))
            return null;
        size *= Unit;
        return Fit(SKRectI.Create(room.x, room.y, room.w, room.h), new(left, Math.Max(top, titleBar), right, bottom), size.X, size.Y, middle);
    }

    /// <summary>
    /// Keeps the window as large to the eye when it comes to a display of another scale, or when the user changes the scale. Where the system
    /// measures windows in pixels, it would keep their number: texts would shrink, or the window could be larger than the display.
    /// This waits until the user lets go of the window.
    /// </summary>
    private void FollowScale()
    {
        const SDL_WindowFlags Filling = SDL_WindowFlags.SDL_WINDOW_MAXIMIZED | SDL_WindowFlags.SDL_WINDOW_FULLSCREEN;
        var unit = Unit;
        // Wayland's own scale isn't quite the same at each size of the window.
        if (MathF.Abs(unit - fitted.Unit) < 0.01f || hidden || (SDL_GetWindowFlags(window) & Filling) != 0)
            return;
        var now = Place;
        // A window that there was no room for gets its size back, unless the user has chosen another one since.
        var wanted = now.Size == fitted.Got ? fitted.Wanted : Vector2.Max(smallest, new Vector2(now.Width, now.Height) / fitted.Unit);
        if (Fit(wanted, middle: new(now.MidX, now.MidY)) is not { } place)
            return;
        fitted = (unit, wanted, place.Size);
        SetSmallestSize(smallest);
        Place = place;
    }

    private void ReadInput()
    {
        Measure();
        // SDL only tells once that the window is to be closed, and nobody could answer the app's question whether to quit.
        if (sight?.IsOver == true)
            loop.Quit();
        // What the user does during the goodbyes is for an app that starts anew in this window.
        if (loop.Quitting)
            return;
        var unseen = sight?.Look() is { } seen ? !seen : hidden;
        SDL_Event happened;
        while (SDL_PeepEvents(
            &happened, 1, SDL_EventAction.SDL_GETEVENT, (uint)SDL_EventType.SDL_EVENT_FIRST, (uint)SDL_EventType.SDL_EVENT_LAST) > 0)
        {
            switch (happened.Type)
            {
                case SDL_EventType.SDL_EVENT_QUIT:
                    loop.Close();
                    // The app may ask whether to quit, so the user has to see the window.
                    if (hidden && !loop.Quitting)
                        Raise();
                    break;
                // Wayland doesn't tell that a window is minimised, only that it can't be seen.
                case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED or SDL_EventType.SDL_EVENT_WINDOW_OCCLUDED:
                    unseen = true;
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_RESTORED or SDL_EventType.SDL_EVENT_WINDOW_MAXIMIZED:
                    unseen = false;
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_EXPOSED:
                    unseen = false;
                    sight?.Forget();
                    goto case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED;
                case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED:
                    screen.Uncovered();
                    loop.NeedsDrawing = true;
                    break;
                case SDL_EventType.SDL_EVENT_CAMERA_DEVICE_REMOVED:
                    machine.Cameras.Unplug(happened.cdevice.which);
                    break;
                default:
                    input.Take(happened);
                    break;
            }
        }
        input.Follow();
        machine.Sound.Follow();
        if (unseen != hidden && !loop.Quitting)
            Pause(unseen);
    }

    private void Pause(bool paused)
    {
        hidden = paused;
        // The screen stays on while the user looks at the app.
        _ = paused ? SDL_EnableScreenSaver() : SDL_DisableScreenSaver();
        loop.TellPaused(paused);
    }

    private (int Width, int Height) Pixels()
    {
        int width, height;
        SDL_GetWindowSizeInPixels(window, &width, &height);
        return (Math.Max(1, width), Math.Max(1, height));
    }

    private void Measure()
    {
        var (width, height) = Pixels();
        density = Scale;
        input.Scale = SDL_GetWindowPixelDensity(window) / density;
        loop.Scene.Root.Size = new(width / density, height / density);
    }

    private void Draw()
    {
        if (hidden || isDesktopOver)
            return;
        if (loop.NeedsDrawing)
            DrawScene();
        sight?.Ask();
    }

    private void DrawScene()
    {
        loop.NeedsDrawing = false;
        var (width, height) = Pixels();
        screen.Show(width, height, (canvas, changes) =>
        {
            canvas.Clear(SKColors.Black);
            canvas.Save();
            canvas.Scale(density);
            SceneDrawing.Draw(loop.Scene, canvas, changes);
            canvas.Restore();
        });
    }

    [LibraryImport(X11)]
    private static partial nint XSetIOErrorHandler(delegate* unmanaged[Cdecl]<nint, int> handler);

    [LibraryImport("user32")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool AllowSetForegroundWindow(int process);

    /// <summary>Sleeps for the rest of each frame's time.</summary>
    private sealed class Pace(double seconds)
    {
        private long due = Stopwatch.GetTimestamp();

        public void Wait()
        {
            var now = Stopwatch.GetTimestamp();
            due += (long)(seconds * Stopwatch.Frequency);
            if (due > now)
                SDL_DelayNS((ulong)((due - now) * 1e9 / Stopwatch.Frequency));
            else
                due = now;
        }
    }
}
