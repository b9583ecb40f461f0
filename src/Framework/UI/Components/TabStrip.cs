using Tavorin.Nimbrel.Engine.Tweens;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>
/// Tabs of which one is selected. A mark glides to it, and the others can have badges with a number. While the mark moves, presses don't count.
/// </summary>
public sealed class TabStrip<T> : Component, ILateUpdated
    where T : notnull
{
    public const float MoveSeconds = 0.3f;

    private readonly OrderedDictionary<T, Tab> tabs = [];
    private readonly SceneObject mark = new SceneObject("mark") { Order = -1 }.Floating();
    private Tween? move;
    private Tab? selected;

    /// <summary>The user presses a tab that isn't selected. The screen decides whether to select it.</summary>
    public Choice<T> Picked { get; } = new();

    /// <summary>Whether the selected tab can be pressed, too. It then leads back to the first page of its part.</summary>
    public bool CanPickAgain { get; set; }

    public IEnumerable<T> Values => tabs.Keys;

    /// <summary>False until <see cref="Select"/> was called.</summary>
    public bool HasSelection => selected is not null;

    /// <summary>The selected tab. It fails if there is none.</summary>
    public T Selected => selected!.Value;

    /// <summary>The button of a tab, to disable it or to point at it.</summary>
    public Button this[T value] => tabs[value].Button;

    /// <param name="tabs">The tabs from left to right, each with the key of its text.</param>
    public static TabStrip<T> Make(params IEnumerable<(T Value, string Key)> tabs)
    {
        var strip = Row(spacing: 4).Add(new TabStrip<T>());
        foreach (var (value, key) in tabs)
            strip.Add(value, key);
        return strip;
    }

    /// <summary>Tabs one below the other, equally wide.</summary>
    public static TabStrip<T> MakeColumn() => Column(spacing: 4).Add(new TabStrip<T>());

    public void Add(T value, string key, IconShape? icon = null)
    {
        var button = Button(key, ButtonStyle.Quiet, icon);
        if (Object.Get<Column>() is not null)
            button.GrowWidth().Object.Get<Row>()!.Alignment = Align.Left;
        var tab = new Tab(value, button, button.Object.Find<Label>()!);
        button.Clicked += () => Press(tab);
        tabs.Add(value, tab);
        Object.With(button);
    }

    /// <summary>Selects a tab without raising an event.</summary>
    public void Select(T value, bool instantly = false)
    {
        if (!tabs.TryGetValue(value, out var tab) || tab == selected)
            return;
        move?.Stop();
        instantly |= selected is null || !IsActive;
        selected?.SetInk(ButtonStyle.Quiet.Text);
        selected = tab;
        tab.SetInk(ButtonStyle.Accent.Text);
        mark.Shown();
        if (instantly)
            return;
        mark.ResizeTo(tab.Button.Object.Size, MoveSeconds);
        move = mark.GlideTo(tab.Button.Object.Position, MoveSeconds);
    }

    /// <summary>Shows a number at a tab, such as that of new messages. For 0 there is no badge.</summary>
    public void SetBadge(T value, int count) => tabs[value].SetCount(count);

    /// <summary>Moves the mark with its tab, which may have moved or grown.</summary>
    public void LateUpdate()
    {
        if (selected is null || move is { IsRunning: true })
            return;
        var place = selected.Button.Object;
        (mark.Size, mark.Position) = (place.Size, place.Position);
    }

    protected override void Created()
    {
        mark.Add(new Box { Fill = ButtonStyle.Accent.Fill, Radius = ButtonHeight / 2 });
        Object.With(mark.Hidden());
    }

    private void Press(Tab tab)
    {
        if ((tab != selected || CanPickAgain) && move is not { IsRunning: true })
            Picked.Choose(tab.Value);
    }

    private sealed class Tab(T value, Button button, Label text)
    {
        private readonly Label count = Plain(TextStyle.Note with { Weight = FontWeight.Bold, Color = Theme.Text });

        public T Value => value;

        public Button Button => button;

        /// <summary>A red dot to the upper right of the text, however wide the tab is.</summary>
        public SceneObject Badge => field ??= MakeBadge();

        public void SetInk(Color ink)
        {
            text.Style = TextStyle.Button with { Color = ink };
            button.Object.Find<IconPicture>()?.Color = ink;
        }

        public void SetCount(int number)
        {
            count.SetPlain(number.ToText());
            Badge.ShownIf(number > 0);
        }

        private SceneObject MakeBadge()
        {
            var badge = Bar(Theme.Warn, radius: 10, padding: new Insets(6, 0)).Height(20).At(Align.UpperRight, -2, 13).Floating().With(count);
            // A larger number makes the badge grow away from the text.
            badge.Pivot = Align.UpperLeft;
            badge.GetOrAdd<LayoutItem>().MinWidth = 20;
            text.Object.With(badge);
            return badge.Hidden();
        }
    }
}
