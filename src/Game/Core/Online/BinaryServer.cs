using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Core.Online;

/// <summary>The game server, as the seat of a device knows it: the seat's moves go there, and what the game tells comes from there.</summary>
public sealed class BinaryServer<TData> : IServer<TData>
    where TData : GameData
{
    private readonly IMessengerClient messenger;
    private readonly IStateFormat<TData> format;

    /// <param name="messenger">Carries the messages of the match, whose end is also the end of this.</param>
    /// <param name="format">How states travel.</param>
    /// <param name="listener">The seat.</param>
    public BinaryServer(IMessengerClient messenger, IStateFormat<TData> format, IGameListener<TData> listener)
    {
        (this.messenger, this.format) = (messenger, format);
        messenger.OnBinaryMessage += message =>
        {
            if (format.Read(message) is { } data)
                listener.PushGame(data);
        };
        messenger.OnActionMessage += listener.PushAction;
    }

    /// <summary>The connection tells the game server who moves.</summary>
    public void Sync(uint sender, TData answer)
    {
        foreach (var message in format.Write(answer))
            messenger.Send(message);
    }

    public void Action(uint sender, string action) => messenger.Send(action);
}
