namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>How long an element wants to be along one axis: at least, if there is room, and its share of what is left over.</summary>
public readonly record struct Extent(float Min, float Preferred, float Flexible = 0);

/// <summary>Implemented by components whose content decides how large their object wants to be: texts, pictures, rows of children.</summary>
public interface IMeasured
{
    Extent MeasureWidth();

    /// <summary>Asked once the width is known, since a text that wraps grows in height.</summary>
    Extent MeasureHeight(float width);
}
