using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>One line about an account: something that it can do, or can't.</summary>
public sealed class SummationItem : Component, IDataView<SummationItem.Data>, ITestCases
{
    private readonly IconPicture indicator = Icon(Icons.Check);
    private readonly Label bodyLabel = Label(TextStyle.Body);
    private readonly IconPicture infoImage = Icon(Icons.Warning, Theme.Accent, 20).Hidden();

    public enum IndicatorType
    {
        Check,
        Cross,
    }

    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<Data>("check", new(IndicatorType.Check, "Play all games")),
        new TestCase<Data>("cross", new(IndicatorType.Cross, "No place in the rankings")),
        new TestCase<Data>("info", new(IndicatorType.Cross, "All that is yours stays on this device", ShowInfoIcon: true)),
    ];

    public static SceneObject Make(Data data) => new SceneObject("summation").Add(new SummationItem().Showing(data)).GrowWidth().Object;

    public void SetData(Data data)
    {
        var can = data.Type == IndicatorType.Check;
        (indicator.Icon, indicator.Color) = can ? (Icons.Check, Theme.Agree) : (Icons.Close, Theme.TextQuiet);
        bodyLabel.Text = data.Body;
        bodyLabel.Color = can ? Theme.Text : Theme.TextQuiet;
        infoImage.ShownIf(data.ShowInfoIcon);
    }

    protected override void Created()
    {
        Object.Add(new Row { Spacing = 12 });
        Object.Add(new FitContent());
        Object.With(indicator, bodyLabel, infoImage);
    }

    /// <param name="Type">A tick for what the account can do, a cross for what it can't.</param>
    /// <param name="Body">The localised text.</param>
    /// <param name="ShowInfoIcon">Whether a warning sign follows the text.</param>
    public sealed record Data(IndicatorType Type, string Body, bool ShowInfoIcon = false);
}
