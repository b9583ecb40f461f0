/*
 * Sends the rankings as a counted list; reading throws InvalidDataException for a count above 255
 * or above the bytes left.
 */
namespace Tavorin.Zorvik.Game.Core.Binary;

/// <summary>What a game did to the rankings of its players.</summary>
public sealed class RankingsSerializer() : BinarySerializer<IReadOnlyList<RankingData>>(SerializerId.Rankings)
{
    protected override void Write(BinaryWriter writer, IReadOnlyList<RankingData> data) => writer.List(data, static (writer, ranking) =>
    {
        writer.Write(ranking.UserId);
        writer.Write(ranking.RankDelta);
        writer.Write(ranking.RatingDelta);
        writer.Write(ranking.NewRank);
        writer.Write(ranking.ShowRating);
    });

    /// <summary>
    /// Arguments are evaluated from left to right, so these reads must keep the order and types of
    /// the writes above.
    /// </summary>
    protected override IReadOnlyList<RankingData> Read(BinaryReader reader) => reader.List(() => new RankingData(
        reader.ReadString(), reader.ReadInt32(), reader.ReadDouble(), reader.ReadInt32(), reader.ReadBoolean()));
}
