namespace Tavorin.Zorvik.Game.Core;

/// <summary>
/// One kind of move. Seats answer with a whole state, but the flow believes only the move in it: it reads the move,
/// checks it against its own state and applies it there. Seats apply their choice in the same way.
/// </summary>
/// <param name="Read">Reads the choice out of a player's answer, such as a bid or a card id.</param>
/// <param name="IsAllowed">Whether the rules let the player do that now.</param>
/// <param name="Apply">The state after the move.</param>
public sealed record Move<TData, TMove>(
    Func<TData, uint, TMove> Read,
    Func<TData, uint, TMove, bool> IsAllowed,
    Func<TData, uint, TMove, TData> Apply)
{
    /// <summary>The rule that forbids a choice, to explain it to the player.</summary>
    public Func<TData, uint, TMove, CardRule> WhyNot { get; init; } = (_, _, _) => CardRule.None;
}
