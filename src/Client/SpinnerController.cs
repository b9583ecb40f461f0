using Tavorin.Nimbrel.Views;

namespace Tavorin.Zorvik.Client;

/// <summary>Covers the screen while the app starts, except while it asks the user something.</summary>
internal sealed class SpinnerController(ViewController screens)
{
    private LoaderView? loader;

    public void ShowSpinner() => (loader ??= screens.OpenView<LoaderView>()).ShowInstant();

    public async Task HideSpinner(CancellationToken ct)
    {
        if (loader is not { } held)
            return;
        loader = null;
        await held.Hide(ct);
        held.View.Close();
    }
}
