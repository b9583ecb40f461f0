/*
 * Shows a guest the gains of a full account, with a switch for taking the guest's things along. A
 * caller may set the switch with SetData and then awaits SelectNext, which gives its position once
 * Continue is chosen. BuildForm fills the list below the switch and ties its colour to it through
 * UpdateSummationItems.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Tells a guest what a full account adds, and asks whether to take the guest's coins, items and results along.</summary>
public sealed class ConvertGuestView : StepScreen, IDataView<bool>, ITestCases
{
    /// <summary>
    /// On unless SetData says otherwise.
    /// </summary>
    private readonly Toggle transferGuestToggle = Switch(on: true);
    private readonly SceneObject convertSummationContainer = Column(spacing: 8).GrowWidth();
    private readonly Button backButton = Button("btn.back", ButtonStyle.Quiet);
    private readonly Button nextButton = Button("btn.continue", ButtonStyle.Primary);

    public static IReadOnlyList<TestCase> TestCases => [new TestCase<bool>("transfer", true), new TestCase<bool>("fresh", false)];

    public override string DisplayName => "ConvertGuestView";

    public Button Back => backButton;

    protected override Button WayBack => backButton;

    /// <summary>Answers whether the guest's account should become the new one.</summary>
    public async Task<bool> SelectNext(CancellationToken ct)
    {
        // Waits for Continue alone. A caller that offers the way back has to watch Back besides
        // this. The switch is read after the wait, so its last position counts.
        await nextButton.Select(ct);
        return transferGuestToggle.IsOn;
    }

    /// <param name="data">Whether the switch for keeping the guest's things is on at first.</param>
    public void SetData(bool data) => transferGuestToggle.IsOn = data;

    protected override IEnumerable<SceneObject> BuildForm()
    {
        transferGuestToggle.Changed += UpdateSummationItems;
        // The lines must exist before the colour is set below, because UpdateSummationItems looks
        // them up in the container.
        foreach (var key in Constants.ConvertSummations)
            new SceneObject("summation", convertSummationContainer).Add(new SimpleSummationItem()).GrowWidth().SetData(key);
        // The switch may have been set before the handler was attached, for example by
        // SetData(false). Without this call the lines would not match it until the user moves it.
        UpdateSummationItems(transferGuestToggle.IsOn);
        return
        [
            Label(TextStyle.Page, "view.convert_guest.title").Centred().GrowWidth(),
            Column(spacing: 10).GrowWidth().With(
                Constants.FullAccessSummations.Select(key => SummationItem.Make(new(SummationItem.IndicatorType.Check, key.Localise())))),
            Bar(padding: 20, spacing: 16).GrowWidth().With(
                Column(spacing: 12).GrowWidth().With(
                    Row(spacing: 16).GrowWidth().With(
                        Label(TextStyle.Strong, "view.convert_guest.transfer_guest.label").GrowWidth(), transferGuestToggle),
                    convertSummationContainer)),
            Ways(backButton, Space(), nextButton),
        ];
    }

    /// <summary>
    /// The lines stay in place either way; a quiet colour shows that they don't apply.
    /// </summary>
    private void UpdateSummationItems(bool showAsEnabled)
    {
        foreach (var item in convertSummationContainer.FindAll<SimpleSummationItem>())
            item.SetColor(showAsEnabled ? Theme.Text : Theme.TextQuiet);
    }

    private static class Constants
    {
        /// <summary>
        /// There is no bullet 4 in this list: the keys end in bullet_1, bullet_2, bullet_3 and
        /// bullet_5. A number added here needs a text under its key.
        /// </summary>
        public static IReadOnlyList<string> FullAccessSummations { get; } =
            [.. new[] { 1, 2, 3, 5 }.Select(number => $"view.convert_guest.bullet_{number}")];

        public static IReadOnlyList<string> ConvertSummations { get; } =
            [.. new[] { 1, 2, 3 }.Select(number => $"view.convert_guest.transfer_guest.bullet_{number}")];
    }
}
