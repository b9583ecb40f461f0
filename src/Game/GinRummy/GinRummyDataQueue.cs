using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.GinRummy;

/// <summary>A state travels in two messages, the table and then the score. The first table belongs to the first score, and so on.</summary>
public sealed class GinRummyDataQueue : IStateFormat<GinRummyData>
{
    /// <summary>A correct sender never has more than one half on its way.</summary>
    private const int MostWaiting = 16;

    private readonly GinRummyStateSerializer tableSerializer = new();
    private readonly GinRummyScoreSerializer scoreSerializer = new();
    private readonly Queue<GinRummyData> tables = [];
    private readonly Queue<GinRummyScoreData> scores = [];

    public IEnumerable<byte[]> Write(GinRummyData data) => [tableSerializer.Serialize(data), scoreSerializer.Serialize(data.ScoreData)];

    public GinRummyData? Read(byte[] message)
    {
        if (tableSerializer.IsValid(message))
            tables.Enqueue(tableSerializer.Deserialize(message));
        else if (scoreSerializer.IsValid(message))
            scores.Enqueue(scoreSerializer.Deserialize(message));
        else
            return null;

        if (tables.Count + scores.Count > MostWaiting)
            throw new InvalidDataException("The halves of the states do not come in pairs.");
        return tables.Count > 0 && scores.Count > 0 ? tables.Dequeue() with { ScoreData = scores.Dequeue() } : null;
    }
}
