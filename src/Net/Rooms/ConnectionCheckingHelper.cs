using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>
/// Judges a device's connection by its pings: whether its speed varies, and whether it stays slow. It reports each change once.
/// </summary>
public sealed class ConnectionCheckingHelper(Action<ConnectionIssueType> report) : IDisposable
{
    /// <summary>In milliseconds.</summary>
    private const int HighPing = 300;

    private const int MaxPingSpikeCount = 4;
    private const double HighPingWarningTime = 10;
    private const double LatencySpikesResetTime = 300;
    private const double LatencySpikesRefreshTime = 60;

    private int previousPing = int.MaxValue;

    // However long the pings stay high, it is one spike.
    private int spikes;
    private bool isInSpike;
    private bool hasSpikes;
    private Timer? forgettingSpikes;

    private bool isConstantlyHigh;
    private Timer? changing;

    public void CheckPingTick(int ping)
    {
        var isHigh = ping >= HighPing;
        if (isHigh)
            Spike();
        else
            CalmDown();
        WatchLevel(isHigh, ping);
        previousPing = ping;
    }

    public void Dispose()
    {
        forgettingSpikes?.StopTimer();
        changing?.StopTimer();
    }

    private static Timer Start(double seconds, Action onTimer)
    {
        var timer = new Timer(seconds, onTimer);
        timer.StartTimer();
        return timer;
    }

    private void Spike()
    {
        if (isInSpike)
            return;
        isInSpike = true;
        spikes++;
        forgettingSpikes?.StopTimer();
        forgettingSpikes = null;
        if (hasSpikes || spikes <= MaxPingSpikeCount)
            return;
        hasSpikes = true;
        report(ConnectionIssueType.LatencyVariation);
    }

    /// <summary>The spikes are forgotten some time after the second low ping. A new spike starts that time anew.</summary>
    private void CalmDown()
    {
        if (!isInSpike)
            forgettingSpikes ??= Start(hasSpikes ? LatencySpikesRefreshTime : LatencySpikesResetTime, ForgetSpikes);
        isInSpike = false;
    }

    private void ForgetSpikes()
    {
        spikes = 0;
        if (!hasSpikes)
            return;
        hasSpikes = false;
        report(ConnectionIssueType.LatencyVariationFixed);
    }

    /// <summary>A new level is reported when it has lasted for some seconds. These are not counted while the pings move back.</summary>
    private void WatchLevel(bool isHigh, int ping)
    {
        if (isHigh == isConstantlyHigh)
        {
            changing?.StopTimer();
            changing = null;
        }
        else if (changing is not null)
            changing.PauseTimer(isHigh ? ping < previousPing : ping > previousPing);
        else
        {
            changing = Start(HighPingWarningTime, () =>
            {
                (isConstantlyHigh, changing) = (isHigh, null);
                report(isHigh ? ConnectionIssueType.HighLatency : ConnectionIssueType.LatencyNormalised);
            });
        }
    }
}
