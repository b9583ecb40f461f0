using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Core.Online;

/// <summary>The game server, as a device sees it: it receives the moves of the device's seat, and sends what happens in the game.</summary>
public sealed class BinaryServer<TData> : IServer<TData>
    where TData : GameData
{
    private readonly IMessengerClient messenger;
    private readonly IStateFormat<TData> format;
    private SeatTable<float>? times;

    /// <param name="messenger">Carries the messages of the match. Once it is disposed, none arrive here.</param>
    /// <param name="format">How states travel.</param>
    /// <param name="listener">The seat.</param>
    public BinaryServer(IMessengerClient messenger, IStateFormat<TData> format, IGameListener<TData> listener)
    {
        (this.messenger, this.format) = (messenger, format);
        messenger.OnBinaryMessage += message =>
        {
            if (format.Read(message) is not { } data)
                return;
            times = data.PlayerMoveDuration;
            listener.PushGame(data);
        };
        messenger.OnActionMessage += listener.PushAction;
    }

    /// <summary>The sender isn't sent along: the game server knows it by the connection.</summary>
    public void Sync(uint sender, TData answer)
    {
        // The game server measures the time itself. By the times of the last moves it knows which question is answered.
        answer = answer with { PlayerMoveDuration = times ?? answer.PlayerMoveDuration };
        foreach (var message in format.Write(answer))
            messenger.Send(message);
    }

    public void Action(uint sender, string action) => messenger.Send(action);
}
