using System.Numerics;

namespace Tavorin.Nimbrel.UI;

/// <summary>What a part of a screen is told after its name: how large, where, with what inside.</summary>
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

    /// <summary>Grows with its content up to a height; a list inside scrolls from then on.</summary>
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

    /// <summary>As wide as its equal neighbours, whatever they hold.</summary>
    public static T ShareWidth<T>(this T part)
        where T : IScenePart
    {
        part.Object.GetOrAdd<LayoutItem>().PreferredWidth = 0;
        return part.GrowWidth();
    }

    /// <summary>Hangs at a place of the parent, some way in from there: <c>At(Align.UpperRight, -20, -16)</c>.</summary>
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

    /// <summary>Stands there without taking room in the parent's layout: a badge, a glow.</summary>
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

    /// <summary>Shows the text of a key with the arguments in place of {0}, {1} and so on. What people typed stands there as they typed it.</summary>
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

    /// <summary>Makes a whole part of the screen one button.</summary>
    public static Button AsButton(this SceneObject part, Action? clicked = null)
    {
        var button = part.Add(new Button());
        if (clicked is not null)
            button.Clicked += clicked;
        return button;
    }
}
