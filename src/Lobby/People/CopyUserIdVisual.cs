/*
 * Shows a text with a copy icon and passes presses on through an event or an awaitable task, while
 * the copying is left to the caller, which then runs the animation.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Components;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>The signed-in user's id, with a sign that a press copies it.</summary>
public sealed class CopyUserIdVisual : Component
{
    private const float FadeSeconds = 0.2f;
    private const float CopiedSeconds = 0.5f;

    private readonly Label label = Plain(TextStyle.Strong);
    private readonly IconPicture icon = Icon(Icons.Copy, Theme.TextQuiet, 18);
    private readonly ClickZone zone = new();
    private bool isTelling;

    public event Action? OnPressed { add => zone.Clicked += value; remove => zone.Clicked -= value; }

    public static CopyUserIdVisual Make() => Row(spacing: 8).Height(ButtonHeight).Add(new CopyUserIdVisual());

    public void SetText(string text) => label.SetPlain(text);

    /// <summary>Returns at the next press.</summary>
    public Task Select(CancellationToken ct) => zone.Select(ct);

    /// <summary>Shows for a moment that the id was copied. The id comes back even if this is cancelled.</summary>
    public async Task AnimateCopied(CancellationToken ct)
    {
        // A second run would take the message for the id and put it back at the end, so a call
        // during a run returns at once.
        if (isTelling)
            return;
        isTelling = true;
        var text = label.Text;
        try
        {
            await Fade(0, label, icon);
            label.SetPlain("view.side_menu.label.copied".Localise());
            // The icon stays hidden beside the message and returns with the id.
            await Fade(1, label);
            await Clock.FrameDelay(CopiedSeconds, ct);
            await Fade(0, label);
            label.SetPlain(text);
            await Fade(1, label, icon);
        }
        finally
        {
            isTelling = false;
            label.SetPlain(text);
            foreach (var part in new[] { label.Object, icon.Object })
            {
                // A tween still running after a cancelled delay would go on changing the opacity,
                // so it is stopped before the reset.
                part.StopTweens();
                part.Opacity = 1;
            }
        }

        async Task Fade(float opacity, params IScenePart[] parts)
        {
            foreach (var part in parts)
                part.FadeTo(opacity, FadeSeconds);
            // Waits 0.4 s, twice the fade, so the text changes only when it is invisible; four
            // fades and the 0.5 s pause make about 2.1 s.
            await Clock.FrameDelay(2 * FadeSeconds, ct);
        }
    }

    protected override void Created()
    {
        Object.With(label, icon);
        Object.Add(zone);
    }
}
