using System.Globalization;
using System.Text.Json.Serialization;

namespace Tavorin.Zorvik.Development.FairPlay;

/// <summary>A list of finished rooms, as it was exported.</summary>
internal sealed record FairPlayTable(IReadOnlyList<FairPlayRow> Rows)
{
    public override string ToString() => string.Join('\n', Rows);
}

/// <summary>A finished room that a player has left too early.</summary>
/// <param name="Id">The room's id.</param>
/// <param name="DisconnectedUserId">The player who has left.</param>
/// <param name="PlayerPositions">All players, as a JSON array whose names may lack their quotes.</param>
/// <param name="GameStarted">When the game began.</param>
/// <param name="GameEnded">When the game was over.</param>
internal sealed record FairPlayRow(long Id, long DisconnectedUserId, string PlayerPositions, DateTime GameStarted, DateTime GameEnded)
{
    public override string ToString() =>
        string.Create(CultureInfo.InvariantCulture, $"{Id}, {DisconnectedUserId}, {PlayerPositions}, {GameStarted}, {GameEnded}");
}

/// <summary>The place of a player when the game was over.</summary>
internal sealed record PlayerPositionsJsonClass(
    [property: JsonPropertyName("p")] int Position, [property: JsonPropertyName("u")] long UserId);

/// <summary>A list of rooms in which those with the same players follow one another.</summary>
internal sealed record FairPlayValidationTable(IReadOnlyList<FairPlayValidationRow> Rows)
{
    public override string ToString() => string.Join('\n', Rows);
}

/// <param name="SuspiciousGroup">A number for rooms with the same players that follow one another.</param>
/// <param name="GroupData">The room, with its players in the order of their ids.</param>
internal sealed record FairPlayValidationRow(int SuspiciousGroup, FairPlayRow GroupData)
{
    public override string ToString() => $"{SuspiciousGroup}, {GroupData}";
}
