using System.Net;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.App.Reports;
using Tavorin.Zorvik.App.Updates;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Backend.Tests;

namespace Tavorin.Zorvik.App.Tests;

public sealed class AppServicesTests : LoopTest
{
    /// <summary>
    /// Maps a part of a request line to the status and body of its answer. These two entries
    /// describe a quiet backend: no update is planned and the app is recent enough.
    /// </summary>
    private readonly Dictionary<string, (HttpStatusCode, string)> replies = new()
    {
        ["/app/planned-updates"] = (HttpStatusCode.OK, "[]"),
        ["/app/api-compatibility"] = (HttpStatusCode.OK, """{"apiRequiresClientUpdate":false}"""),
    };

    private readonly Recorder backend;
    private readonly AppServices services;
    /// <summary>
    /// Handed to the services as a function that reads this field, so setting it to null signs the
    /// user out at once. The id 7 is the one in the reply key "/app/7/".
    /// </summary>
    private UserProfileData? user = new UserProfileDTO
    {
        UserId = 7,
        UserFlags = new(),
        UserStatus = UserStatusEnumDTO.Online,
        ProfileImageVerifiedStatus = ProfileImageStatusEnumDTO.None,
    }.Convert();

    public AppServicesTests()
    {
        FeatureFlags.SetEnabledFlags([]);
        // The first entry whose key occurs in the request line gives the answer. A request that
        // matches no key gets the default pair, with status 0 and a null body, so a test with a
        // new path needs its own entry.
        backend = new Recorder { Reply = line => replies.FirstOrDefault(reply => line.Contains(reply.Key)).Value };
        replies["/app/7/"] = replies["/app/log"] = (HttpStatusCode.OK, "");
        services = new AppServices(backend.Client(), () => user, () => "token");
        AppManager.Start(services);
    }

    /// <summary>
    /// Evaluated afresh at each use, so it counts the log requests since the test began, not since
    /// the last check.
    /// </summary>
    private IEnumerable<string> Reports => backend.Requests.Where(request => request.StartsWith("PUT /app/log"));

    [Fact]
    public void A_start_that_the_backend_refuses_is_reported_five_times()
    {
        replies["/app/7/"] = (HttpStatusCode.InternalServerError, "");
        services.AppStarted += _ => Told.Add($"start at {Clock.Time:0}");
        services.OnAppStartedFailed += _ => Told.Add($"gave up at {Clock.Time:0}");

        services.SendStartedEvent();
        Loop.Step(60);
        // Tries are 5 seconds apart and the fifth refusal ends them, so giving up falls on second
        // 20, not 25. The remaining 40 seconds show that nothing follows.
        Assert.Equal(["start at 0", "start at 5", "start at 10", "start at 15", "start at 20", "gave up at 20"], Told);

        // From now on it gives up at once, until a report has arrived. Without a signed-in user, there is nothing to report.
        (var signedIn, user) = (user, null);
        services.SendStartedEvent();
        (user, _) = (signedIn, Told.Remove("start at 60"));
        // If the call without a user told a start too, that entry has just been taken out. What
        // follows the six earlier entries then comes from this call alone, which makes one try
        // instead of five.
        services.SendStartedEvent();
        Loop.Step(60);
        Assert.Equal(["start at 60", "gave up at 60"], Told[6..]);

        replies["/app/7/"] = (HttpStatusCode.OK, "");
        services.SendStartedEvent();
        // The refusal returns right after the call, so the successful report must have taken its
        // answer by then.
        replies["/app/7/"] = (HttpStatusCode.InternalServerError, "");
        Told.Clear();
        services.SendStartedEvent();
        // The clock stands at 120 here. Six seconds hold the first try at 120 and the second at
        // 125, but not a third at 130.
        Loop.Step(6);
        Assert.Equal(2, Told.Count);
    }

    [Fact]
    public void Without_a_signed_in_user_nothing_is_reported()
    {
        user = null;
        services.SendStartedEvent();
        services.SendFreezeEvent();
        Loop.RunUntilEnd(services.SendExitedEvent());
        Assert.Empty(backend.Requests);
    }

