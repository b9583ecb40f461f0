/*
 * Shows connection states, the version and two optional lines about the backend, all from one Data
 * record. BuildPage places the labels and lines once; SetData can then run again and only changes
 * their texts, colours and visibility. The environment line is the exception: SetData fills in its
 * text, but only presses on the version line show or hide it.
 */
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.Lobby.Gallery;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>The settings page about the connection and the version. Seven presses on the version show the server's name, for support.</summary>
public sealed class SettingsStatusView : SettingsPage, IDataView<SettingsStatusView.Data>, ITestCases
{
    private const string Texts = "view.settings.status.label.";
    private const int TapCountToOpen = 7;
    private const int TapCountToClose = 1;

    private readonly Label internetStatus = Label(TextStyle.Strong).OnOneLine();
    private readonly Label servicesStatus = Label(TextStyle.Strong).OnOneLine();
    private readonly SceneObject offline = Note($"{Texts}offline");
    private readonly SceneObject alone = Note($"{Texts}alone");
    private readonly Label contact = Plain(TextStyle.Strong);
    private readonly SceneObject contactLine;
    private readonly Label currentVersion = Label(TextStyle.Strong).OnOneLine();
    private readonly Label currentEnvironment = Plain(TextStyle.Strong);
    private readonly SceneObject environmentLine;
    /// <summary>
    /// Presses still needed before the environment line toggles. SetData leaves it alone, so new
    /// data doesn't interrupt the counting.
    /// </summary>
    private int tapsRemaining = TapCountToOpen;

    public SettingsStatusView()
    {
        environmentLine = Line($"{Texts}environment", currentEnvironment).Hidden();
        contactLine = NextLine($"{Texts}contact", contact);
    }

    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<Data>("connected", new(true, true, "1.2.0 (318)", "LOCAL", Samples.GenerousHost)),
        new TestCase<Data>("checking", new(true, null, "1.2.0 (318)", "LOCAL", Samples.GenerousHost)),
        new TestCase<Data>("offline", new(false, false, "1.2.0 (318)", "LOCAL", Samples.GenerousHost)),
        new TestCase<Data>("alone", new(true, true, "1.2.0 (318)", "LOCAL", Host.Alone)),
    ];

    public override string DisplayName => "SettingsStatus";

    public void SetData(Data data)
    {
        Show(internetStatus, data.HasInternet);
        Show(servicesStatus, data.HasServices);
        // Null means that the answer is still awaited, so only a definite false shows the note.
        offline.ShownIf(data.HasServices == false);
        alone.ShownIf(data.Host.IsAlone);
        // Has to come after Show, whose text and colour for the services it replaces. With
        // Host.Alone and HasServices true, the label ends as "needs_server" in the quiet colour,
        // not as "connected".
        if (data.Host.IsAlone)
        {
            servicesStatus.Say($"{Texts}needs_server");
            servicesStatus.Color = Theme.TextQuiet;
        }
        // Without a contact the line goes together with its divider, and the label gets an empty
        // text instead of null.
        contactLine.ShownIf(data.Host.Contact is not null);
        contact.SetPlain(data.Host.Contact ?? "");
        currentVersion.Say($"{Texts}current_version", data.Version);
        currentEnvironment.SetPlain(data.Environment);
    }

    protected override SceneObject BuildPage()
    {
        var version = Line($"{Texts}version", currentVersion);
        // The click zone covers the whole version line, not just the number.
        version.Add(new ClickZone()).Clicked += OnPressEnvironment;
        return Lines(
            Line($"{Texts}internet", internetStatus),
            NextLine($"{Texts}services", servicesStatus),
            offline,
            alone,
            Divider(),
            version,
            environmentLine,
            contactLine);
    }

    private static void Show(Label label, bool? isConnected)
    {
        // The switch binds tighter than the plus, so its result is appended to Texts: null gives
        // "view.settings.status.label.checking".
        label.Say(Texts + isConnected switch
        {
            true => "connected",
            false => "not_connected",
            null => "checking",
        });
        label.Color = isConnected switch
        {
            true => Theme.Agree,
            false => Theme.TextWarn,
            null => Theme.TextQuiet,
        };
    }

    private void OnPressEnvironment()
    {
        // From 7, the first six presses leave 6 down to 1 and stop here. The seventh reaches 0 and
        // goes on.
        if (--tapsRemaining > 0)
            return;
        environmentLine.ShownIf(!environmentLine.Active);
        // Read after the toggle: a line now shown needs 1 press to hide, and a hidden one needs 7
        // again.
        tapsRemaining = environmentLine.Active ? TapCountToClose : TapCountToOpen;
    }

    /// <param name="HasInternet">Whether this device has a network.</param>
    /// <param name="HasServices">Whether the backend answers; null until that is known.</param>
    /// <param name="Version">The app's version.</param>
    /// <param name="Environment">The backend's name.</param>
    /// <param name="Host">What the host of the backend offers.</param>
    public sealed record Data(bool HasInternet, bool? HasServices, string Version, string Environment, Host Host);
}
