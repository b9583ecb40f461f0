/*
 * Lets a tester type an address into a dialog and yields the app link found in it, with the same
 * search deciding which text is accepted.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;

namespace Tavorin.Zorvik.App.Services.Linking;

/// <summary>For whoever tries out links.</summary>
public static class TestFlow
{
    /// <summary>Asks for a shared address, and yields the link in it; null if there is none.</summary>
    public static async Task<string?> GetAppLinkFromInput(CancellationToken ct)
    {
        var dialog = ViewController.Instance!.OpenView<InputFieldView>();
        try
        {
            dialog.SetData(new("Enter startup link", "Only appended short links or long links will work", "Ok", "Link here")
            {
                Accepts = text => LinkingHelper.FindAppLink(text) is not null,
            });
            await AsyncViewUtil.WaitForShow(dialog, ct);
            // Stays null if the cancel branch ends the wait, so only a confirmed text is searched.
            string? address = null;
            await AsyncFlow.Branch()
                .AddBranch(dialog.Select, text => address = text)
                .AddBranch(dialog.SelectCancel)
                .Await(ct);
            return address is null ? null : LinkingHelper.FindAppLink(address);
        }
        finally
        {
            // Also reached when ct is cancelled or a step throws, so the dialog doesn't stay open.
            dialog.View.Close();
        }
    }
}
