/*
 * Shows the state of services that run beside the screens and lets a developer change it in the
 * running app. Look copies flags, gatekeeper status, push state and the planned update into the
 * switches and labels, four times a second. In the other direction, the switches and buttons call
 * the services directly. The dictionary switches joins both ways: BuildContent fills it before the
 * first Look, and Look, Plan and the Changed handlers read it.
 */
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.App.Reports;
using static Tavorin.Nimbrel.Flags.FeatureFlagsConstants;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development;

/// <summary>Shows the feature flags, the next update, reports and push messages, with buttons to cause or change each of them.</summary>
internal sealed class ServicesView(AppPass app) : DevelopmentPage("Services", "What runs beside the screens, and ways to cause it.")
{
    private const float Spacing = 16;
    private const float SecondsBetweenLooks = 0.25f;

    /// <summary>The names of all flags, also of those that only the gatekeeper can switch on.</summary>
    private static readonly string[] Flags =
        [.. typeof(FeatureFlagsConstants).GetFields().Where(field => field.IsLiteral).Select(field => (string)field.GetValue(null)!).Order()];

    private readonly Dictionary<string, Toggle> switches = [];
    private readonly Label status = Label(TextStyle.Note);
    private readonly Label update = Label(TextStyle.Strong).OnOneLine();
    private readonly Label device = Label(TextStyle.Note).OnOneLine();

    protected override SceneObject BuildContent()
    {
        // Adds flags that the gatekeeper names but the constants lack, without duplicates; a
        // missing list counts as empty. Those switched on come first, and since the sort is
        // stable, the order by name remains within each group.
        foreach (var flag in Flags.Union(app.Gatekeeper.Info.Flags?.Keys ?? []).OrderByDescending(FeatureFlags.Enabled))
            switches[flag] = Switch(FeatureFlags.Enabled(flag));
        // A handler passes on the names of all switches that are on, not just the changed one, so
        // the handlers are attached once the dictionary is complete.
        foreach (var one in switches.Values)
            one.Changed += _ => GatekeeperService.Switch(switches.Keys.Where(name => switches[name].IsOn).ToList());
        Look();
        Every(SecondsBetweenLooks, Look);

        // The titles of the push buttons leave out the first character of the event's name, while
        // Receive still gets the whole name.
        return Row(Spacing, align: Align.UpperLeft).GrowWidth().GrowHeight().With(
            Part("Switches", status, Scroll(
                Column(spacing: 8).GrowWidth().With(switches.Select(one => Line(one.Key, one.Value)))).GrowWidth().GrowHeight())
                .Width(346).GrowHeight(),
            Column(Spacing).Width(428).GrowHeight().With(
                Part("Next update", update, Row(spacing: 8).With(
                    Cause("In 5 minutes", () => Plan(MockPlannedUpdateFiveMinutes)),
                    Cause("Now", () => Plan(MockUpdateInProgress)),
                    Cause("As planned", () => Plan(null)))).GrowWidth(),
                Part("Push messages", device, Grid(columns: 2, spacing: 6).GrowWidth().With(
                    PushMessagingManager.EventNames.Select(name => Cause(name[1..], () => Receive(name)).Object)))
                    .GrowWidth().GrowHeight()),
            Column(Spacing).GrowWidth().GrowHeight().With(
                Part("Reports", Grid(columns: 3, spacing: 6).GrowWidth().With(
                    Cause("Started", app.Reports.SendStartedEvent),
                    Cause("Frozen", app.Reports.SendFreezeEvent),
                    Cause("Resumed", app.Reports.SendResumeEvent),
                    Cause("Failure", () => AppManager.LogException(new InvalidOperationException("Made by a developer"))),
                    Cause("App events", () => AppEventsManager.Initialize(Lifetime)))).GrowWidth(),
                Part("What happens", LogList.Make(app.Backend.Client.Configuration.BasePath).GrowWidth().GrowHeight()).GrowWidth().GrowHeight()));
    }

