/*
 * Builds a line from a check mark and a localised text: Created lays both out in a row, while
 * SetData and SetColor change these same two elements, so a line can be refilled without being
 * rebuilt.
 */
using Tavorin.Nimbrel.Variables;
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>One line of a list of reasons, with a check mark before it.</summary>
public sealed class SimpleSummationItem : Component, IDataView<string>, ITestCases
{
    private readonly Label label = Label(TextStyle.Body).GrowWidth();
    private readonly IconPicture pointerImage = Icon(Icons.Check);

    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<string>("short", "Play online"),
        new TestCase<string>("long", "Keep your results, your coins and your friends when you change to another device"),
    ];

    public void SetData(string locKey) => label.Text = locKey.Localise();

    /// <summary>
    /// One colour goes to both, so the mark matches the text.
    /// </summary>
    public void SetColor(BaseReference<Color> newColor) => label.Color = pointerImage.Color = newColor;

    protected override void Created()
    {
        Object.Add(new Row { Spacing = 12 });
        Object.Add(new FitContent());
        // The mark has to come first to stand before the text, whose label takes the width left
        // over.
        Object.With(pointerImage, label);
    }
}
