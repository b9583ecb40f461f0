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

    /// <summary>Colours that the element has from the start. They may be shared with other elements.</summary>
    public BaseReference<StateColors>? ColorBlockReference { get; init; }

    public void SetColor(StateColors colorBlock)
    {
        if (Object.Get<Control>() is { } control)
            control.Colors = colorBlock;
        else if (Object.Get<Graphic>() is { } graphic)
            graphic.Color = IgnoreAlpha ? colorBlock.Normal with { A = graphic.Color.A } : colorBlock.Normal;
    }

    protected override void Created()
    {
        if (ColorBlockReference is not null)
            SetColor(ColorBlockReference.Value);
    }
}

/// <summary>Gives the control on its own object shared colours, of which the normal one can be replaced for a while.</summary>
public sealed class InteractionColorBlockSetter(BaseReference<StateColors> colorBlockReference) : Component
{
    private Control Control => Object.Get<Control>()!;

    public void ResetColor() => Control.Colors = colorBlockReference.Value;

    public void OverrideInteractionColors(Color color) => Control.Colors = Control.Colors with { Normal = color };

    protected override void Created() => ResetColor();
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
