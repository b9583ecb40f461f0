using Tavorin.Nimbrel.Variables;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>Takes the colours that all parts of something share, such as those of a seat.</summary>
public interface IColorBlockSetter
{
    void SetColor(StateColors colorBlock);
}

/// <summary>Gives the colours to what stands beside it: all of them to a control, the normal one to a picture or a text.</summary>
public sealed class ColorBlockSetter : Component, IColorBlockSetter
{
    /// <summary>Whether a picture stays as opaque as it is.</summary>
    public bool IgnoreAlpha { get; init; }

    public void SetColor(StateColors colorBlock)
    {
        if (Object.Get<Control>() is { } control)
            control.Colors = colorBlock;
        else if (Object.Get<Graphic>() is { } graphic)
            graphic.Color = IgnoreAlpha ? colorBlock.Normal with { A = graphic.Color.A } : colorBlock.Normal;
    }
}

/// <summary>Colours the picture or text beside it, also with a colour that others share.</summary>
public sealed class ColorSetter : Component
{
    private BaseReference<Color>? colorReference;

    public void SetColor(Color color) => Object.Get<Graphic>()?.Color = color;

    public void SetColorReference(BaseReference<Color> value)
    {
        colorReference = value;
        UpdateColor();
    }

    /// <summary>Looks again at the shared colour.</summary>
    public void UpdateColor()
    {
        if (colorReference is not null)
            SetColor(colorReference.Value);
    }
}
