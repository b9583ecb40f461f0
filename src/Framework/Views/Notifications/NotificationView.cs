using System.Numerics;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Views.Notifications;

/// <summary>
/// A banner that slides in over the current screen: in the lower left corner, or where a game has room for it. It disappears by itself, or with a
/// tap.
/// </summary>
public sealed class NotificationView : Screen
{
    /// <summary>
    /// At a table, the banner has room between the player at the top and the score, even with long names. That is a little right of the middle.
    /// </summary>
    private const float Width = 364;

    private static readonly UiAnimation AtLeft = SlideTo(48, 20), AtRight = SlideTo(-48, 20), Above = SlideTo(10, -20);

    private readonly List<ScheduledCall> automaticHides = [];
    private readonly UiItem panel = new() { UiAnimation = AtLeft };
    private readonly Image icon = Image(null, ImageFit.Cover, radius: 10).Size(44, 44);
    private readonly Label title = Label(TextStyle.Strong);
    private readonly Label body = Label(TextStyle.Small);
    private readonly ClickZone area = new() { TakesFocus = false };
    private Vector2 place;
    private bool isDisplayed;

    public bool IsVisible => panel.Visible;

    /// <summary>Whether a press has hidden the banner since it was last shown.</summary>
    public bool WasPressed { get; private set; }

    public void SetData(string title, string body, Picture? icon = null)
    {
        UpdateText(title, body);
        this.icon.Picture = icon;
        this.icon.ShownIf(icon is not null);
    }

    public void UpdateText(string title, string body)
    {
        this.title.Text = title;
        this.body.Text = body;
    }

    /// <summary>Slides the banner in. If it is there already, nothing happens.</summary>
    public void Show(bool hideOnPress)
    {
        if (isDisplayed)
            return;
        WasPressed = false;
        area.Interactable = hideOnPress;
        if (hideOnPress)
            area.Clicked += Press;
        Place();
        // The guided tour, which may have opened since the last notice, would darken the banner.
        Object.MoveToFront();
        panel.SetVisibility(true);
    }

    /// <summary>Shows the banner for some seconds. The time during which the window is minimised doesn't count.</summary>
    public void ShowAndAutoHide(float autoHideTime, bool hideOnPress)
    {
        Show(hideOnPress);
        automaticHides.Add(After(autoHideTime, Hide));
        AppPaused(GameLoop.Current.IsPaused);
    }

    public void Hide() => Hide(isInstant: false);

    public void HideInstant() => Hide(isInstant: true);

    public void Hide(bool isInstant)
    {
        area.Clicked -= Press;
        automaticHides.ForEach(hide => hide.Dispose());
        automaticHides.Clear();
        panel.SetVisibility(false, isInstant && isDisplayed);
    }

    /// <summary>Waits for the next tap on the banner, which takes taps only during this wait.</summary>
    public async Task SelectBackground(CancellationToken ct)
    {
        area.Interactable = true;
        try
        {
            await area.Select(ct);
        }
        finally
        {
            area.Interactable = false;
        }
    }

    protected override void AppPaused(bool paused) => automaticHides.ForEach(hide => hide.Paused = paused);

    protected override SceneObject Build()
    {
        var banner = Bar(Theme.Surface, radius: 18, padding: new Insets(18, 14), spacing: 14).Width(Width).With(
            icon,
            Column(spacing: 2).GrowWidth().With(title, body));
        banner.Get<Box>()!.Shadow = Shadow.High;
        // The area is on an object of its own: disabled, it would fade the text.
        banner.With(Layer().Floating().Add(area));
        banner.Add(panel).Sounds("ui.general.message", null);
        panel.OnShow += () => isDisplayed = true;
        panel.OnHideComplete += () => isDisplayed = false;
        panel.SetInstantVisibility(false);
        return Layer().With(banner);
    }

    protected override void Created()
    {
        base.Created();
        ViewController.Instance!.OnShowView += Move;
        ViewController.Instance!.OnHideView += Move;
    }

    protected override void Destroyed()
    {
        if (ViewController.HasInstance)
        {
            ViewController.Instance!.OnShowView -= Move;
            ViewController.Instance!.OnHideView -= Move;
        }
        base.Destroyed();
    }

    protected override UiItemBase Animate(SceneObject content) => content.Add(new UiItem());

    private static UiAnimation SlideTo(float x, float y) =>
        UiAnimation.Move(hidden: new(x, -7 * y), visible: new(x, y)).Lasting(0.3f, Ease.OutCubic);

    private static Vector2 FindPlace() =>
        ViewController.Instance!.ViewStack.Select(view => view.NoticePlace).FirstOrDefault(place => place != Align.LowerLeft, Align.LowerLeft);

    private void Place()
    {
        place = FindPlace();
        panel.At(place);
        panel.UiAnimation = place == Align.Upper ? Above : place == Align.LowerRight ? AtRight : AtLeft;
    }

    /// <summary>Slides the banner in anew where it has room, if a table has opened or closed under it.</summary>
    private void Move(View? changed)
    {
        if (!panel.Visible || FindPlace() == place)
            return;
        panel.SetInstantVisibility(false);
        Place();
        panel.SetVisibility(true);
    }

    private void Press()
    {
        WasPressed = true;
        Hide();
    }

    protected override void Configure(View view)
    {
        view.AlwaysOnTop = true;
        view.DisableViewsUnderneath = false;
        view.ExcludeFromViewHistory = true;
    }
}
