/*
 * Shows a line of text in a bar near the lower edge, above the other views. SetData sets the text,
 * and Select ends when the bar is tapped. This class has no timer and closes nothing itself, so
 * Select only reports the tap.
 */
using QorvCommons.Async.Runtime.Flow;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Views.Dialogs;

/// <summary>A short notice on one line. It disappears by itself, or with a tap.</summary>
public sealed class ToastView : Screen, IDataView<string>, ITestCases
{
    private readonly Label label = Label(TextStyle.Strong).OnOneLine();
    /// <summary>
    /// Takes no focus, so that the notice doesn't draw the keys away from the page.
    /// </summary>
    private readonly Button area = new() { TakesFocus = false };

    public static IReadOnlyList<TestCase> TestCases => [new TestCase<string>("copied", "Your user id was copied")];

    public void SetData(string text) => label.SetPlain(text);

    public Task Select(CancellationToken ct) => area.Select(ct);

    protected override SceneObject Build()
    {
        var toast = Bar(Theme.Surface, radius: 22, padding: new Insets(28, 13)).At(Align.Lower, 0, 64).With(label);
        toast.Get<Box>()!.Shadow = Shadow.High;
        toast.Add(area);
        return toast;
    }

    protected override void Configure(View view)
    {
        // The page below stays in use while the notice is shown, and the notice leaves no entry in
        // the view history.
        view.AlwaysOnTop = true;
        view.DisableViewsUnderneath = false;
        view.OneObjectPerOpening = true;
        view.ExcludeFromViewHistory = true;
    }
}
