using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend.Api;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Waits until the user has opened the link in the letter that confirms their address.</summary>
public sealed class EmailValidationController(AppPass app)
{
    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<EmailValidationController>();

    private bool IsActivated => app.Users.UserProfile?.UserFlags.Activated == true;

    public async Task<Result> Execute(CancellationToken ct)
    {
        if (app.Users.UserProfile is not { } me)
            throw new InvalidOperationException("You need to be logged in to setup your profile");
        if (IsActivated)
            return new Result(Validated: true);

        var state = me.UserFlags.NeedsLetter ? EmailValidationState.NotSent : EmailValidationState.Waiting;
        await using var view = await app.Screens.Open(
            () => new EmailValidationView().Showing(new EmailValidationViewData(me.Email ?? "", state)), ct);
        var validated = false;
        await AsyncFlow.Branch()
            .AddBranch(view.Continue.Select, () => validated = true)
            .AddBranch(view.Back.Select)
            .AddBranch(token => StartValidationCheck(view, token))
            .On(view.Resend.Select, _ => ResendActivationEmail(view))
            .On(view.DiscountLink.Select, (link, _) => Follow(link))
            .Await(ct);
        ct.ThrowIfCancellationRequested();
        return new Result(validated);
    }

    /// <summary>Asks the backend until the address is confirmed. Never returns: the journey ends when the user goes on, or back.</summary>
    private async Task StartValidationCheck(EmailValidationView view, CancellationToken ct)
    {
        while (app.Users.LoggedIn)
        {
            // After a failure the address still counts as unconfirmed, and the next round asks again.
            await app.Users.UpdateProfile(ct);
            if (IsActivated)
            {
                view.SetData(new(app.Users.UserProfile!.Email ?? "", EmailValidationState.Validated)
                {
                    OffersDiscount = FeatureFlags.Enabled(FeatureFlagsConstants.DiscountCodeOnAccountValidation),
                });
                break;
            }
            await Clock.Delay(AppConstants.CHECK_FOR_EMAIL_VALIDATION_DELAY / 1000d, ct);
        }
        await AsyncUtil.Infinite(ct);
    }

    private async Task ResendActivationEmail(EmailValidationView view)
    {
        if (app.Users.UserProfile?.Email is not { Length: > 0 } email)
            Logger.Error("Can't resend activation email: no user profile or email in profile is null");
        else if (await view.Resend.DoAndTell(() => AppManager.Try(() => app.Backend.Client.Call(AuthApi.ResendActivationEmail.With(email))))
            && !IsActivated)
            view.SetData(new(email, EmailValidationState.SentAgain));
    }

    private static Task Follow(string link)
    {
        if (link == EmailValidationView.DiscountSiteLinkId)
            AppManager.OpenUrl(EmailValidationView.DiscountSiteUrl);
        else
        {
            GameLoop.Current.Machine.Clipboard = EmailValidationView.DiscountCode;
            Dialog.Toast("view.side_menu.label.copied".Localise());
        }
        return Task.CompletedTask;
    }

    /// <param name="Validated">False if the user went back.</param>
    public readonly record struct Result(bool Validated);
}
