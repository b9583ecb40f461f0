/*
 * Tests the way from a push message to an app event, and the connection that brings the messages.
 * PushMessagingManager gets a connect function: most tests pass one that stays silent and call
 * OnMessageReceived themselves, while the reconnection test passes one that delivers a message and
 * then fails. Raised events end up in Told, and complaints about odd messages arrive as requests
 * at the recording backend, so each test can compare both. The last two tests run EventConnection
 * alone against scripted event streams. Time is the loop's clock, which moves when a test steps
 * it.
 */
using System.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Events;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.App.Reports;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Backend.Tests;

namespace Tavorin.Zorvik.App.Tests;

public sealed class PushMessagingTests : LoopTest
{
    /// <summary>
    /// Accepts every request, so an entry in Requests means that the app has reported something.
    /// </summary>
    private readonly Recorder backend = new() { Reply = _ => (HttpStatusCode.OK, "{}") };
    private readonly Preferences preferences = new();

    public PushMessagingTests()
    {
        FeatureFlags.SetEnabledFlags([]);
        AppManager.Start(new AppServices(backend.Client(), () => null, () => null));
        EventController.PublicRoomFound += () => Told.Add("room");
        EventController.FriendInviteDeclined += () => Told.Add("declined");
    }

    /// <summary>
    /// Letter case in the name doesn't matter. A message 4.9 seconds old passes quietly; at 5.0
    /// seconds it still raises its event but is reported too. A null age leaves the timestamp out,
    /// which is no reason for a report.
    /// </summary>
    [Theory]
    [InlineData("ePublicRoomFound", 4.9, "room", null)]
    [InlineData("efriendinvitedeclined", null, "declined", null)]
    [InlineData("epublicroomfound", 5.0, "room", "Received message [1], but it was sent more than 5 seconds ago!")]
    [InlineData("eSomethingNew", 0.0, null, "Received unknown event: eSomethingNew")]
    [InlineData(null, 0.0, null, "Received message, but data did not contain an 'event' entry.")]
    public void A_message_raises_its_event_once(string? name, double? age, string? raised, string? reported)
    {
        var message = new Dictionary<string, string> { ["uuid"] = "1" };
        if (name is not null)
            message["event"] = name;
        if (age is { } seconds)
            message["timestamp"] = $"{Clock.UtcNow.UtcDateTime.AddSeconds(-seconds):O}";

        var push = new PushMessagingManager(preferences, Nowhere);
        // The uuid marks a message as seen, so the second call must neither raise the event nor
        // report again.
        push.OnMessageReceived(message);
        push.OnMessageReceived(message);

        Assert.Equal(raised is null ? [] : [raised], Told);
        Assert.Equal(reported is null ? 0 : 1, backend.Requests.Count);
        Assert.Contains(reported is null ? "" : $"\"msg\":\"[PushMessagingManager] {reported}", string.Concat(backend.Requests).Replace("\\u0027", "'"));
    }

    [Fact]
    public void Every_event_of_the_backend_is_known()
    {
        var push = new PushMessagingManager(preferences, Nowhere);
        // Each name doubles as its uuid, as messages with a shared uuid would be dropped after the
        // first. An unknown name would cause a report. Two events reach Told because the
        // constructor listens to two.
        foreach (var name in Enum.GetNames<EventMessageEnumDTO>())
            push.OnMessageReceived(new Dictionary<string, string> { ["uuid"] = name, ["event"] = name });
        Assert.Empty(backend.Requests);
        Assert.Equal(2, Told.Count);
    }

    [Fact]
    public void A_message_with_an_unreadable_time_raises_no_event()
    {
        var push = new PushMessagingManager(preferences, Nowhere);
        push.OnMessageReceived(new Dictionary<string, string> { ["uuid"] = "1", ["event"] = "epublicroomfound", ["timestamp"] = "soon" });
        Assert.Contains("'soon'", Assert.Single(backend.Requests).Replace("\\u0027", "'"));
        // The unreadable message has used up its uuid, so even a well-formed one with the same
        // uuid raises nothing.
        push.OnMessageReceived(new Dictionary<string, string> { ["uuid"] = "1", ["event"] = "epublicroomfound" });
        Assert.Empty(Told);
    }

