namespace Tavorin.Zorvik.Backend;

/// <summary>A game that people can choose, as the backend lists it.</summary>
public sealed record GamesData(long GameId, string GameCode, int PlayersMax);
