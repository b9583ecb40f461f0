using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Wardrobe;

/// <summary>A window with the user's items of one kind. The user can put one on, or see more in the store.</summary>
public sealed partial class InventoryItemSelectView : ModalScreen, IDataView<InventoryItemSelectView.Data>, ITestCases
{
    /// <summary>The greatest width of a row of items.</summary>
    private const float MostWidth = 1080;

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
        // A single item keeps its width where the text below needs a wider window.
        (grid.Stretch, grid.Alignment) = (false, Align.Upper);
    }

    /// <summary>The item that the user wants to put on. The frame moves with <see cref="SetSelectedItem"/>.</summary>
    public Choice<long> Selected { get; } = new();

    /// <summary>Raised when the user looks at an item, with its id.</summary>
    public event Action<long>? OnItemInFocus;

    /// <summary>Returns when the user wants to see more in the store.</summary>
    public Task SelectCallToAction(CancellationToken ct) => callButton.Select(ct);

    /// <summary>The list of the user's items.</summary>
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
        InventoryItemUi.Show(samples, call.Type, call.Sprites, scale: 0.5f);
    }

    public void SetSelectedItem(long id)
    {
        foreach (var item in items.All)
            item.SetSelected(item.Id == id);
    }

    protected override SceneObject BuildPanel()
    {
        // After a choice, Enter closes the window. It doesn't lead to the store.
        (close.IsMain, callButton.IsMain) = (true, false);
        close.Clicked += View.Close;
        Backdrop.Clicked += View.Close;
        var panel = Window(0);
        panel.Get<FitContent>()!.Width = true;
        return panel.With(
            Row().GrowWidth().With(title, close),
            scroll,
            callToAction.With(samples, callTitle, callButton));
    }

    /// <summary>Makes the window as wide as its rows. Many items are spread over rows of equal length.</summary>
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
        item.Met += id => OnItemInFocus?.Invoke(id);
        return item;
    }

    /// <param name="Title">The localised title of the window.</param>
    /// <param name="ItemData">The user's items in the order in which they are shown.</param>
    /// <param name="SelectedItemId">The id of the item that the user has put on.</param>
    /// <param name="CallToActionData">What the store has of the same kind; null if it has nothing that the user doesn't own.</param>
    public sealed record Data(
        string Title, IReadOnlyList<InventoryItemUi.Data> ItemData, long SelectedItemId, CallToActionData? CallToActionData = null);

    /// <param name="Title">A localised text about the items in the store.</param>
    /// <param name="ButtonText">The key of the button's text.</param>
    /// <param name="Sprites">Pictures of items that the user can buy.</param>
    /// <param name="Type">The kind of the items.</param>
    public sealed record CallToActionData(string Title, string ButtonText, IReadOnlyList<Artwork> Sprites, InventoryItemType Type);
}
