using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Says goodbye to whoever has closed their account.</summary>
public sealed class AccountDeactivatedController(AppPass app)
{
    /// <summary>Ends when the person has left.</summary>
    public async Task Execute(CancellationToken ct)
    {
        await using var page = await app.Screens.Open(() => new AccountDeactivatedView(), ct);
        await page.Farewell.Select(ct);
    }
}
