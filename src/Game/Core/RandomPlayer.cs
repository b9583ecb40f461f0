namespace Tavorin.Zorvik.Game.Core;

/// <summary>Decides by chance, and so gets into situations that a player who wants to win would avoid.</summary>
public abstract class RandomPlayer<TData>(IDelay delay, Random random) : ComputerPlayer<TData>(delay)
    where TData : GameData
{
    protected Random Random => random;

    protected bool TossCoin() => random.Next(2) == 0;

    protected T AnyOf<T>(IReadOnlyList<T> all) => all[random.Next(all.Count)];

    protected override TData MakeSimplestMove(TData data, uint player) => Choose(data, player).Next;
}
