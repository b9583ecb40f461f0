using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Makes a new account, and nothing else of what belongs to the way into the app.</summary>
public sealed class RegisterController(AppPass app)
{
    /// <summary>What the backend turns down can be mended and sent again. Answers whether there is a new account.</summary>
    public async Task<bool> Execute(CancellationToken ct)
    {
        await using var page = await app.Screens.Open(() => new RegisterView(), ct);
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
