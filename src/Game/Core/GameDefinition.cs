using System.Collections.Immutable;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>What is known of a game without its state.</summary>
public abstract class GameDefinition
{
    public abstract GameMode Mode { get; }

    public string Code => Mode.GetGameCode();

    /// <summary>The feature flag that keeps the game from being played online.</summary>
    public virtual string OfflineFlag => $"{Code.ToLowerInvariant()}_offline";

    public virtual int Players => 4;

    /// <summary>Whether two and two play together. Partners sit opposite each other.</summary>
    public virtual bool HasTeams => false;

    /// <summary>The rules that a host can choose. The first option of each is the default.</summary>
    public virtual IReadOnlyList<GameRuleSettingOptions> Rules => [];

    /// <summary>The rules that feature flags choose. Of two flags for one rule, the first counts.</summary>
    public virtual IReadOnlyList<(string Flag, GameRuleSetting Rule)> FlagRules => [];

    /// <summary>The flags that lay open the hands of all computer players, or of one of them.</summary>
    public virtual (string All, string One)? ShowCardsFlags => null;

    /// <summary>The feature flags that change this game. Developers can switch them by hand.</summary>
    public IEnumerable<string> Flags =>
        [OfflineFlag, .. FlagRules.Select(rule => rule.Flag), .. ShowCardsFlags is var (all, one) ? [all, one] : Array.Empty<string>()];

    /// <summary>Calls a visitor with the type of the game's state, which is not known here.</summary>
    public abstract T Accept<T>(IGameVisitor<T> visitor);
}

/// <summary>Something that can be done with any game.</summary>
public interface IGameVisitor<out T>
{
    T Visit<TData>(GameDefinition<TData> game)
        where TData : GameData;
}

/// <summary>
/// All parts of a game. Offline, online, on the game server and in a trial, it is put together from these.
/// </summary>
public abstract class GameDefinition<TData> : GameDefinition
    where TData : GameData
{
    /// <summary>The state before the first deal.</summary>
    public abstract TData NewGame(IEnumerable<uint> players, float timeLimit);

    /// <summary>The flow of a game with the rules that the host chose. Only public online games are capped to some rounds.</summary>
    public abstract GameFlow<TData> CreateFlow(TData start, IReadOnlyList<GameRuleSetting> rules, bool isCapped, GameHost host);

    public abstract ComputerPlayer<TData> CreateComputerPlayer(IDelay delay, Random random);

    /// <summary>Computer players that don't try to win, by name. Games between them try out the rules alone.</summary>
    public virtual IReadOnlyDictionary<string, Func<IDelay, Random, ComputerPlayer<TData>>> SimplePlayers { get; } =
        new Dictionary<string, Func<IDelay, Random, ComputerPlayer<TData>>>();

    /// <summary>The regions whose cards a seat may not see, the hands of the others first.</summary>
    public abstract ImmutableArray<byte> GetHiddenRegions(int seat);

    /// <summary>The most seconds for which tables show the end of a round before the score.</summary>
    public virtual float SecondsOfRoundEnd => 0;

    /// <summary>Whether the flow waits for a move of this player.</summary>
    public virtual bool MustAct(TData data, uint player) => data.InTurnId == player;

    public abstract bool HasWon(TData data, uint player);

    /// <summary>Whether all players of a game for several have won, or none.</summary>
    public bool IsTie(TData data) => data.PlayerIds.Length > 1 && data.PlayerIds.Select(player => HasWon(data, player)).Distinct().Count() == 1;

    /// <summary>How the states of one seat travel, at one end of a connection.</summary>
    /// <param name="rules">The rules that the host chose. Both ends know them.</param>
    /// <param name="isOnServer">Whether this is the game server's end.</param>
    public abstract IStateFormat<TData> CreateFormat(IReadOnlyList<GameRuleSetting> rules, bool isOnServer);

    /// <summary>Writes a game down as text.</summary>
    public abstract GameRecord<TData> CreateRecord(TextWriter output);

    /// <summary>A computer player at the table.</summary>
    public Seat<TData> CreateComputerSeat(TData start, uint player, GameHost host, CancellationToken ct) => new(
        new GameClient<TData>(player, MustAct, [CreateComputerPlayer(host.Delay, host.RandomOf(start.SeatOf(player)))], ct),
        GetHiddenRegions(start.SeatOf(player)));

    public sealed override T Accept<T>(IGameVisitor<T> visitor) => visitor.Visit(this);
}
