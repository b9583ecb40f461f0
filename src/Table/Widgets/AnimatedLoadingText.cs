using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Widgets;

/// <summary>A text with dots behind it that come one by one and then begin anew, while the app is busy.</summary>
public sealed class AnimatedLoadingText(TextStyle style, string key) : Component
{
    private const int MaxLoadingDots = 3;
    private const double DotsIncrementSpeed = 0.5;

    private readonly Label label = Label(style).OnOneLine();
    private int currentLoadingDots;
    private ScheduledCall? steps;

    protected override void Created()
    {
        // The label has room for all dots from the start, so the text stands still.
        Show(MaxLoadingDots);
        Object.With(label.Width(MathF.Ceiling(label.TextSize.X)));
    }

    protected override void Activated()
    {
        Show(0);
        steps = Every(DotsIncrementSpeed, () => Show((currentLoadingDots + 1) % (MaxLoadingDots + 1)));
    }

    protected override void Deactivated() => steps?.Dispose();

    private void Show(int dots)
    {
        currentLoadingDots = dots;
        label.Text = key.Localise() + new string('.', dots);
    }
}
