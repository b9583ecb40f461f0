using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Core.Online;

/// <summary>
/// The part of a seat on the game server whose player sits at another device. It sends every state there and receives the
/// player's moves. A move that wasn't asked for is dropped.
/// </summary>
public sealed class BinaryClient<TData> : IGameListener<TData>, IAsyncInput<TData>
    where TData : GameData
{
    private readonly uint playerId;
    private readonly IMessengerServer messenger;
    private readonly IStateFormat<TData> format;
    private Action<TData>? asked;

    /// <summary>The move times in the latest question, and in the one before it.</summary>
    private SeatTable<float>? latest, settled;

    /// <param name="playerId">The player at the other device.</param>
    /// <param name="messenger">Carries the messages of the match. Once it is disposed, none arrive here.</param>
    /// <param name="format">How states travel.</param>
    public BinaryClient(uint playerId, IMessengerServer messenger, IStateFormat<TData> format)
    {
        (this.playerId, this.messenger, this.format) = (playerId, messenger, format);
        messenger.OnBinaryMessage += Receive;
        messenger.OnActionMessage += Receive;
    }

    public event Action<string>? OnAction;

    public void PushGame(TData data)
    {
        foreach (var message in format.Write(data))
            messenger.Send(playerId, message);
    }

    public void PushAction(string action) => messenger.Send(playerId, action);

    public async Task<TData> Ask(TData data, uint player, CancellationToken ct)
    {
        // Who gave a wrong answer is asked the same again.
        if (!data.PlayerMoveDuration.Equals(latest))
            (settled, latest) = (latest, data.PlayerMoveDuration);
        var answered = new Signal();
        var answer = data;
        Action<TData> take = given =>
        {
            if (!Answers(given, data))
                return;
            asked = null;
            // The server measures how long the move took, because a device could lie.
            answer = given with { PlayerMoveDuration = data.PlayerMoveDuration };
            answered.Set();
        };
        asked = take;
        try
        {
            await answered.Wait(ct);
            return answer;
        }
        finally
        {
            if (asked == take)
                asked = null;
        }
    }

    /// <summary>
    /// Whether the answer belongs to this question. A device that was cut off may answer an older one, in which the others' times differ, or
    /// all times are those of the settled question. Older apps send their own time of the move in place of the one in the question.
    /// </summary>
    private bool Answers(TData answer, TData question)
    {
        // In a game for one, nobody else moves for the player, and not all states have times.
        if (question.PlayerIds.Length == 1)
            return true;
        var times = answer.PlayerMoveDuration;
        return !times.Equals(settled)
            && question.PlayerMoveDuration.All(time => time.Key == playerId || times.GetValueOrDefault(time.Key, float.NaN) == time.Value);
    }

    private void Receive(uint sender, byte[] message)
    {
        if (sender == playerId && format.Read(message) is { } answer)
            asked?.Invoke(answer);
    }

    private void Receive(uint sender, string action)
    {
        if (sender == playerId)
            OnAction?.Invoke(action);
    }
}
