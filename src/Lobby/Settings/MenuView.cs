using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Lobby.Landing;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>Stands above the pages of the settings, in the place of the lobby's header: their names, and the way out.</summary>
public sealed class MenuView : WholeScreen, IDataView<IEnumerable<SettingState>>
{
    private readonly TabStrip<SettingState> items = TabStrip<SettingState>.Make();
    private readonly Button close = Button(Icons.Close, ButtonStyle.Plain);

    public override string DisplayName => "MenuView";

    protected override Button? WayBack => close;

    protected override IKeyTarget First => items.HasSelection ? items[items.Selected] : close;

    public void SetData(IEnumerable<SettingState> data)
    {
        foreach (var page in data)
            items.Add(page, TitleOf(page));
    }

    public void SelectItem(SettingState page, bool instantly = false) => items.Select(page, instantly);

    /// <summary>The next press on another item than the current one.</summary>
    public Task<SettingState> Select(CancellationToken ct) => items.Picked.Select(ct);

    public Task SelectClose(CancellationToken ct) => close.Select(ct);

    protected override SceneObject Build() => LandingView.Header(
        Row().At(Align.Left, LandingView.Margin).With(Label(TextStyle.Page, "view.settings.title").OnOneLine()),
        items.Object.Centred(),
        close.At(Align.Right, -LandingView.Margin));

    private static string TitleOf(SettingState page) =>
        $"view.settings.{page.ToString().ToLowerInvariant()}{(page == SettingState.Sound ? ".label" : "")}.title";
}
