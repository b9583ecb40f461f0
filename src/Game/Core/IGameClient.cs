namespace Tavorin.Zorvik.Game.Core;

/// <summary>One seat, as the flow sees it: its player may be in this process or at another device.</summary>
public interface IGameClient<TData> : IGameListener<TData>, IQuit
{
    uint PlayerId { get; }

    IServer<TData> Server { set; }

    /// <summary>Releases what the seat holds.</summary>
    void Cleanup();
}

/// <summary>Where the seats send their moves and actions.</summary>
public interface IServer<in TData>
{
    void Sync(uint sender, TData answer);

    void Action(uint sender, string action);
}
