namespace Tavorin.Nimbrel.Engine.Layout;

public enum Axis
{
    Horizontal,
    Vertical,
}

/// <summary>A component that decides about the places of its object's children.</summary>
internal interface ILayout
{
    void Place(Axis axis);
}
