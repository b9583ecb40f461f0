namespace Tavorin.Zorvik.Backend;

public static class BackendTime
{
    /// <summary>
    /// The time in UTC. The JSON reader converts a time with a time zone to the local one, which is undone here. The
    /// smallest time stands for "none", and stays as it is.
    /// </summary>
    public static DateTime InUtc(this DateTime time) =>
        time.Kind == DateTimeKind.Local && time != DateTime.MinValue ? time.ToUniversalTime() : DateTime.SpecifyKind(time, DateTimeKind.Utc);
}
