namespace Tavorin.Zorvik.Backend;

public static class BackendTime
{
    /// <summary>
    /// A time that was written with another time zone is read in that of this machine. The first of all times, which stands for none,
    /// stays what it is.
    /// </summary>
    public static DateTime InUtc(this DateTime time) =>
        time.Kind == DateTimeKind.Local && time != DateTime.MinValue ? time.ToUniversalTime() : DateTime.SpecifyKind(time, DateTimeKind.Utc);
}
