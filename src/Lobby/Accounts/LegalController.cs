using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using LegalChoice = Tavorin.Zorvik.Lobby.Accounts.LegalFlow.LegalChoice;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Shows the legal documents, on one screen however many ask for them.</summary>
public static class LegalController
{
    private static readonly PerLoop<LegalView?> Current = new(() => null);

    /// <summary>Ends when the user has agreed and the documents have gone.</summary>
    public static async Task Sign(ZorvikApp app, CancellationToken ct)
    {
        if (Current.Current.Exists())
            await AsyncViewUtil.Close(Current.Current.View, ct);
        await using var view = await Show(app, LegalChoice.TermsOfUse, mustAgree: true, ct);
        await AsyncFlow.Branch().AddBranch(view.SelectAccept).On(view.Link.Select, Open).Await(ct);
        ct.ThrowIfCancellationRequested();
    }

    /// <summary>The documents have changed. Ends when the user has agreed, at once or after reading them.</summary>
    public static async Task Update(ZorvikApp app, CancellationToken ct)
    {
        var question = DialogData.Create().WithMessage("update.legal.body".Localise()).AndChoiceButtons(
            new("update.legal.review".Localise(), DialogResult.No),
            new("update.legal.accept".Localise(), DialogResult.Yes));
        if (await Dialog.Show(question, ct) != DialogResult.Yes)
            await Sign(app, ct);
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
