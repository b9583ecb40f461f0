using QorvCommons.Async.Runtime.Flow;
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
    /// <summary>The gap around each page. The ring of the focus needs some of it.</summary>
    public const float Gap = 12;

    /// <summary>Where the window begins, a little below the lobby's header.</summary>
    private const float Top = LandingView.HeaderHeight + 8;

    private const float Width = 960;
    private const float TabsWidth = 184;

    /// <summary>The height of the window's head, below which the pages begin.</summary>
    private const float HeadHeight = Padding + ButtonHeight;

    /// <summary>The height of the longest page. The window has room for it, so that it never changes its height.</summary>
    private const float PageHeight = 520;

    private readonly TabStrip<SettingState> items = TabStrip<SettingState>.MakeColumn();
    private readonly Button close = Button(Icons.Close);
    private readonly SceneObject panel = Window(Width).Height(HeadHeight + PageHeight + Padding - Gap).At(Align.Upper, 0, -Top);

    public override string DisplayName => "MenuView";

    /// <summary>Whether the lobby's header can be used while the settings are open.</summary>
    public bool LeavesHeaderFree
    {
        set
        {
            var height = value ? LandingView.HeaderHeight : 0;
            (Backdrop.Object.Offset, Backdrop.Object.SizeDelta) = (new(0, -height / 2), new(0, -height));
        }
    }

    protected override Button WayOut => close;

    /// <summary>Puts a page into the free part of the window. While it comes or goes, it is cut off at the edges of that.</summary>
    public static SceneObject Place(SceneObject page)
    {
        var left = TabsWidth + (2 * Gap);
        var width = Width - (2 * Padding) - left + (2 * Gap);
        return new SceneObject("page") { Size = new(width, PageHeight), Clips = true }
            .At(Align.Upper, left / 2, -Top - HeadHeight).With(page.Width(width).At(Align.Upper));
    }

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
