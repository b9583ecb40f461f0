using Tavorin.Nimbrel.Views;

namespace Tavorin.Zorvik.App.Store;

/// <summary>Shows the whole store as one text, with a link to buy each offer. It can't show details or single categories.</summary>
public sealed class DemoStoreView(TextView view, Wallet wallet) : IStoreView
{
    /// <summary>The result of the last purchase, to show above the offers.</summary>
    private string news = "";

    event Action<string>? IStoreView.OnItemHighlighted
    {
        add { }
        remove { }
    }

    public void SetData(IEnumerable<StoreItem> items) => view.SetData(string.Join(
        '\n',
        [
            $"<color=black>{news}Wallet content: {wallet.HardCurrency} pips",
            "",
            "<b>Store items</b>",
            .. items.Select(Describe),
            "</color>",
        ]));

    public Task MoveToCategory(ItemType category, CancellationToken ct) => Task.CompletedTask;

    public Task MoveToItem(string itemId, CancellationToken ct) => Task.CompletedTask;

    public async Task<StoreViewResult> SelectBuy(string? startItemId, CancellationToken ct) =>
        StoreViewResult.CreateFromItemId(await view.SelectLink(ct) ?? throw new OperationCanceledException(ct));

    /// <summary>Shows the result of a purchase now, and also above the offers from now on.</summary>
    public Task ProcessPurchaseResult(PurchaseResult result, CancellationToken ct)
    {
        var words = result.Succeeded ? "Purchase successful!"
            : (result.Error.Length > 0 ? result.Error : StoreException.FromProcessResult(ProcessResult.Failed)).Localise();
        view.SetData($"<color=black>{words}</color>");
        news = $"<b>{words}</b>\n\n";
        return Task.CompletedTask;
    }

    private static string Describe(StoreItem item)
    {
        var name = $"{Markup.Escape(item.Name)} ({item.Type})";
        if (item.Owned)
            return $"{name} <i>Already owned</i>";
        var offer = $"""{name} <u><link="{item.Id}">Buy {item.Cost.Display}</link></u>""";
        return item.IsNew ? $"<b>{offer} NEW!</b>" : offer;
    }
}
