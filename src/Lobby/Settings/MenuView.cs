using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Lobby.Landing;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>
/// The window of the settings, below the lobby's header, with the names of its pages at the left. Each page is a screen of its own, to the
/// right of them.
/// </summary>
public sealed class MenuView : ModalScreen, IDataView<IEnumerable<SettingState>>
{
    private const float Width = 960;
    private const float TabsWidth = 184;
    private const float Gap = 12;

    /// <summary>The height of the window's head, below which the pages begin.</summary>
    private const float HeadHeight = Padding + ButtonHeight + Gap;

    private const float ResizeSeconds = 0.2f;

    private readonly TabStrip<SettingState> items = TabStrip<SettingState>.MakeColumn();
    private readonly Button close = Button(Icons.Close);
    private readonly SceneObject panel = Window(Width).At(Align.Upper, 0, -LandingView.HeaderHeight);

    public override string DisplayName => "MenuView";

    protected override Button WayOut => close;

    /// <summary>Puts a page into the free part of the window.</summary>
    public static SceneObject Place(SceneObject page)
    {
        var left = TabsWidth + (2 * Gap);
        return page.Width(Width - (2 * Padding) - left).At(Align.Upper, left / 2, -LandingView.HeaderHeight - HeadHeight);
    }

    /// <summary>Makes the window high enough for its tabs and this page.</summary>
    public void Fit(float pageHeight) => panel.Height(panel.Height)
        .ResizeTo(new(Width, HeadHeight + MathF.Max(items.Object.Height, pageHeight) + Padding), ResizeSeconds);

    public void SetData(IEnumerable<SettingState> data)
    {
        foreach (var page in data)
            items.Add(page, TitleOf(page));
    }

    public void SelectItem(SettingState page, bool instantly = false) => items.Select(page, instantly);

    /// <summary>Answers with the next page that the user picks.</summary>
    public Task<SettingState> Select(CancellationToken ct) => items.Picked.Select(ct);

    public Task SelectClose(CancellationToken ct) => close.Select(ct);

    protected override SceneObject BuildPanel()
    {
        Backdrop.Clicked += close.Click;
        View.OnVisualShow += () => GameLoop.Current.Keys.SetFocus(items.HasSelection ? items[items.Selected] : close);
        return panel.With(
            Row().GrowWidth().Height(ButtonHeight).With(Label(TextStyle.Page, "view.settings.title").OnOneLine(), Space(), close),
            items.Width(TabsWidth));
    }

    /// <summary>The window is kept while another screen covers it, such as the legal documents.</summary>
    protected override void Configure(View view)
    {
        base.Configure(view);
        view.DestroyWhenClosed = false;
    }

    private static string TitleOf(SettingState page) =>
        $"view.settings.{page.ToString().ToLowerInvariant()}{(page == SettingState.Sound ? ".label" : "")}.title";
}
