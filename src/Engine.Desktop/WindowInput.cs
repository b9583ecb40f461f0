using System.Numerics;
using SDL;
using Tavorin.Nimbrel.Engine.Input;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>Hands the mouse, fingers and keys of a window on to the loop. A finger counts as a mouse that leaves when it is lifted.</summary>
internal sealed unsafe class WindowInput(GameLoop loop, SDL_Window* window)
{
    private static readonly Vector2 Outside = new(-1e6f);

    /// <summary>In nanoseconds. Nobody presses twice within that time, but X11 reports a very short tap twice.</summary>
    private const ulong QuickestDoublePress = 40 * SDL_NS_PER_MS;

    private readonly Dictionary<Cursor, IntPtr> cursors = [];
    private Cursor cursor = Cursor.Arrow;
    private IKeyTarget? writer;
    private ulong nextPress;

    /// <summary>The loop that takes the place of the one before.</summary>
    public GameLoop Loop { set => loop = value; }

    /// <summary>How many of the scene's units a unit of the mouse is long.</summary>
    public float Scale { get; set; } = 1;

    public void Take(in SDL_Event happened)
    {
        switch (happened.Type)
        {
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                loop.Pointer.Move(Place(happened.motion.x, happened.motion.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when happened.button.Button == SDLButton.SDL_BUTTON_LEFT:
                if (happened.button.timestamp >= nextPress)
                    loop.Pointer.Press(Place(happened.button.x, happened.button.y));
                nextPress = happened.button.timestamp + QuickestDoublePress;
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when happened.button.Button == SDLButton.SDL_BUTTON_LEFT:
                loop.Pointer.Release(Place(happened.button.x, happened.button.y));
                if (happened.button.which == SDL_TOUCH_MOUSEID)
                    loop.Pointer.Move(Outside);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MOUSE_LEAVE when !loop.Pointer.IsDown:
                loop.Pointer.Move(Outside);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                loop.Pointer.Wheel(new Vector2(happened.wheel.x, happened.wheel.y));
                break;
            case SDL_EventType.SDL_EVENT_KEY_DOWN:
                Press(Keys.Of(happened.key.key), Keys.Of(happened.key.mod), happened.key.repeat);
                break;
            case SDL_EventType.SDL_EVENT_KEY_UP:
                loop.Keys.Release(Keys.Of(happened.key.key));
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT when happened.text.GetText() is { } text:
                loop.Keys.EnterText(text);
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                loop.Keys.ComposeText(happened.edit.GetText() ?? "");
                break;
        }
    }

    /// <summary>Sets the mouse cursor for the element below it. Text input is on only while a text field has the focus.</summary>
    public void Follow()
    {
        var wanted = loop.Pointer.Hovered.Exists() ? loop.Pointer.Hovered.Cursor : Cursor.Arrow;
        if (wanted != cursor)
            Show(cursor = wanted);

        var focus = loop.Keys.Focus is { TakesText: true } taker && taker.Exists() ? taker : null;
        if (focus == writer)
            return;
        writer = focus;
        if (writer is null)
            SDL_StopTextInput(window);
        else
            StartTextInput(writer.Object.WorldCorners());
    }

    /// <summary>Turns text input on. The corners tell the input method where to open its list.</summary>
    private void StartTextInput(Vector2[] corners)
    {
        var area = new SDL_Rect
        {
            x = (int)(corners[1].X / Scale),
            y = (int)((loop.Scene.Root.Height - corners[1].Y) / Scale),
            w = (int)(Vector2.Distance(corners[1], corners[2]) / Scale),
            h = (int)(Vector2.Distance(corners[0], corners[1]) / Scale),
        };
        SDL_SetTextInputArea(window, &area, 0);
        SDL_StartTextInput(window);
    }

    private Vector2 Place(float x, float y) => new(x * Scale, loop.Scene.Root.Height - (y * Scale));

    private void Press(Key key, Modifiers modifiers, bool repeated)
    {
        // A held key repeats while it writes or moves the focus, but it confirms or closes only once.
        if (key != Key.None && !(repeated && key is (Key.Enter or Key.Space or Key.Escape)))
            loop.Keys.Press(key, modifiers);
    }

    private void Show(Cursor shape)
    {
        if (!cursors.TryGetValue(shape, out var made))
        {
            made = cursors[shape] = (IntPtr)SDL_CreateSystemCursor(shape switch
            {
                Cursor.Hand => SDL_SystemCursor.SDL_SYSTEM_CURSOR_POINTER,
                Cursor.Text => SDL_SystemCursor.SDL_SYSTEM_CURSOR_TEXT,
                _ => SDL_SystemCursor.SDL_SYSTEM_CURSOR_DEFAULT,
            });
        }
        SDL_SetCursor((SDL_Cursor*)made);
    }
}
