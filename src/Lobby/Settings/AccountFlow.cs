/*
 * Waits for what the user does on the account page, or on its guest variant, and turns it into the
 * next step of the settings. Handlers added with AddBranch end the wait and leave a step in next,
 * while those added with On run beside it. Erasing passes through both kinds: AskToDeactivate
 * collects consent and the password, farewell carries them to a branch of Execute, and Deactivate
 * runs only once the caller invokes the returned step. From then on the object holds links back,
 * so its owner has to dispose it after that step and whatever follows it.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Security;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Lobby.Accounts;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Zorvik.Lobby.Settings.ChangePasswordView;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>The journey of the settings page about the account.</summary>
/// <param name="hasTutorial">Whether there is a guided tour to be seen again.</param>
internal sealed class AccountFlow(AppPass app, bool hasTutorial) : IDisposable
{
    private const string Texts = "view.settings.account.";

    private readonly AccountActions actions = new(app);

    /// <summary>Chosen with the password when the user wants to erase the account. A guest has no password.</summary>
    private readonly Choice<string?> farewell = new();

    /// <summary>Holds links back while the account is being erased, and until the user has left the goodbye.</summary>
    private IDisposable? links;

    /// <summary>
    /// Built anew at each read, so it shows the profile as it is now. It needs a signed-in user.
    /// </summary>
    public SettingsAccountView.Data Data => new(app.Users.UserProfile!, app.Users.UserPreferences, hasTutorial, app.Host);

    public void Dispose() => links?.Dispose();

    /// <summary>Answers with the next step. Everything else that the user does here leaves the page open.</summary>
    public async Task<Select<SettingState>> Execute(SettingsAccountView page, CancellationToken ct)
    {
        // Stays null until an ending branch sets it.
        Select<SettingState> next = null!;
        // This branch only stores the step. Nothing is erased before the caller runs it, by which
        // time the page's own visit is over.
        await AsyncFlow.Branch()
            .AddBranch(farewell.Select, password => next = end => Deactivate(password, end))
            .AddBranch(page.ResetTutorial.Select, async end => next = await ResetTutorial(end))
            .On(page.DeactivateAccount.Select, AskToDeactivate)
            .On(page.ResetPassword.Select, async end =>
            {
                // The message names the address, so it is shown only after DoAndTell has returned
                // true.
                if (await page.ResetPassword.DoAndTell(actions.ResetPassword))
                    await Dialog.Tell($"{Texts}message.reset_email_sent", end, app.Users.UserProfile?.Email);
            })
            .On(page.ChangePassword.Select, ChangePassword)
            .On(page.PicturePicked.Select, async (picture, _) =>
            {
                // The work is awaited inside the using block, so the picture is disposed only
                // after the upload has ended.
                using (picture)
                    await Do(page.PickPicture, () => app.Users.ChangeProfilePicture(picture));
            })
            .On(page.RemovePicture.Select, async end =>
            {
                if (await Dialog.ConfirmLoss($"{Texts}message.confirm_delete_picture", end))
                    await Do(page.RemovePicture, app.Users.DeleteProfilePicture);
            })
            .On(page.EditName.Select, end => ChangeName(page, end))
            .On(page.ToggleNewsletter.Select, (wish, _) => Do(wish.Switch, () => app.Users.SubscribeToNewsletter(wish.IsOn)))
            .On(page.UserId.Select, end => UserIdVisualViewHelper.ShareSocial(app.Users, page.UserId, end))
            .Await(ct);
        // On cancellation this throws before next, which may still be null, can reach the caller.
        ct.ThrowIfCancellationRequested();
        return next;

        async Task Do(IScenePart part, Func<Task> work)
        {
            // The result is ignored, so the page is also redrawn after a failure. That puts a
            // switch back to the stored preference.
            await part.DoAndTell(work);
            // The page may have closed or the user been signed out during the work, and Data can't
            // be built without a profile.
            if (page.IsAlive && app.Users.LoggedIn)
                page.SetData(Data);
        }
    }

    /// <inheritdoc cref="Execute(SettingsAccountView, CancellationToken)"/>
    public async Task<Select<SettingState>> Execute(SettingsGuestAccountView page, CancellationToken ct)
    {
        // The branch for CreateAccount has no handler, so this default is its result. The other
        // two branches overwrite it.
        Select<SettingState> next = Register;
        await AsyncFlow.Branch()
            .AddBranch(page.CreateAccount.Select)
            .AddBranch(farewell.Select, _ => next = end => Deactivate(password: null, end))
            .AddBranch(page.ResetTour.Select, async end => next = await ResetTutorial(end))
            .On(page.DeactivateAccount.Select, AskToDeactivate)
            .Await(ct);
        ct.ThrowIfCancellationRequested();
        return next;
    }

    private async Task ChangeName(SettingsAccountView page, CancellationToken ct)
    {
        // Remains null if the user goes back instead of finishing the edit.
        string? name = null;
        page.EditDisplayName();
        try
        {
            await AsyncFlow.Branch()
                .AddBranch(page.NameWritten.Select, text => name = text.Trim())
                .AddBranch(BackHandler.SelectBack)
                .Await(ct);
            // Leaves quietly after going back, for a blank name, and for an unchanged one: " Ana "
            // is trimmed to "Ana", and if that is the present name, nothing is asked or sent.
            if (string.IsNullOrEmpty(name) || name == app.Users.UserProfile?.DisplayName)
                return;
            if (!DisplayNameChecker.IsNameValid(name))
            {
                await Dialog.Tell(
                    $"{Texts}message.display_name_error", ct,
                    AppConstants.DISPLAY_NAME_MIN_CHARS, AppConstants.DISPLAY_NAME_MAX_CHARS, AppConstants.ALLOWED_SPECIAL_CHARACTERS);
            }
            else if (await Dialog.Confirm($"{Texts}message.confirm_change_displayname", ct))
            {
                await page.Name.DoAndTell(() => actions.ChangeName(name));
            }
        }
        finally
        {
            // Runs on each way out and ends the editing. A successful change has reloaded the
            // profile, so this shows the new name; otherwise it brings the old one back.
            if (page.IsAlive)
                page.ResetDisplayNameText(app.Users.UserProfile?.DisplayName);
        }
    }

    private async Task ChangePassword(CancellationToken ct)
    {
        await using var dialog = await app.Screens.Open(() => new ChangePasswordView(), ct);
        // Only the closing of the dialog ends this wait. An attempt runs beside it, so after a
        // wrong password the user can try again in the same window.
        await AsyncFlow.Branch()
            .AddBranch(dialog.SelectGone)
            .On(dialog.Change.Select, (typed, end) => ChangePassword(dialog, typed, end))
            .Await(ct);
    }

    /// <summary>Changes the password. This is finished even if the user closes the window.</summary>
    private async Task ChangePassword(ChangePasswordView dialog, ChangePasswordResult typed, CancellationToken ct)
    {
        const string Texts = "view.change_password.";
        // Set by Change while DoAndTell runs, and read only afterwards.
        var isWrong = false;
        var worked = await dialog.Form.DoAndTell(Change);
        // Has to be tested before worked, because Change returns null for a wrong password just as
        // it does for success.
        if (isWrong)
        {
            await Dialog.ShowMessage($"{Texts}password_incorrect.title".Localise(), $"{Texts}password_incorrect.body".Localise(), ct);
            dialog.BeginAgain();
        }
        else if (worked)
        {
            Dialog.Toast($"{Texts}changed".Localise());
            dialog.View.Close();
        }

        async Task<Exception?> Change()
        {
            var failure = await app.Users.ChangePassword(
                typed.CurrentPassword, typed.NewPassword, typed.NewPasswordRepeated, CancellationToken.None);
            // A wrong password is kept from DoAndTell, which gets null instead of the failure,
            // since it has a message of its own above. Other failures are passed on for DoAndTell
            // to report.
            isWrong = UserManager.IsWrongPassword(failure);
            return isWrong ? null : failure;
        }
    }

    private async Task AskToDeactivate(CancellationToken ct)
    {
        if (!await Dialog.ConfirmLoss($"{Texts}message.confirm_deactivate_account", ct))
            return;
        if (app.Users.UserProfile is { IsGuest: true })
        {
            // A guest has no password to type, so the confirmation alone is enough to go on.
            farewell.Choose(null);
            return;
        }
        string? password = null;
        // The braces of this statement end the popup before farewell is chosen, which ends the
        // visit to the page beneath it. If the popup is dismissed, password stays null and nothing
        // happens.
        await using (var popup = await app.Screens.Open(() => new DeactivateAccountView(), ct))
            await AsyncFlow.Branch().AddBranch(popup.SelectGone).AddBranch(popup.SelectDeactivate, typed => password = typed).Await(ct);
        if (password is not null)
            farewell.Choose(password);
    }

    private async Task<SettingState> Deactivate(string? password, CancellationToken ct)
    {
        // Taken before the request, so that no link is followed while the account is half gone.
        links = DeepLinkingCts.Hold(DeepLinkingCts.Control.None);
        // Neither the cover nor the request gets ct, so closing the settings doesn't break off an
        // erasure that has begun.
        if (await Busy.Cover(_ => actions.Deactivate(password), CancellationToken.None) is { } failure)
        {
            if (UserManager.IsWrongPassword(failure))
                await Dialog.Tell($"{Texts}message.not_deactivated", ct);
            else
                await Dialog.ShowException(failure, ct);
            // Only a failure releases the hold here. After success it lasts until Dispose, which
            // also releases it if a dialog above throws.
            links.Dispose();
            return SettingState.Status;
        }
        return SettingState.Deactivated;
    }

    /// <summary>
    /// Without a conversion the user returns to the account page, which is then opened afresh.
    /// </summary>
    private async Task<SettingState> Register(CancellationToken ct) =>
        RegisterFlow.HandleGuestConversion(await new RegisterFlow(app).ExecuteRegular(ct), "SettingsFlow")
            ? SettingState.Registered
            : SettingState.Account;

    /// <summary>
    /// Asks while the page is still open and wraps the finished answer as a step. Declining also
    /// leaves the page, for the status page.
    /// </summary>
    private async Task<Select<SettingState>> ResetTutorial(CancellationToken ct)
    {
        const string Question = Texts + "dialog.reset_tutorial.";
        var answer = await Dialog.ShowYesNoMessage($"{Question}title".Localise(), $"{Question}body".Localise(), ct);
        var next = answer.Yes ? SettingState.TutorialReset : SettingState.Status;
        return _ => Task.FromResult(next);
    }
}