    [Fact]
    public void Failures_are_reported_to_the_backend_but_not_its_own_refusals()
    {
        var refusal = new ApiException(409, "no");
        AppManager.LogException(refusal);
        AppManager.LogException(new InvalidOperationException("outer", refusal));
        AppManager.LogException(new OperationCanceledException());
        // None of the three counts as a failure of the app: a refusal by the backend, the same
        // refusal one level inside another exception, and a cancellation.
        Assert.Empty(Reports);

        // A table reports a broken game in this way.
        Failures.Report(new InvalidOperationException("outer", new InvalidOperationException("inner", refusal)));
        // The quote at the end pins the whole message. It has one part for each of the three
        // nested exceptions, and only the outermost shows its text.
        Assert.Contains("\"msg\":\"outer - $ - $\"", Assert.Single(Reports));

        FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.StopBroadcastExceptions]);
        AppManager.LogErrorAndNotifyServer("an error");
        // Still the one report from above, so the flag has kept the new error from being sent.
        Assert.Single(Reports);
    }

    [Fact]
    public void Reports_do_not_name_the_home_folder()
    {
        var home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);
        AppManager.LogException(new IOException($"{home}/cards.json is in use, and so is {home}/deck.json"));
        // Both mentions of the folder are shortened, not just the first. The expected text has no
        // closing quote, so more may follow it in the message.
        Assert.Contains("\"msg\":\"~/cards.json is in use, and so is ~/deck.json", Assert.Single(Reports));
    }

    [Fact]
    public void An_outdated_app_says_so_in_its_reports_and_a_failing_check_makes_none()
    {
        services.Updates = new UpdateService(backend.Client());
        replies["/app/api-compatibility"] = (HttpStatusCode.OK, """{"apiRequiresClientUpdate":true}""");
        AppManager.LogErrorAndNotifyServer("old");
        // The check is made again for the second report, since the first answer would have marked
        // it as outdated as well. An answer that cannot be parsed leaves the mark out and adds no
        // report of its own.
        replies["/app/api-compatibility"] = (HttpStatusCode.OK, "no json");
        AppManager.LogErrorAndNotifyServer("new");

        Assert.Equal(2, Reports.Count());
        Assert.Contains("\"msg\":\"[CLIENT VERSION OUT OF DATE] old\"", Reports.First());
        Assert.Contains("\"msg\":\"new\"", Reports.Last());
    }

    [Fact]
    public void An_update_is_announced_once_and_begins_when_it_was_planned()
    {
        var updates = Watch();
        Plan(20, "soon");
        Loop.Step(16);
        // Same start, different text: this must not count as a new update.
        Plan(20, "other words");
        Loop.Step(3);
        Assert.Equal(["new True"], Told);
        Assert.False(updates.IsUpdateInProgress);

        // The clock goes from 19 to 20.1, just past the planned start at 20.
        Loop.Step(1.1);
        Assert.Equal(["new True", "started"], Told);
        AppManager.LogErrorAndNotifyServer("oh");
        Assert.Contains("\"msg\":\"[CLIENT UPDATE IN PROGRESS] oh\"", Assert.Single(Reports));
    }

    [Fact]
    public void An_update_that_is_called_off_never_begins()
    {
        Watch();
        Plan(40, "");
        Loop.Step(16);
        // An empty list takes the plan back. Listeners hear of it as an update with
        // IsUpdatePlanned false, and second 40 passes without a start.
        replies["/app/planned-updates"] = (HttpStatusCode.OK, "[]");
        Loop.Step(60);
        Assert.Equal(["new True", "new False"], Told);
    }

    [Fact]
    public void A_listener_that_throws_does_not_end_the_search_for_updates()
    {
        var updates = Watch();
        // Added after the listener of Watch, so "new True" is already in Told when this one
        // throws.
        updates.OnNewPlannedUpdate += _ => throw new InvalidOperationException("deaf");
        // A start 5 seconds before the test began is already over, so "started" comes before the
        // announcement. The second plan is heard only if the search has survived the exception.
        Plan(-5, "");
        Loop.Step(16);
        Plan(90, "");
        Loop.Step(16);
        Assert.Equal(["started", "new True", "new True"], Told);
    }

    /// <summary>
    /// Five minutes are 300 seconds, so 299 and 301 lie on either side of the start. An update in
    /// progress is told again between seconds 16 and 20.
    /// </summary>
    [Theory]
    [InlineData(FeatureFlagsConstants.MockPlannedUpdateFiveMinutes, 299, "new True")]
    [InlineData(FeatureFlagsConstants.MockPlannedUpdateFiveMinutes, 301, "new True, started")]
    [InlineData(FeatureFlagsConstants.MockUpdateInProgress, 16, "started, new True")]
    [InlineData(FeatureFlagsConstants.MockUpdateInProgress, 20, "started, new True, started, new True")]
    [InlineData(FeatureFlagsConstants.DisablePlannedUpdate, 20, "")]
    public void An_update_can_be_made_up(string flag, double seconds, string told)
    {
        FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.MockPlannedUpdateApi, flag]);
        Watch();
        Loop.Step(seconds);
        Assert.Equal(told, string.Join(", ", Told));
        Assert.Empty(backend.Requests);
    }

    /// <summary>
    /// Listeners are added before Initialize so that they miss nothing, and flags must be set
    /// before this is called.
    /// </summary>
    private UpdateService Watch()
    {
        var updates = new UpdateService(backend.Client());
        services.Updates = updates;
        updates.OnNewPlannedUpdate += update => Told.Add($"new {update.IsUpdatePlanned}");
        updates.OnUpdateStarted += _ => Told.Add("started");
        updates.Initialize(CancellationToken.None);
        return updates;
    }

    /// <summary>Announces an update that begins some seconds after the start of the test, and another one for the next day.</summary>
    private void Plan(double seconds, string info)
    {
        var start = new DateTime(2026, 1, 1, 0, 0, 0, DateTimeKind.Utc).AddSeconds(seconds);
        // The later update stands first in the list, so the service has to go by the dates and not
        // by the order. Plan(20, "soon") lists 2 January 00:00:20 and then 1 January 00:00:20. The
        // entry replaces the former plan and is seen when the backend is next asked.
        replies["/app/planned-updates"] = (
            HttpStatusCode.OK,
            $$"""[{"updateStartDateUtc":"{{start.AddDays(1):O}}"},{"updateStartDateUtc":"{{start:O}}","info":"{{info}}"}]""");
    }
}
