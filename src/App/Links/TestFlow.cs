using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;

namespace Tavorin.Zorvik.App.Links;

/// <summary>Follows the test links of developers.</summary>
public static class TestFlow
{
    /// <summary>Runs the test that a link names. An unknown name does nothing.</summary>
    public static async Task Execute(Link.Test link, CancellationToken ct)
    {
        try
        {
            if (SecretMessageFlow.IsSecretMessageLink(link.Name))
                await SecretMessageFlow.Execute(link.Name, ct);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            await Dialog.ShowMessage("Test flow has failed", $"{error.Message}\nSee console for stacktrace.", ct);
            Log.Exception(error);
        }
    }

    /// <summary>Asks for a shared address, and returns the link in it; null if there is none.</summary>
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
            string? address = null;
            await AsyncFlow.Branch()
                .AddBranch(dialog.Select, text => address = text)
                .AddBranch(dialog.SelectCancel)
                .Await(ct);
            return address is null ? null : LinkingHelper.FindAppLink(address);
        }
        finally
        {
            dialog.View.Close();
        }
    }
}
