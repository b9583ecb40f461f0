using System.Numerics;

namespace Tavorin.Nimbrel.UI;

/// <summary>The chained calls that place an element of a screen: its size, its place, its children.</summary>
public static class ElementExtensions
{
    public static T With<T>(this T part, params IEnumerable<SceneObject> children)
        where T : IScenePart
    {
        foreach (var child in children)
            child.Parent = part.Object;
        return part;
    }

    public static T Named<T>(this T part, string name)
        where T : IScenePart
    {
        part.Object.Name = name;
        return part;
    }

    public static T Width<T>(this T part, float width)
        where T : IScenePart
    {
        part.Object.Get<FitContent>()?.Width = false;
        part.Object.Width = width;
        return part;
    }

    public static T Height<T>(this T part, float height)
        where T : IScenePart
    {
        part.Object.Get<FitContent>()?.Height = false;
        part.Object.Height = height;
        return part;
    }

    public static T Size<T>(this T part, float width, float height)
        where T : IScenePart => part.Width(width).Height(height);

    /// <summary>Lets the element grow with its content up to a height. A list inside scrolls from then on.</summary>
    public static T HeightUpTo<T>(this T part, float height)
        where T : IScenePart
    {
        part.Object.GetOrAdd<LayoutItem>().MaxHeight = height;
        return part;
    }

    /// <summary>Takes a share of the width that is left over.</summary>
    public static T GrowWidth<T>(this T part, float share = 1)
        where T : IScenePart
    {
        part.Object.GetOrAdd<LayoutItem>().FlexibleWidth = share;
        return part;
    }

    public static T GrowHeight<T>(this T part, float share = 1)
        where T : IScenePart
    {
        part.Object.GetOrAdd<LayoutItem>().FlexibleHeight = share;
        return part;
    }

    /// <summary>Makes elements side by side equally wide, whatever their content. Each of them has to call this.</summary>
    public static T ShareWidth<T>(this T part)
        where T : IScenePart
    {
        part.Object.GetOrAdd<LayoutItem>().PreferredWidth = 0;
        return part.GrowWidth();
    }

    /// <summary>Places the element at a point of the parent, moved by a distance from there: <c>At(Align.UpperRight, -20, -16)</c>.</summary>
    public static T At<T>(this T part, Vector2 place, float x = 0, float y = 0)
        where T : IScenePart
    {
        var at = part.Object;
        at.AnchorMin = at.AnchorMax = at.Pivot = place;
        at.Offset = new Vector2(x, y);
        return part;
    }

    public static T Centred<T>(this T part)
        where T : IScenePart => part.At(Align.Centre);

    /// <summary>Fills the parent, less a margin.</summary>
    public static T Filling<T>(this T part, float margin = 0)
        where T : IScenePart
    {
        part.Object.Get<FitContent>()?.Enabled = false;
        part.Object.Fill(margin);
        return part;
    }

    /// <summary>Takes the element out of the parent's layout, where it needs no room: a badge, a glow.</summary>
    public static T Floating<T>(this T part)
        where T : IScenePart
    {
        part.Object.GetOrAdd<LayoutItem>().Ignore = true;
        return part;
    }

    public static T Hidden<T>(this T part)
        where T : IScenePart => part.ShownIf(false);

    public static T Shown<T>(this T part)
        where T : IScenePart => part.ShownIf(true);

    public static T ShownIf<T>(this T part, bool shown)
        where T : IScenePart
    {
        part.Object.Active = shown;
        return part;
    }

    /// <summary>
    /// Shows the text of a key with the arguments in place of {0}, {1} and so on. Arguments are shown as they were typed, without markup.
    /// </summary>
    public static Label Say(this Label label, string key, params IEnumerable<object?> arguments)
    {
        label.Text = key.LocaliseAndFormat([.. arguments.Select(argument => argument is string typed ? Label.Escape(typed) : argument)]);
        return label;
    }

    public static Label OnOneLine(this Label label)
    {
        label.Wraps = false;
        return label;
    }

    public static Label Centred(this Label label)
    {
        label.Align = Align.Centre;
        return label;
    }

    /// <summary>Makes the whole element one button.</summary>
    public static Button AsButton(this SceneObject part, Action? clicked = null)
    {
        var button = part.Add(new Button());
        if (clicked is not null)
            button.Clicked += clicked;
        return button;
    }

    /// <summary>Lets Enter press the button. While the button is disabled, the field keeps the focus.</summary>
    public static void SubmitsWith(this TextField field, Button button) => field.Submitted += () =>
    {
        if (button.CanBePressed)
            button.Click();
        else
            field.HasFocus = true;
    };

    /// <summary>Lets a press anywhere on a row turn its switch. Links and buttons on the row keep their own presses.</summary>
    public static SceneObject Turning(this SceneObject row, Toggle toggle)
    {
        row.AsButton(() =>
        {
            if (toggle.CanBePressed)
                toggle.IsOn = !toggle.IsOn;
        }).TakesFocus = false;
        return row;
    }
}
