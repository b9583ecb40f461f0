using Tavorin.Nimbrel.Variables;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>Takes the colours that all parts of an element share, such as those of a seat.</summary>
public interface IColorBlockSetter
{
    void SetColor(StateColors colorBlock);
}

/// <summary>Colours the element on its own object: a control with all the colours, a picture or a text with the normal one.</summary>
public sealed class ColorBlockSetter : Component, IColorBlockSetter
{
    /// <summary>Whether a picture or a text keeps its own opacity, and gets only the colour.</summary>
    public bool IgnoreAlpha { get; init; }

    public void SetColor(StateColors colorBlock)
    {
        if (Object.Get<Control>() is { } control)
            control.Colors = colorBlock;
        else if (Object.Get<Graphic>() is { } graphic)
            graphic.Color = IgnoreAlpha ? colorBlock.Normal with { A = graphic.Color.A } : colorBlock.Normal;
    }
}

/// <summary>Colours the picture or text on its own object. The colour may be shared with other elements.</summary>
public sealed class ColorSetter : Component
{
    private BaseReference<Color>? colorReference;

    public void SetColor(Color color) => Object.Get<Graphic>()?.Color = color;

    public void SetColorReference(BaseReference<Color> value)
    {
        colorReference = value;
        UpdateColor();
    }

    /// <summary>Applies the shared colour again, after it may have changed.</summary>
    public void UpdateColor()
    {
        if (colorReference is not null)
            SetColor(colorReference.Value);
    }
}
