using System.Globalization;
using System.Security.Cryptography;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Events;

namespace Tavorin.Zorvik.App.News;

/// <summary>Receives the backend's events. The task returns or fails when the connection is lost.</summary>
/// <param name="pushToken">The token that names this device.</param>
/// <param name="tell">Called with each message, on any thread.</param>
/// <param name="ct">Ends the connection.</param>
public delegate Task PushService(string pushToken, Action<IReadOnlyDictionary<string, string>> tell, CancellationToken ct);

/// <summary>Raises an event of <see cref="EventController"/> for each event of the backend, so that screens needn't wait for the next poll.</summary>
public sealed class PushMessagingManager(Preferences preferences, PushService service) : IPushDevice
{
    public const string DATA_EVENT_KEY = "event";
    public const string DATA_UUID_KEY = "uuid";
    public const string DATA_TIMESTAMP_KEY = "timestamp";

    private const string Tag = $"[{nameof(PushMessagingManager)}] ";
    private const string TokenKey = "push_token";
    private const int TokenBytes = 16;

    /// <summary>The age from which a message is reported as late. All times here are in seconds.</summary>
    private const double LateAfter = 5;
    private const double FirstPause = 1;
    private const double LongestPause = 60;

    private static readonly Dictionary<string, Action> Events = new()
    {
        ["enewroominvites"] = EventController.InvokeNewRoomInvites,
        ["eroominvitedeclined"] = EventController.InvokeRoomInviteDeclined,
        ["eroominvitecancelled"] = EventController.InvokeRoomInviteCancelled,
        ["erefreshroominviteoutbox"] = EventController.InvokeRefreshRoomInviteOutBox,
        ["enewfriendinvites"] = EventController.InvokeNewFriendInvites,
        ["efriendinviteaccepted"] = EventController.InvokeFriendInviteAccepted,
        ["efriendinvitedeclined"] = EventController.InvokeFriendInviteDeclined,
        ["efriendinvitecancelled"] = EventController.InvokeFriendInviteCancelled,
        ["erefreshfriendinviteoutbox"] = EventController.InvokeRefreshFriendInviteOutbox,
        ["epublicroomfound"] = EventController.InvokePublicRoomFound,
        ["eroomoccupancychanged"] = EventController.InvokeRoomOccupancyChanged,
        ["eupdateroomplayersready"] = EventController.InvokeUpdateRoomPlayersReady,
        ["ekickedfromroom"] = EventController.InvokeKickedFromRoom,
        ["ehostleftroom"] = EventController.InvokeHostLeftRoom,
    };

    private readonly HashSet<string> processed = [];
    private CancellationTokenSource? pause;

    /// <summary>Raised when the connection is lost, and after each try to open it again that has failed. It may be back in a moment.</summary>
    public event Action? OnConnectionLost;

    /// <summary>The names of all events that the backend may send.</summary>
    public static IReadOnlyCollection<string> EventNames => Events.Keys;

    /// <summary>The token that names this device; null until <see cref="UpdatePushToken"/>. It is the same for all users of the device.</summary>
    public string? PushToken { get; private set; }

    /// <summary>Whether this device is connected to the backend's events, or will be again as soon as possible.</summary>
    public bool PushMessagingAvailable { get; private set; }

    /// <summary>Receives the backend's events until the token is cancelled.</summary>
    public async Task Initialize(CancellationToken ct)
    {
        ct.ThrowIfCancellationRequested();
        if (PushMessagingAvailable)
            return;
        await UpdatePushToken();
        PushMessagingAvailable = true;
        Listen(ct).Forget();
    }

    /// <summary>Opens a lost connection again at once, without waiting for the end of the pause.</summary>
    public Task Refresh()
    {
        pause?.Cancel();
        return Task.CompletedTask;
    }

    public Task UpdatePushToken()
    {
        PushToken = preferences.Get(TokenKey, "");
        if (PushToken.Length == 0)
            preferences.Set(TokenKey, PushToken = Convert.ToHexString(RandomNumberGenerator.GetBytes(TokenBytes)));
        return Task.CompletedTask;
    }

    /// <summary>Handles a message of the backend. If the same message has come before, it is ignored.</summary>
    public void OnMessageReceived(IReadOnlyDictionary<string, string> data)
    {
        if (!data.TryGetValue(DATA_UUID_KEY, out var uuid))
            Report("Received message, but there wasn't a uuid included");
        else if (processed.Add(uuid))
        {
            try
            {
                Process(uuid, data);
            }
            catch (Exception error)
            {
                AppManager.LogException(error);
            }
        }
    }

    private static void Process(string uuid, IReadOnlyDictionary<string, string> data)
    {
        var now = Clock.UtcNow;
        var entries = data.Select(entry => $"\n\t\t{entry.Key}: {entry.Value}");
        Log.Info($"{Tag}Received a new message: {string.Concat(entries)}\n\t\tLocal time: {now.UtcDateTime:O}");
        if (!data.TryGetValue(DATA_EVENT_KEY, out var name))
        {
            Report("Received message, but data did not contain an 'event' entry.");
            return;
        }
        Log.Info($"{Tag}Event: '{name}'");
        if (data.TryGetValue(DATA_TIMESTAMP_KEY, out var sent)
            && (now - DateTimeOffset.Parse(sent, CultureInfo.InvariantCulture)).TotalSeconds is >= LateAfter and var late)
        {
            Report(
                $"Received message [{uuid}], but it was sent more than 5 seconds ago! " +
                $"(time sent: [{sent}], time received: [{now.UtcDateTime:O}], difference: [{late}] seconds)");
        }
        if (Events.TryGetValue(name.ToLowerInvariant(), out var raise))
            raise();
        else
            Report($"Received unknown event: {name}");
    }

    private static void Report(string problem) => AppManager.LogErrorAndNotifyServer(Tag + problem);

    /// <summary>
    /// Connects again after each lost connection. The pause doubles each time.
    /// It starts anew after a connection that has lasted longer than the pause.
    /// </summary>
    private async Task Listen(CancellationToken ct)
    {
        var main = SynchronizationContext.Current!;
        for (var seconds = FirstPause; !ct.IsCancellationRequested; seconds = Math.Min(seconds * 2, LongestPause))
        {
            var start = Clock.WallTime;
            try
            {
                await service(PushToken!, data => main.Post(_ => OnMessageReceived(data), null), ct);
                Log.Info($"{Tag}The connection to the backend has ended");
            }
            catch (Exception error) when (!ct.IsCancellationRequested)
            {
                Log.Warning($"{Tag}There is no connection to the backend: {error.Message}");
            }
            if ((Clock.WallTime - start).TotalSeconds > seconds)
                seconds = FirstPause;
            OnConnectionLost?.Invoke();
            await Pause(seconds, ct);
        }
    }

    private async Task Pause(double seconds, CancellationToken ct)
    {
        using var end = CancellationTokenSource.CreateLinkedTokenSource(ct);
        pause = end;
        try
        {
            await Clock.Delay(seconds, end.Token);
        }
        catch (OperationCanceledException) when (!ct.IsCancellationRequested)
        {
            // A call of Refresh has ended the pause.
        }
        finally
        {
            pause = null;
        }
    }
}
