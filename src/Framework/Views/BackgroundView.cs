using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Views;

/// <summary>The background of all other screens: the night, or the cloth of a table. A new background fades in over the old one.</summary>
public sealed class BackgroundView : Screen
{
    private const float FadeSeconds = 1;

    private readonly Sprite background = Layer().Named("background").Add(new Sprite { Artwork = DefaultSprite });
    private readonly Sprite fader = Layer().Named("fader").Add(new Sprite { Artwork = DefaultSprite });

    /// <summary>The usual backgrounds of the lobby and the table. The app sets them before the background is opened.</summary>
    public static Artwork? DefaultSprite { get; set; }

    public static Artwork? DefaultTable { get; set; }

    public override string DisplayName => "Background";

    public Artwork? Artwork => background.Artwork;

    public void SetSprite(Artwork? newSprite) => background.Artwork = newSprite;

    public void SetDefaultBackground() => FadeToNewBackground(DefaultSprite);

    public void SetDefaultTable() => FadeToNewBackground(DefaultTable);

    public void FadeToNewBackground(Artwork? newSprite) => FadeToNewBackground(newSprite, CancellationToken.None).Forget();

    /// <summary>Fades to another background, and ends when only that is visible.</summary>
    public async Task FadeToNewBackground(Artwork? newSprite, CancellationToken ct)
    {
        if (Artwork == newSprite)
            return;
        fader.StopTweens();
        fader.Artwork = Artwork;
        fader.Color = Color.White;
        fader.Object.Active = true;
        background.Artwork = newSprite;
        if (ct.IsCancellationRequested)
            fader.Object.Active = false;
        ct.ThrowIfCancellationRequested();
        await fader.FadeOut(duration: FadeSeconds)!.AwaitCompletion(ct);
        fader.Object.Active &= !ct.IsCancellationRequested;
    }

    protected override SceneObject Build()
    {
        fader.Object.Active = false;
        return Layer().With(background, fader);
    }

    protected override UiItemBase Animate(SceneObject content) => content.Add(new UiItem());

    protected override void Configure(View view)
    {
        view.DisableViewsUnderneath = false;
        view.ExcludeFromViewHistory = true;
        view.DestroyWhenClosed = false;
        view.AnalyticsTrackScreen = false;
    }
}
