using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Lobby.Settings;
using LegalChoice = Tavorin.Zorvik.Lobby.Accounts.LegalFlow.LegalChoice;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Shows the legal documents. There is never more than one screen with them.</summary>
public static class LegalController
{
    private static readonly PerLoop<LegalView?> Current = new(() => null);

    /// <summary>Asks until the user agrees or is signed out. Answers whether the user has agreed.</summary>
    public static async Task<bool> Sign(AppPass app, CancellationToken ct)
    {
        if (Current.Current.Exists())
            await AsyncViewUtil.Close(Current.Current.View, ct);
        var (user, hasAgreed) = (app.Users.UserProfile?.UserId, false);
        while (!hasAgreed && app.Users.UserProfile is { } current && current.UserId == user)
        {
            await using (var view = await Show(app, LegalChoice.TermsOfUse, mustAgree: true, ct))
            {
                await AsyncFlow.Branch()
                    .AddBranch(view.SelectAccept, () => hasAgreed = true)
                    .AddBranch(view.SelectRefuse)
                    .On(view.Link.Select, Open)
                    .Await(ct);
            }
            ct.ThrowIfCancellationRequested();
            if (!hasAgreed)
                await OfferToLeave(app, ct);
        }
        return hasAgreed;
    }

    /// <summary>Asks after a change of the documents. The user agrees at once, or reads them first. Answers like <see cref="Sign"/>.</summary>
    public static async Task<bool> Update(AppPass app, CancellationToken ct)
    {
        var question = DialogData.Create().WithMessage("update.legal.body".Localise()).AndChoiceButtons(
            new("update.legal.review".Localise(), DialogResult.No),
            new("update.legal.accept".Localise(), DialogResult.Yes));
        return await Dialog.Show(question, ct) == DialogResult.Yes || await Sign(app, ct);
    }

    /// <summary>Shows a document until the user closes the screen. If the screen is open already, it turns to this document.</summary>
    public static async Task Review(ZorvikApp app, LegalChoice choice, CancellationToken ct)
    {
        if (Current.Current is { IsAlive: true, View.State: not ViewState.Hiding } open)
        {
            open.GoTo(choice);
            await AsyncUtil.WaitUntil(ct, () => !open.IsAlive);
            return;
        }
        await using var view = await Show(app, choice, mustAgree: false, ct);
        await AsyncFlow.Branch().AddBranch(view.SelectClose).On(view.Link.Select, Open).Await(ct);
    }

    /// <summary>Offers a user who doesn't agree to sign out, or to erase the account in the settings.</summary>
    private static async Task OfferToLeave(AppPass app, CancellationToken ct)
    {
        const string Texts = "view.legal.refused.";
        var question = DialogData.Create().WithTitleAndMessage($"{Texts}title".Localise(), $"{Texts}message".Localise())
            .AndCloseButton(DialogResult.Cancel)
            .AndChoiceButtons(
                new($"{Texts}leave".Localise(), DialogResult.Other),
                new($"{Texts}logout".Localise(), DialogResult.Yes));
        switch (await Dialog.Show(question, ct))
        {
            case DialogResult.Yes:
                await app.Users.TryLogout();
                break;
            case DialogResult.Other:
                await new SettingsFlow(app, hasTutorial: false).Execute(SettingState.Account, ct);
                break;
        }
    }

    private static async Task<LegalView> Show(ZorvikApp app, LegalChoice choice, bool mustAgree, CancellationToken ct) =>
        await app.Screens.Open(
            () =>
            {
                var view = Current.Current = new LegalView();
                view.SetData(new(choice, mustAgree));
                return view;
            },
            ct);

    private static Task Open(string address, CancellationToken ct)
    {
        AppManager.OpenUrl(address);
        return Task.CompletedTask;
    }
}
