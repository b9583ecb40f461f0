using System.Numerics;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Util;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Widgets;

/// <summary>The hint in the middle of the table, which tells what is going on and how much time is left.</summary>
public sealed class HintBar : Component
{
    private const float Height = 42;
    private const float Margin = 80;
    private const float GrowSeconds = 0.5f;

    /// <summary>The seconds until a growing bar first reaches its full width. The text appears then.</summary>
    private const float RoomSeconds = GrowSeconds * 0.37f;

    private const float PastOpacity = 0.5f;
    private const float PatienceSeconds = 0.4f;

    private readonly Label text = Label(TextStyle.Strong).OnOneLine().Centred();

    public CountdownBar Countdown { get; } = CountdownBar.OnPlate(margin: 18, height: 6);

    public bool Visible { get; private set; }

    /// <summary>Changes the text. If the bar is visible, it takes the new width.</summary>
    public void SetText(string hint)
    {
        text.Text = hint;
        if (Visible)
            Show();
    }

    /// <summary>Sets a text that names a player. The text of the key has {0} for the player's colour and {1} for the name.</summary>
    public void SetText(string key, string userName, Color color) => SetText(FormatWithNameAndColor(key, userName, color));

    public static string FormatWithNameAndColor(string key, string userName, Color color, params object[] first) =>
        key.LocaliseAndFormat([.. first, color.ToHex(), Markup.Escape(userName)]);

    /// <summary>Shows the bar. The text appears when there is room for it, or at once if the bar was already visible.</summary>
    public void Show()
    {
        var width = text.TextSize.X + Margin;
        // As wide as the bar will be: in a bar that still grows, the text would end in "…" for a moment.
        text.Size(width, Height);
        text.StopTweens();
        text.FadeTo(1, 0.2).After(Visible ? 0 : RoomSeconds * MathF.Max(0, 1 - (Object.Width / width)));
        Visible = true;
        Object.Active = true;
        GrowTo(width, Ease.OutBack);
    }

    /// <summary>Keeps the text until there is a new one. After a while it fades a little, since it is out of date.</summary>
    public void Wait()
    {
        if (!Visible)
            return;
        text.StopTweens();
        text.FadeTo(PastOpacity, 0.3).After(PatienceSeconds);
    }

    public void Hide()
    {
        Visible = false;
        text.StopTweens();
        text.FadeTo(0, 0.1);
        GrowTo(0, Ease.OutCubic).Then(() => Object.Active = false);
    }

    protected override void Created()
    {
        Object.Size = new Vector2(0, Height);
        Object.Clips = true;
        Object.Add(new Box { Fill = Theme.Plate, Radius = Height / 2 });
        Object.With(text, Countdown);
        text.Object.Opacity = 0;
        Object.Active = false;
    }

    private Tween GrowTo(float width, Ease ease)
    {
        Object.StopTweens(Property.Size);
        return Object.ResizeTo(new Vector2(width, Height), GrowSeconds).With(ease);
    }
}
