namespace Tavorin.Nimbrel.UI.Layouts;

/// <summary>Takes all free space along its row or column, and none across it.</summary>
public sealed class Spring : Component, IMeasured
{
    private static readonly Extent All = new(0, 0, 1);

    public Extent MeasureWidth() => Object.Parent?.Get<Column>() is null ? All : default;

    public Extent MeasureHeight(float width) => Object.Parent?.Get<Column>() is null ? default : All;
}
