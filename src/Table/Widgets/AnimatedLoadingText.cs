namespace Tavorin.Zorvik.Table.Widgets;

/// <summary>Adds moving dots to a label while the app is working: "Shuffling", "Shuffling.", "Shuffling..", "Shuffling...".</summary>
public sealed class AnimatedLoadingText(string key) : Component
{
    private const int MaxLoadingDots = 3;
    private const float DotsIncrementSpeed = 0.5f;

    private int currentLoadingDots;

    protected override void Created()
    {
        Show();
        Every(DotsIncrementSpeed, () =>
        {
            currentLoadingDots = (currentLoadingDots + 1) % (MaxLoadingDots + 1);
            Show();
        });
    }

    private void Show() => Object.Get<Label>()!.Text = key.Localise() + new string('.', currentLoadingDots);
}
