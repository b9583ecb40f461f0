using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;

namespace Tavorin.Nimbrel.Views;

/// <summary>The picture behind every other screen. A new one fades in over the old.</summary>
public sealed class BackgroundView : Screen
{
    private const float FadeSeconds = 1;

    private Image backgroundImage = null!;
    private Image faderImage = null!;

    /// <summary>The pictures to go back to. The app sets them before the background is opened.</summary>
    public static Picture? DefaultSprite { get; set; }

    public static Picture? DefaultTable { get; set; }

    public override string DisplayName => "Background";

    public Picture? Sprite => backgroundImage.Picture;

    public void SetSprite(Picture? newSprite) => backgroundImage.Picture = newSprite;

    public void SetDefaultBackground() => FadeToNewBackground(DefaultSprite);

    public void SetDefaultTable() => FadeToNewBackground(DefaultTable);

    public void FadeToNewBackground(Picture? newSprite) => FadeToNewBackground(newSprite, CancellationToken.None).Forget();

    /// <summary>Ends when the new picture stands alone.</summary>
    public async Task FadeToNewBackground(Picture? newSprite, CancellationToken ct)
    {
        if (Sprite == newSprite)
            return;
        faderImage.StopTweens();
        faderImage.Picture = Sprite;
        faderImage.Color = Color.White;
        faderImage.Object.Active = true;
        backgroundImage.Picture = newSprite;
        if (ct.IsCancellationRequested)
            faderImage.Object.Active = false;
        ct.ThrowIfCancellationRequested();
        await faderImage.FadeOut(duration: FadeSeconds)!.AwaitCompletion(ct);
        faderImage.Object.Active &= !ct.IsCancellationRequested;
    }

    protected override SceneObject Build()
    {
        var content = new SceneObject("pictures").Fill();
        backgroundImage = Layer("background");
        faderImage = Layer("fader");
        faderImage.Object.Active = false;
        return content;

        Image Layer(string name) => new SceneObject(name, content).Fill().Add(new Image { Fit = ImageFit.Cover, Picture = DefaultSprite });
    }

    protected override UiItemBase Animate(SceneObject content) => content.Add(new UiItem());

    protected override void Configure(View view)
    {
        view.ExcludeFromViewHistory = true;
        view.DestroyWhenClosed = false;
    }
}
