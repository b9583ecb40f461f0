using System.Text.Json;

namespace Tavorin.Zorvik.Service;

/// <summary>Something that an app should know at once. By asking again and again it would find out as well, but later.</summary>
/// <param name="Id">Greater than that of any event before.</param>
/// <param name="Uuid">An app that is told twice knows it by this.</param>
/// <param name="Event">What has happened, such as "enewroominvites".</param>
/// <param name="Timestamp">When, in UTC.</param>
public sealed record ServiceEvent(long Id, string Uuid, string Event, string Timestamp)
{
    /// <summary>What an app gets, whichever way.</summary>
    public IReadOnlyDictionary<string, string> ToData() =>
        new Dictionary<string, string> { ["uuid"] = Uuid, ["event"] = Event, ["timestamp"] = Timestamp };

    public string ToJson() => JsonSerializer.Serialize(ToData());
}
