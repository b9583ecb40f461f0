namespace Tavorin.Zorvik.Backend;

/// <summary>How one game ended for the user. A game that never started has no start time.</summary>
public sealed record GamePlayedInfo(
    string GameCode, string GameEndingMethod, string GameEndingState, DateTime StartTime, DateTime EndTime)
{
    /// <summary>The length in whole milliseconds; 0 when either time is missing.</summary>
    public long Duration => StartTime == default || EndTime == default ? 0 : (long)(EndTime - StartTime).TotalMilliseconds;
}
