using System.Globalization;

namespace Tavorin.Zorvik.Backend;

public static class BackendTime
{
    /// <summary>When an answer was sent, by the backend's clock. A backend in the same process has the same clock, and doesn't tell.</summary>
    public static DateTimeOffset? SentAt(this IReadOnlyDictionary<string, string> headers) =>
        DateTimeOffset.TryParse(headers.GetValueOrDefault("Date"), CultureInfo.InvariantCulture, out var time) ? time : null;

    /// <summary>
    /// The time in UTC. The JSON reader converts a time with a time zone to the local one, which is undone here. The
    /// smallest time stands for "none", and stays as it is.
    /// </summary>
    public static DateTime InUtc(this DateTime time) =>
        time.Kind == DateTimeKind.Local && time != DateTime.MinValue ? time.ToUniversalTime() : DateTime.SpecifyKind(time, DateTimeKind.Utc);
}
