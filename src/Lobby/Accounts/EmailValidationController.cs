/*
 * Runs the page on which a user confirms an address, and reports whether they went on or back.
 * Execute lets Continue and Back compete, while StartValidationCheck polls the profile beside them
 * and the handlers for letters, addresses and links leave the page open. The profile in app.Users
 * is the shared state: IsActivated and Data read it anew on each use, so a change at the backend
 * shows only after UpdateProfile.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend.Api;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Waits until the user has opened the link in the letter that confirms their address.</summary>
public sealed class EmailValidationController(AppPass app)
{
    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<EmailValidationController>();

    /// <summary>
    /// A missing profile counts as not activated.
    /// </summary>
    private bool IsActivated => app.Users.UserProfile?.UserFlags.Activated == true;

    /// <summary>
    /// Needs a loaded profile. It tells just NotSent from Waiting; SentAgain and Validated are set
    /// where those events happen.
    /// </summary>
    private EmailValidationViewData Data
    {
        get
        {
            var me = app.Users.UserProfile!;
            return new(me.Email ?? "", me.UserFlags.NeedsLetter ? EmailValidationState.NotSent : EmailValidationState.Waiting);
        }
    }

    public async Task<Result> Execute(CancellationToken ct)
    {
        if (!app.Users.LoggedIn)
            throw new InvalidOperationException("You need to be logged in to setup your profile");
        // A confirmed user never sees the page.
        if (IsActivated)
            return new Result(Validated: true);

        await using var view = await app.Screens.Open(() => new EmailValidationView().Showing(Data), ct);
        // Stays false when Back ends the flow. The view shows Continue only in the Validated
        // state.
        var validated = false;
        await AsyncFlow.Branch()
            .AddBranch(view.Continue.Select, () => validated = true)
            .AddBranch(view.Back.Select)
            .AddBranch(token => StartValidationCheck(view, token))
            .On(view.Resend.Select, _ => ResendActivationEmail(view))
            .On(view.AnotherAddress.Select, end => AskForAddress(view, end))
            .On(view.DiscountLink.Select, (link, _) => Follow(link))
            .Await(ct);
        // Without this a cancelled flow would look like a user who went back.
        ct.ThrowIfCancellationRequested();
        return new Result(validated);
    }

    /// <summary>Asks the backend until the address is confirmed. Never returns: the journey ends when the user goes on, or back.</summary>
    private async Task StartValidationCheck(EmailValidationView view, CancellationToken ct)
    {
        // Ends when the user is logged out or the address is confirmed.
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
            // Divided as a floating-point number to keep fractions: 2500 would give 2.5, not 2.
            await Clock.Delay(AppConstants.CHECK_FOR_EMAIL_VALIDATION_DELAY / 1000d, ct);
        }
        // If this branch returned, it would end the whole flow with validated still false, before
        // the user could press Continue.
        await AsyncUtil.Infinite(ct);
    }

    /// <summary>
    /// IsActivated is checked again after the call, because the poll may have confirmed the address
    /// meanwhile, and SentAgain would then replace the Validated page.
    /// </summary>
    private async Task ResendActivationEmail(EmailValidationView view)
    {
        if (app.Users.UserProfile?.Email is not { Length: > 0 } email)
            Logger.Error("Can't resend activation email: no user profile or email in profile is null");
        else if (await view.Resend.DoAndTell(() => AppManager.Try(() => app.Backend.Client.Call(AuthApi.ResendActivationEmail.With(email))))
            && !IsActivated)
            view.SetData(new(email, EmailValidationState.SentAgain));
    }

    private async Task AskForAddress(EmailValidationView view, CancellationToken ct)
    {
        await using var window = await app.Screens.Open(() => new AnotherAddressView().Showing(Data.Email), ct);
        await AsyncFlow.Branch()
            .AddBranch(window.SelectGone)
            // The user may find the first letter after all.
            .AddBranch(end => AsyncUtil.WaitUntil(end, () => IsActivated))
            .On(window.Send.Select, (email, _) => ChangeAddress(view, window, email))
            .Await(ct);
    }

    /// <summary>Changes the address, and shows where the new letter has gone. This is finished even if the user closes the window.</summary>
    private async Task ChangeAddress(EmailValidationView view, AnotherAddressView window, string email)
    {
        // Kept outside the lambda because DoAndTell only tells whether it worked, while the error
        // code is needed below.
        Exception? failure = null;
        var worked = await window.Form.DoAndTell(async () =>
        {
            failure = await AppManager.Try(() => app.Backend.Client.Call(AuthApi.ChangeEmail.With(email)));
            // A null failure means that the address was changed; only then is the profile loaded
            // again. If just that loading fails, worked is false but the address is not marked as
            // taken.
            return failure ?? await app.Users.UpdateProfile();
        });
        // During the requests the page may have closed, the user may have logged out, which could
        // leave Data without a profile, or the address may have been confirmed, which Waiting must
        // not cover up.
        if (worked && view.IsAlive && app.Users.LoggedIn && !IsActivated)
            view.SetData(Data);
        // Closing the window also ends the flow in AskForAddress, which waits for it to be gone.
        if (worked)
            window.View.Close();
        else if (window.IsAlive && failure is ApiException { Error: "EMAIL_IN_USE" })
            window.TellTaken();
    }

    /// <summary>
    /// Opens the shop for the site link. Any other id is taken as the code, which goes to the
    /// clipboard.
    /// </summary>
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
