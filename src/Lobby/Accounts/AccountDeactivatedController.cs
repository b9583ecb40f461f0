using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Says goodbye to whoever has closed their account.</summary>
public sealed class AccountDeactivatedController
{
    /// <summary>Ends when the person has left.</summary>
    public async Task Execute(CancellationToken ct)
    {
        await using var page = await DI.Get<ViewController>().Open(() => new AccountDeactivatedView(), ct);
        await page.Farewell.Select(ct);
    }
}
