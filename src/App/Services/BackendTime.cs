namespace Tavorin.Zorvik.App.Services;

internal static class BackendTime
{
    /// <summary>
    /// A time that the backend sent with another time zone arrives in that of this device. The first of all times, which stands for none,
    /// stays what it is.
    /// </summary>
    public static DateTime InUtc(this DateTime time) =>
        time.Kind == DateTimeKind.Local && time != DateTime.MinValue ? time.ToUniversalTime() : DateTime.SpecifyKind(time, DateTimeKind.Utc);
}
