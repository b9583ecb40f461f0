/*
 * Turns SDL key codes and modifier masks into the engine's own values, without keeping any state:
 * letters, digits and function keys are computed by their offset, other keys are looked up in a
 * table, and modifiers are tested one mask at a time.
 */
using SDL;
using Tavorin.Nimbrel.Engine.Input;
using static SDL.SDL_Keycode;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>Translates the machine's keys to the app's, by what is printed on them.</summary>
internal static class Keys
{
    private static readonly Dictionary<SDL_Keycode, Key> Named = new()
    {
        [SDLK_ESCAPE] = Key.Escape,
        [SDLK_AC_BACK] = Key.Escape,
        [SDLK_RETURN] = Key.Enter,
        [SDLK_KP_ENTER] = Key.Enter,
        [SDLK_TAB] = Key.Tab,
        [SDLK_SPACE] = Key.Space,
        [SDLK_BACKSPACE] = Key.Backspace,
        [SDLK_DELETE] = Key.Delete,
        [SDLK_LEFT] = Key.Left,
        [SDLK_RIGHT] = Key.Right,
        [SDLK_UP] = Key.Up,
        [SDLK_DOWN] = Key.Down,
        [SDLK_HOME] = Key.Home,
        [SDLK_END] = Key.End,
        [SDLK_PAGEUP] = Key.PageUp,
        [SDLK_PAGEDOWN] = Key.PageDown,
    };

    /// <summary>
    /// The offsets need Key to list its letters, digits and function keys in SDL's order without
    /// gaps: SDLK_C lies 2 above SDLK_A, so it becomes Key.A + 2. A code outside the ranges and the
    /// table gives the zero value of Key.
    /// </summary>
    public static Key Of(SDL_Keycode code) => code switch
    {
        >= SDLK_A and <= SDLK_Z => Key.A + (int)(code - SDLK_A),
        >= SDLK_0 and <= SDLK_9 => Key.D0 + (int)(code - SDLK_0),
        >= SDLK_F1 and <= SDLK_F12 => Key.F1 + (int)(code - SDLK_F1),
        _ => Named.GetValueOrDefault(code),
    };

    public static Modifiers Of(SDL_Keymod held)
    {
        // On macOS the Command key counts as Control, and Ctrl is ignored.
        var control = OperatingSystem.IsMacOS() ? SDL_Keymod.SDL_KMOD_GUI : SDL_Keymod.SDL_KMOD_CTRL;
        return Held(SDL_Keymod.SDL_KMOD_SHIFT, Modifiers.Shift) | Held(control, Modifiers.Control) | Held(SDL_Keymod.SDL_KMOD_ALT, Modifiers.Alt);

        // Each mask covers the left and the right key, so either one is enough.
        Modifiers Held(SDL_Keymod keys, Modifiers modifier) => (held & keys) != 0 ? modifier : Modifiers.None;
    }
}
