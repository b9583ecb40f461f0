namespace Tavorin.Zorvik.Game.Core;

/// <summary>Tells how long a player's turn has lasted. It stands still while the game is paused.</summary>
public sealed class TurnClock : IPausable
{
    private double counted;
    private TimeSpan since;
    private bool isRunning, isPaused;

    /// <summary>In seconds.</summary>
    public double Seconds => isPaused ? counted : counted + (Clock.WallTime - since).TotalSeconds;

    /// <summary>Begins the turn. A player who is asked again in the same turn gets no new time.</summary>
    public void Start()
    {
        if (isRunning)
            return;
        (isRunning, counted, since) = (true, 0, Clock.WallTime);
    }

    public void Stop() => isRunning = false;

    public void OnPaused(bool isPaused)
    {
        if (isPaused == this.isPaused)
            return;
        (counted, since, this.isPaused) = (Seconds, Clock.WallTime, isPaused);
    }
}
