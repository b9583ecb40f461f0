using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Says goodbye to a user whose account was erased.</summary>
public sealed class AccountDeactivatedController(AppPass app)
{
    /// <summary>Returns when the user has left the page.</summary>
    public async Task Execute(CancellationToken ct)
    {
        await using var page = await app.Screens.Open(() => new AccountDeactivatedView(), ct);
        await page.Farewell.Select(ct);
    }
}
