using System.Collections.Immutable;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>
/// Everything that makes a game that game, for whoever puts one together: offline, online, on the game server or in a trial.
/// </summary>
public abstract class GameDefinition<TData>
    where TData : GameData
{
    public abstract GameMode Mode { get; }

    /// <summary>The state before the first deal.</summary>
    public abstract TData NewGame(IEnumerable<uint> players, float timeLimit);

    /// <summary>The flow of a game with the rules that the host chose. Only public online games are capped to some rounds.</summary>
    public abstract GameFlow<TData> CreateFlow(TData start, IReadOnlyList<GameRuleSetting> rules, bool isCapped, GameHost host);

    public abstract ComputerPlayer<TData> CreateComputerPlayer(IDelay delay, Random random);

    /// <summary>The regions whose cards a seat may not see.</summary>
    public abstract ImmutableArray<byte> GetHiddenRegions(int seat);

    /// <summary>Whether the flow waits for a move of this player.</summary>
    public virtual bool MustAct(TData data, uint player) => data.InTurnId == player;

    /// <summary>The flags that lay open the hands of all computer players, or of one of them.</summary>
    public virtual (string All, string One)? ShowCardsFlags => null;

    public abstract bool HasWon(TData data, uint player);

    /// <summary>A computer player at the table.</summary>
    public Seat<TData> CreateComputerSeat(TData start, uint player, GameHost host, CancellationToken ct) => new(
        new GameClient<TData>(player, MustAct, [CreateComputerPlayer(host.Delay, host.Random)], ct),
        GetHiddenRegions(start.SeatOf(player)));
}