    [Fact]
    public void A_device_keeps_its_token_and_connects_again()
    {
        var connections = new List<string>();
        var push = new PushMessagingManager(preferences, async (token, tell, ct) =>
        {
            connections.Add($"{Clock.Time:0}");
            // The token is already saved when the connection is opened.
            Assert.Equal(preferences.Get("push_token", ""), token);
            // The fifth connection holds for 30 seconds, while the others fail at once. This shows
            // that a lasting connection resets the waiting time.
            if (connections.Count == 5)
                await Clock.Delay(30, ct);
            // The service may report messages on other threads.
            var teller = new Thread(() => tell(new Dictionary<string, string> { ["uuid"] = $"{connections.Count}", ["event"] = "epublicroomfound" }));
            teller.Start();
            teller.Join();
            // A failure of the connect function counts as a lost connection and must not end the
            // manager's loop.
            throw new HttpRequestException("lost");
        });
        var losses = 0;
        push.OnConnectionLost += () => losses++;
        Assert.False(push.PushMessagingAvailable);
        using var end = new CancellationTokenSource();
        Loop.RunUntilEnd(push.Initialize(end.Token));
        // A second Initialize must not open a second line of connections, or the times below would
        // appear twice.
        Loop.RunUntilEnd(push.Initialize(end.Token));
        Assert.True(push.PushMessagingAvailable);
        Loop.Step(50);
        // The waits double: 1, 2, 4 and 8 seconds lead to 1, 3, 7 and 15. The fifth connection
        // lasts until 45, and then the waits begin again with 1 and 2, giving 46 and 48. The next
        // attempt would be due at 52, after the 50 seconds stepped here.
        Assert.Equal(["0", "1", "3", "7", "15", "46", "48"], connections);
        Assert.Equal((7, 7), (Told.Count, losses));

        // Refresh connects at once, at 50 instead of 52. After the cancellation, 100 more seconds
        // bring no further attempt.
        push.Refresh();
        Loop.Step(0.1);
        end.Cancel();
        Loop.Step(100);
        Assert.Equal(["50"], connections[7..]);

        // A second manager with the same preferences stands for the next start and must find the
        // saved token.
        var next = new PushMessagingManager(preferences, Nowhere);
        Loop.RunUntilEnd(next.UpdatePushToken());
        Assert.Equal(push.PushToken, next.PushToken);
        Assert.True(push.PushToken!.Length >= 32);
    }

    [Fact]
    public void After_a_lost_connection_the_server_is_asked_for_the_missed_events()
    {
        // The first answer has an id but no data: no message is told, yet the id is remembered. In
        // the second, the line with a lone colon is a comment, and data that is no JSON object is
        // still told, as a message without values.
        var server = new EventServer("id: none\n\n", "id: a\ndata: {\"uuid\":\"a\",\"event\":\"x\"}\n\n:\n\nid: b\ndata: odd\n\n", "");
        var connection = new EventConnection(new Configuration { BasePath = "http://backend/v1" }, server);
        for (var i = 0; i < 3; i++)
            Loop.RunUntilEnd(connection.Listen("my/token", message => Told.Add(string.Join(' ', message.Values)), CancellationToken.None));

        Assert.Equal(["a x", ""], Told);
        // Each Listen sends the last id it has seen, so the first request carries none. The slash
        // in the token is escaped to keep it one segment of the path.
        Assert.Equal(["/v1/message/events/my%2Ftoken ", "/v1/message/events/my%2Ftoken none", "/v1/message/events/my%2Ftoken b"], server.Requests);
    }

    [Fact]
    public void A_server_that_sends_too_many_events_is_heard_again_only_after_a_pause()
    {
        var server = new EventServer(string.Concat(Enumerable.Range(1, 1000).Select(i => $"id: {i}\ndata: {{\"uuid\":\"{i}\"}}\n\n")), "");
        var connection = new EventConnection(new Configuration { BasePath = "http://backend/v1" }, server);
        for (var i = 0; i < 2; i++)
            Loop.RunUntilEnd(connection.Listen("token", message => Told.Add(message["uuid"]), CancellationToken.None));
        // Listen returns before it has told all 1000 events, which lets its caller wait before the
        // next call. The second request names the last event told, so none is skipped.
        Assert.InRange(Told.Count, 100, 500);
        Assert.EndsWith($" {Told[^1]}", server.Requests[1]);
    }

    /// <summary>
    /// A connection that stays open without a message until it is cancelled.
    /// </summary>
    private static Task Nowhere(string token, Action<IReadOnlyDictionary<string, string>> tell, CancellationToken ct) =>
        Clock.Delay(Clock.NoLimit, ct);

    /// <summary>Answers each request with the next of these texts, and closes the connection.</summary>
    private sealed class EventServer(params string[] words) : HttpMessageHandler
    {
        public List<string> Requests { get; } = [];

        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            request.Headers.TryGetValues("Last-Event-ID", out var last);
            // Without the header, last is null and the entry ends in a space. The entry is added
            // first because its position picks the text below; there must be a text for each
            // request.
            Requests.Add($"{request.RequestUri!.AbsolutePath} {last?.Single()}");
            return Task.FromResult(new HttpResponseMessage { Content = new StringContent(words[Requests.Count - 1]) });
        }
    }
}
