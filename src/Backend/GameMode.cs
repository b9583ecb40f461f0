namespace Tavorin.Zorvik.Backend;

public enum GameMode
{
    /// <summary>No game.</summary>
    DEFAULT,
    Hearts,
    Spades,
    Solitaire,
    GinRummy,
    Euchre,
    SIZE,
}

public static class GameModeExtensions
{
    /// <summary>What the backend calls a game.</summary>
    public static string GetGameCode(this GameMode gameMode) => gameMode switch
    {
        GameMode.Hearts => "HEARTS",
        GameMode.Spades => "SPADES",
        GameMode.Solitaire => "SOLITAIRE",
        GameMode.GinRummy => "GIN_RUMMY",
        GameMode.Euchre => "EUCHRE",
        _ => throw new ArgumentOutOfRangeException(nameof(gameMode), gameMode, "No such game is played."),
    };
}
