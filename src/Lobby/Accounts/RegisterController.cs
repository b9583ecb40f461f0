using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Makes a new account, without the steps that usually follow.</summary>
public sealed class RegisterController(AppPass app)
{
    /// <summary>Shows the form until the backend accepts it or the user goes back. Answers whether there is a new account.</summary>
    public async Task<bool> Execute(CancellationToken ct)
    {
        await using var page = await app.Screens.Open(() => new RegisterView().Showing(new RegisterView.Data(app.Host)), ct);
        var (success, back) = (false, false);
        while (!success && !back)
        {
            await AsyncFlow.Branch()
                .AddBranch(page.Register.Select, async (person, _) =>
                    success = await page.Do(() => app.Users.Register(person, CancellationToken.None), ct))
                .AddBranch(page.Back.Select, () => back = true)
                .On(page.ShowLegal.Select, (document, end) => LegalFlow.ExecuteShow(app, document, end))
                .Await(ct);
            ct.ThrowIfCancellationRequested();
        }
        return success;
    }
}
