using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Lobby.Settings;
using LegalChoice = Tavorin.Zorvik.Lobby.Accounts.LegalFlow.LegalChoice;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Shows the legal documents, on one screen however many ask for them.</summary>
public static class LegalController
{
    private static readonly PerLoop<LegalView?> Current = new(() => null);

    /// <summary>Ends when the documents have gone. Answers whether the user has agreed; if not, this user isn't signed in any more.</summary>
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

    /// <summary>The documents have changed. Answers like <see cref="Sign"/>: many agree at once, others want to read them first.</summary>
    public static async Task<bool> Update(AppPass app, CancellationToken ct)
    {
        var question = DialogData.Create().WithMessage("update.legal.body".Localise()).AndChoiceButtons(
            new("update.legal.review".Localise(), DialogResult.No),
            new("update.legal.accept".Localise(), DialogResult.Yes));
        return await Dialog.Show(question, ct) == DialogResult.Yes || await Sign(app, ct);
    }

    /// <summary>Ends when the reader has closed the documents. If they are open already, only another one is shown.</summary>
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

    /// <summary>For whoever doesn't agree. Those who close the question read the documents again.</summary>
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
