using System.Numerics;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Nimbrel.UI.Layouts;

namespace Tavorin.Nimbrel.UI;

/// <summary>
/// The elements that screens are made of, for <c>using static</c>: the code of a screen then reads like its picture.
/// Texts are given by key. Names, numbers and all else that people typed are shown by <see cref="Plain"/>, or as
/// arguments of a text (<see cref="ElementExtensions.Say"/>), so that a user named "btn.ok" isn't shown as "OK".
/// </summary>
public static class Elements
{
    public const float ButtonHeight = 44;

    /// <summary>The room beside a button's text. A row that begins with a quiet button sticks out by it, to align the text.</summary>
    public const float ButtonMargin = 24;

    /// <summary>A group whose children each have a place of their own.</summary>
    public static SceneObject Layer() => new SceneObject("layer").Fill();

    public static SceneObject Row(float spacing = 12, Insets padding = default, Vector2? align = null) =>
        Group(new Row { Spacing = spacing, Padding = padding, Alignment = align ?? Align.Left });

    public static SceneObject Column(float spacing = 12, Insets padding = default, Vector2? align = null) =>
        Group(new Column { Spacing = spacing, Padding = padding, Alignment = align ?? Align.UpperLeft });

    public static SceneObject Grid(int columns = 0, float spacing = 16, Insets padding = default) =>
        Group(new Grid { Columns = columns, Spacing = spacing, Padding = padding, Stretch = columns > 0 });

    /// <summary>A column on a rounded background, as large as its content.</summary>
    public static SceneObject Panel(Fill? fill = null, float radius = 20, Insets? padding = null, float spacing = 12, Shadow? shadow = null)
    {
        var panel = Column(spacing, padding ?? 24);
        panel.Name = "panel";
        panel.Add(new Box { Fill = fill ?? Theme.Panel, Radius = radius, Shadow = shadow });
        return panel;
    }

    /// <summary>A row on a rounded background: a bar, a chip, a line of a list.</summary>
    public static SceneObject Bar(Fill? fill = null, float radius = 14, Insets? padding = null, float spacing = 12)
    {
        var bar = Row(spacing, padding ?? new Insets(16, 10));
        bar.Name = "bar";
        bar.Add(new Box { Fill = fill ?? Theme.Panel, Radius = radius });
        return bar;
    }

    /// <summary>A scrolling view on content that is larger.</summary>
    public static ScrollArea Scroll(SceneObject content, bool horizontal = false)
    {
        var view = new SceneObject("scroll");
        content.Parent = view;
        return view.Add(new ScrollArea { Horizontal = horizontal, Vertical = !horizontal });
    }

    public static Label Label(TextStyle style, string key = "", Vector2? align = null)
    {
        var label = new SceneObject("label").Add(new Label { Style = style, Align = align ?? Align.Left });
        if (key.Length > 0)
            label.Object.Add(new LocalisableText(key, text => label.Text = text));
        return label;
    }

    /// <summary>A name, a number or another text that was typed, on one line. It is no key, and has no markup.</summary>
    public static Label Plain(TextStyle style, string typed = "")
    {
        var label = Label(style).OnOneLine();
        label.SetPlain(typed);
        return label;
    }

    public static Button Button(string key, ButtonStyle? style = null, IconShape? icon = null)
    {
        style ??= ButtonStyle.Plain;
        var ground = Ground(key, style, new Insets(key.Length > 0 ? ButtonMargin : 12, 0));
        if (icon is { } picture)
            ground.With(Icon(picture, style.Text));
        if (key.Length > 0)
            ground.With(Label(TextStyle.Button with { Color = style.Text }, key).OnOneLine());
        return ground.Add(new Button { Colors = style.Colors, IsMain = style.IsMain }).Sounds("ui.general.press_button");
    }

    /// <summary>A button with an icon alone.</summary>
    public static Button Button(IconShape icon, ButtonStyle? style = null) =>
        Button("", style ?? ButtonStyle.Quiet, icon).Named(icon.Name).Size(ButtonHeight, ButtonHeight);

    public static Toggle Switch(bool on = false)
    {
        var part = new SceneObject("switch") { Size = new(48, 28) };
        var toggle = part.Add(new Toggle());
        part.Add(new SwitchPicture(toggle));
        toggle.SetWithoutNotify(on);
        return toggle.Sounds("ui.general.press_button", "ui.general.press_button");
    }

    public static Slider Slider(float max = 1, bool wholeNumbers = false) =>
        new SceneObject("slider") { Size = new(240, 32) }.Add(new Slider { Max = max, WholeNumbers = wholeNumbers });

    public static TextField Field(string placeholderKey = "") =>
        new SceneObject("field").Add(new TextField { Placeholder = placeholderKey.Localise() });

    public static Image Image(Picture? picture, ImageFit fit = ImageFit.Inside, float radius = 0) =>
        new SceneObject("picture").Add(new Image { Picture = picture, Fit = fit, Radius = radius });

    public static IconPicture Icon(IconShape icon, Color? color = null, float size = 22) =>
        new SceneObject(icon.Name) { Size = new(size) }.Add(new IconPicture { Icon = icon, Color = color ?? Theme.Text });

    /// <summary>Free space, which pushes its neighbours in a row or a column apart.</summary>
    public static SceneObject Space() => new SceneObject("space").Add(new Spring());

    /// <summary>Darkens the page behind a panel, and takes the presses there.</summary>
    public static Button Veil()
    {
        var veil = new SceneObject("veil").Filling();
        veil.Add(new Box { Fill = Theme.Veil });
        return veil.Add(new Button { Colors = new StateColors { Highlighted = Color.White, Pressed = Color.White, Disabled = Color.White } });
    }

    /// <summary>A thin line between the parts of a list.</summary>
    public static SceneObject Divider()
    {
        var line = new SceneObject("divider") { Size = new(1, 1) };
        line.Add(new Box { Fill = Color.White.Fade(0.1f) });
        return line.GrowWidth();
    }

    private static SceneObject Group(LayoutGroup layout)
    {
        var group = new SceneObject(layout.GetType().Name.ToLowerInvariant());
        group.Add(layout);
        group.Add(new FitContent());
        return group;
    }

    private static SceneObject Ground(string name, ButtonStyle style, Insets padding)
    {
        var ground = Row(8, padding, Align.Centre);
        ground.Name = name;
        ground.Add(new Box { Fill = style.Fill, Radius = ButtonHeight / 2, BorderWidth = style.Border.A > 0 ? 2 : 0, BorderColor = style.Border });
        return ground.Height(ButtonHeight);
    }
}
