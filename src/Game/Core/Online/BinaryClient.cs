using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Core.Online;

/// <summary>
/// A person at a device far away, as a part of a seat on the game server: what the game tells goes there, and the moves come
/// from there. What nobody has asked for is not even kept.
/// </summary>
public sealed class BinaryClient<TData> : IGameListener<TData>, IAsyncInput<TData>
    where TData : GameData
{
    private readonly uint playerId;
    private readonly IMessengerServer messenger;
    private readonly IStateFormat<TData> format;
    private Action<TData>? asked;

    /// <param name="playerId">The person.</param>
    /// <param name="messenger">Carries the messages of the whole match, whose end is also the end of this.</param>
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
        var answered = new Signal();
        var answer = data;
        Action<TData> take = given =>
        {
            if (!HasSeenOthers(given, data))
                return;
            asked = null;
            // How long it took is measured here, whatever the device says.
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
    /// Whoever was cut off may still answer a question that was settled without him. He doesn't know yet how long the others took since.
    /// </summary>
    private bool HasSeenOthers(TData answer, TData question) => question.PlayerMoveDuration.All(time =>
        time.Key == playerId || answer.PlayerMoveDuration.GetValueOrDefault(time.Key, float.NaN) == time.Value);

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
