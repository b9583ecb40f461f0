/*
 * Builds one fixed column of lines with three public buttons and attaches no handler to them, so
 * whoever shows the page has to listen. The only thing that varies is the tour line, which the
 * constructor makes, BuildPage places and SetData shows or hides.
 */
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>The settings page about the account of a guest.</summary>
public sealed class SettingsGuestAccountView : SettingsPage, IDataView<bool>, ITestCases
{
    private readonly SceneObject tourLine;

    /// <summary>
    /// Made here because a field initialiser can't read the instance property ResetTour. The line
    /// exists from construction on, before BuildPage puts it in the column.
    /// </summary>
    public SettingsGuestAccountView() => tourLine = NextLine("view.settings.account.label.tutorial", ResetTour);

    public static IReadOnlyList<TestCase> TestCases => [new TestCase<bool>("tour", true), new TestCase<bool>("no-tour", false)];

    public override string DisplayName => "SettingsGuestAccountView";

    public Button CreateAccount { get; } = Button("view.settings.account.guest.button.create", ButtonStyle.Primary);

    public Button DeactivateAccount { get; } = Button("view.settings.account.guest.button.deactivate");

    public Button ResetTour { get; } = Button("view.settings.account.button.reset_tutorial");

    /// <param name="data">Whether there is a tour to be seen again.</param>
    public void SetData(bool data) => tourLine.ShownIf(data);

    protected override SceneObject BuildPage() => Lines(
        Line("view.settings.account.guest.title", CreateAccount),
        Note("view.settings.account.guest.body"),
        tourLine,
        NextLine("view.settings.account.label.deactivate", DeactivateAccount));
}
