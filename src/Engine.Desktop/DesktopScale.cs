using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>
/// The scale that X11 desktops such as Xfce share with their programs. SDL looks for it before it knows the desktop's settings, and so takes 1.
/// </summary>
internal static unsafe partial class DesktopScale
{
    private const string Library = "libX11.so.6";

    /// <summary>How many times larger than usual the desktop draws each window. Null if it doesn't, or doesn't tell.</summary>
    public static int? Read(SDL_Window* window)
    {
        var properties = SDL_GetWindowProperties(window);
        var display = SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_X11_DISPLAY_POINTER, 0);
        if (display == 0)
            return null;
        var screen = SDL_GetNumberProperty(properties, SDL_PROP_WINDOW_X11_SCREEN_NUMBER, 0);
        var settings = XGetSelectionOwner(display, XInternAtom(display, $"_XSETTINGS_S{screen}", onlyIfExists: 0));
        if (settings == 0
            || XGetWindowProperty(
                display, settings, XInternAtom(display, "_XSETTINGS_SETTINGS", onlyIfExists: 0), start: 0, length: ushort.MaxValue, delete: 0,
                type: 0, out _, out _, out var count, out _, out var content) != 0)
            return null;
        var scale = Find(new(content, (int)count));
        XFree(content);
        return scale;
    }

    /// <summary>
    /// Finds the scale among the settings. Each of them is a name, filled up to a multiple of four bytes, then a serial number, then the value.
    /// </summary>
    internal static int? Find(ReadOnlySpan<byte> settings)
    {
        var name = "Gdk/WindowScalingFactor"u8;
        var start = settings.IndexOf(name);
        var value = start + name.Length + 1 + sizeof(int);
        return start >= 0 && settings.Length >= value + sizeof(int) && MemoryMarshal.Read<int>(settings[value..]) is > 1 and < 10 and var scale
            ? scale
            : null;
    }

    [LibraryImport(Library, StringMarshalling = StringMarshalling.Utf8)]
    private static partial nuint XInternAtom(nint display, string name, int onlyIfExists);

    [LibraryImport(Library)]
    private static partial nuint XGetSelectionOwner(nint display, nuint selection);

    [LibraryImport(Library)]
    private static partial int XGetWindowProperty(
        nint display, nuint window, nuint property, nint start, nint length, int delete, nuint type,
        out nuint actualType, out int format, out nuint count, out nuint rest, out byte* content);

    [LibraryImport(Library)]
    private static partial int XFree(byte* content);
}