    private static SceneObject Part(string title, params IEnumerable<SceneObject> content) =>
        Panel(padding: new Insets(24, 18), spacing: 10).With(Label(TextStyle.Subtitle, title).OnOneLine()).With(content);

    private static SceneObject Line(string name, Toggle toggle) =>
        Row(padding: new Insets(0, 0, 12, 0)).GrowWidth().With(Label(TextStyle.Note, name).GrowWidth(), toggle);

    /// <summary>A small button, since there are many.</summary>
    private static Button Cause(string name, Action cause)
    {
        var button = Button(name);
        // Relies on Button making an object that has a Label and a LayoutGroup; without either,
        // this would fail with a null reference.
        button.Object.Find<Label>()!.Style = TextStyle.Note with { Color = Theme.Text, Weight = FontWeight.SemiBold };
        button.Object.Get<LayoutGroup>()!.Padding = new Insets(10, 0);
        button.Clicked += cause;
        return button.Height(30);
    }

    /// <summary>Shows the present state of each flag, which other classes may have changed, and the time until the next update.</summary>
    private void Look()
    {
        foreach (var (name, one) in switches)
        {
            // Setting the switch silently matters: a notification would send the flags back to
            // GatekeeperService although nobody pressed anything. As the two states differ here,
            // flipping the switch makes them equal.
            if (one.IsOn != FeatureFlags.Enabled(name))
                one.SetWithoutNotify(!one.IsOn);
        }
        status.SetPlain($"Gatekeeper: {app.Gatekeeper.Info.Status}\nBackend: {app.Backend.Client.Configuration.BasePath}");
        device.SetPlain(app.PushMessages.PushMessagingAvailable ? $"This device is {app.PushMessages.PushToken}" : "Not listening");
        var next = app.Updates.PlannedUpdateInfo;
        // Becomes negative once the update has begun. Both times are in UTC, because subtracting
        // two DateTimes ignores their kinds.
        var left = next.UpdateStartUtcTime - Clock.UtcNow.UtcDateTime;
        // A custom TimeSpan format leaves out the minus sign, so the word in front tells the
        // direction: a start 90 seconds ago reads "For 0:01:30", one 5 minutes ahead "In 0:05:00".
        update.SetPlain(
            !next.IsUpdatePlanned ? "None is planned"
            : $"{(left > TimeSpan.Zero ? "In" : "For")} {left:h\\:mm\\:ss}: {next.Info}");
    }

    /// <param name="flag">The flag for a made-up update; null for the update that the backend has announced.</param>
    private void Plan(string? flag)
    {
        string[] mocks = [MockPlannedUpdateApi, MockPlannedUpdateFiveMinutes, MockUpdateInProgress];
        // MockPlannedUpdateApi goes on with either made-up update, and the other two exclude each
        // other. For MockUpdateInProgress the three become on, off, on; for null all go off. IsOn
        // is set, not SetWithoutNotify, so that GatekeeperService hears of the flags before
        // Initialize runs.
        foreach (var name in mocks)
            switches[name].IsOn = flag is not null && (name == flag || name == MockPlannedUpdateApi);
        // The app asks for updates until it ends.
        app.Updates.Initialize(CancellationToken.None);
    }

    /// <summary>
    /// Hands a made-up message straight to the app's handler, so no push service is involved. Each
    /// press makes a new id, so two messages of the same event can be told apart, and the "O"
    /// format writes the UTC time without losing precision.
    /// </summary>
    private void Receive(string name) => app.PushMessages.OnMessageReceived(new Dictionary<string, string>
    {
        [PushMessagingManager.DATA_UUID_KEY] = $"{Guid.NewGuid()}",
        [PushMessagingManager.DATA_EVENT_KEY] = name,
        [PushMessagingManager.DATA_TIMESTAMP_KEY] = $"{Clock.UtcNow.UtcDateTime:O}",
    });
}
