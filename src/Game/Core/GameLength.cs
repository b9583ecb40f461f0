namespace Tavorin.Zorvik.Game.Core;

/// <summary>How long a game goes on: to a score, or, when its rounds are capped, to a number of rounds.</summary>
public sealed record GameLength(int MaxRounds, int MaxScore, bool CapRounds = false);
