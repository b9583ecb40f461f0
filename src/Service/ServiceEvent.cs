using System.Text.Json;

namespace Tavorin.Zorvik.Service;

/// <summary>An event that an app should know at once. Without it, the app's regular requests would find the change out later.</summary>
/// <param name="Id">Greater than the id of any event before.</param>
/// <param name="Uuid">With this, an app notices that it has received an event twice.</param>
/// <param name="Event">What has happened, such as "enewroominvites".</param>
/// <param name="Timestamp">When it has happened, in UTC.</param>
public sealed record ServiceEvent(long Id, string Uuid, string Event, string Timestamp)
{
    /// <summary>The data that an app receives.</summary>
    public IReadOnlyDictionary<string, string> ToData() =>
        new Dictionary<string, string> { ["uuid"] = Uuid, ["event"] = Event, ["timestamp"] = Timestamp };

    public string ToJson() => JsonSerializer.Serialize(ToData());
}
