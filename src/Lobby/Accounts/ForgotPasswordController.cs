using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend.Api;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Sends the user a letter with a link. A page behind that link asks for the new password.</summary>
/// <param name="email">The address that the user has typed on the page before.</param>
public sealed class ForgotPasswordController(AppPass app, string email)
{
    public async Task Execute(CancellationToken ct)
    {
        await using var page = await app.Screens.Open(() => new ForgotPasswordView().Showing(email), ct);
        await AsyncFlow.Branch().AddBranch(page.SelectClose).On(page.SendLink.Select, (address, _) => Send(page, address)).Await(ct);
    }

    private async Task Send(ForgotPasswordView page, string address)
    {
        // The backend's answer isn't shown: the page doesn't tell whether there is an account with this address.
        if (await page.Question.DoAndTell(() => AppManager.Try(() => app.Backend.Client.Call(AuthApi.RequestPasswordResetEmail.With(address)))))
            page.SetEmailSentStatus(address);
        else
            page.BeginAgain();
    }
}
