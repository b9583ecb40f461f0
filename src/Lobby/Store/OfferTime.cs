namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>Puts the time that is left into words. Each number is at least 1, so that no text says "0 minutes".</summary>
public static class OfferTime
{
    private const string Texts = "view.store.highlight.limited_offer";

    /// <summary>Only the largest unit, such as "5 h", and at least one minute.</summary>
    public static string Short(TimeSpan left) =>
        left.Days >= 1 ? Say("days", left.Days)
        : left.Hours >= 1 ? Say("hours", left.Hours)
        : Say("minutes", left.Minutes);

    /// <summary>The two largest units, such as "5 h 10 min"; null if the time is over.</summary>
    public static string? Long(TimeSpan left) =>
        left.Days >= 1 ? $"{Say("days", left.Days)} {Say("hours", left.Hours)}"
        : left.Hours >= 1 ? $"{Say("hours", left.Hours)} {Say("minutes", left.Minutes)}"
        : left.Minutes >= 1 ? $"{Say("minutes", left.Minutes)} {Say("seconds", left.Seconds)}"
        : left.Seconds >= 1 ? Say("seconds", left.Seconds)
        : null;

    private static string Say(string unit, int count) => $"{Texts}.{unit}".LocaliseAndFormat(Math.Max(1, count));
}
