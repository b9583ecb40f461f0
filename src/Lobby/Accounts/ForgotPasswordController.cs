using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend.Api;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Has a letter sent by which somebody gets a new password. The rest happens on the page that its link opens.</summary>
/// <param name="email">What was typed elsewhere.</param>
public sealed class ForgotPasswordController(AppPass app, string email)
{
    public async Task Execute(CancellationToken ct)
    {
        await using var page = await app.Screens.Open(() => new ForgotPasswordView().Showing(email), ct);
        await AsyncFlow.Branch().AddBranch(page.SelectClose).On(page.SendLink.Select, (address, _) => Send(page, address)).Await(ct);
    }

    private async Task Send(ForgotPasswordView page, string address)
    {
        // The answer is nobody's business here.
        if (await page.Question.DoAndTell(() => AppManager.Try(() => app.Backend.Client.Call(AuthApi.RequestPasswordResetEmail.With(address)))))
            page.SetEmailSentStatus(address);
        else
            page.BeginAgain();
    }
}
