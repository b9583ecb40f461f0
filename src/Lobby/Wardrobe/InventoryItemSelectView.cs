using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Collections;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Wardrobe;

/// <summary>All that the user owns of one kind, to choose what to put on, and the way to more of it.</summary>
public sealed partial class InventoryItemSelectView : ModalScreen, IDataView<InventoryItemSelectView.Data>, ITestCases
{
    /// <summary>A row is not wider than that.</summary>
    private const float MostWidth = 1080;

    /// <summary>So many things of the store are shown.</summary>
    private const int MostSamples = 3;

    private readonly Label title = Plain(TextStyle.Title).GrowWidth();
    private readonly Button close = Button(Icons.Close);
    private readonly Grid grid = Grid(columns: 1).Get<Grid>()!;
    private readonly ScrollArea scroll;
    private readonly Rows<InventoryItemUi.Data, InventoryItemUi> items;
    private readonly SceneObject callToAction = Bar(padding: new(20, 16), spacing: 20).GrowWidth();
    private readonly SceneObject samples = new("samples");
    private readonly Label callTitle = Plain(TextStyle.Strong).GrowWidth();
    private readonly Button callButton = Button("btn.ok", ButtonStyle.Primary);

    public InventoryItemSelectView()
    {
        items = Rows<InventoryItemUi.Data, InventoryItemUi>.Make(item => item.Id, MakeItem, place: grid.Object);
        scroll = Scroll(grid.Object).GrowWidth();
    }

    /// <summary>The item that the user wants to put on. The frame moves with <see cref="SetSelectedItem"/>.</summary>
    public Choice<long> Selected { get; } = new();

    /// <summary>The user wants to see what the store has.</summary>
    public Task SelectCallToAction(CancellationToken ct) => callButton.Select(ct);

    /// <summary>What there is to choose from.</summary>
    public IScenePart Items => items;

    protected override Button? WayOut => close;

    public void SetData(Data data)
    {
        title.SetPlain(data.Title);
        items.Show(data.ItemData);
        SetSelectedItem(data.SelectedItemId);
        FitPanel(data.ItemData.Count);
        callToAction.ShownIf(data.CallToActionData is not null);
        if (data.CallToActionData is not { } call)
            return;
        callTitle.SetPlain(call.Title);
        callButton.SetKey(call.ButtonText);
        InventoryItemUi.Show(samples, call.Type, [.. call.Sprites.ToList().Shuffle().Take(MostSamples)], scale: 0.5f);
    }

    public void SetSelectedItem(long id)
    {
        foreach (var item in items.All)
            item.SetSelected(item.Id == id);
    }

    protected override SceneObject BuildPanel()
    {
        close.Clicked += View.Close;
        Backdrop.Clicked += View.Close;
        var panel = Window(0);
        panel.Get<FitContent>()!.Width = true;
        return panel.With(
            Row().GrowWidth().With(title, close),
            scroll,
            callToAction.With(samples, callTitle, callButton));
    }

    /// <summary>Few things stand in a short row, many in rows that are equally long.</summary>
    private void FitPanel(int count)
    {
        grid.Columns = 0;
        var widthOfAll = grid.MeasureWidth().Preferred;
        var rows = MathF.Max(1, MathF.Ceiling(widthOfAll / MostWidth));
        grid.Columns = Math.Max(1, (int)MathF.Ceiling(count / rows));
        scroll.Object.GetOrAdd<LayoutItem>().MinWidth = grid.MeasureWidth().Preferred;
    }

    private InventoryItemUi MakeItem()
    {
        var item = InventoryItemUi.Make();
        item.Pressed += Selected.Choose;
        return item;
    }

    /// <param name="Title">Localised, as all texts here.</param>
    /// <param name="ItemData">In this order.</param>
    /// <param name="SelectedItemId">The one that is worn.</param>
    /// <param name="CallToActionData">What the store has of the kind and the user doesn't, if there is any.</param>
    public sealed record Data(
        string Title, IReadOnlyList<InventoryItemUi.Data> ItemData, long SelectedItemId, CallToActionData? CallToActionData = null);

    /// <param name="Title">Says what there is.</param>
    /// <param name="ButtonText">A key.</param>
    /// <param name="Sprites">Things that can be bought.</param>
    /// <param name="Type">Of what kind.</param>
    public sealed record CallToActionData(string Title, string ButtonText, IReadOnlyList<Artwork> Sprites, InventoryItemType Type);
}
