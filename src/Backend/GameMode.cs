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
    /// <summary>The code by which the backend names a game.</summary>
    public static string GetGameCode(this GameMode gameMode) => gameMode switch
    {
        GameMode.Hearts => "HEARTS",
        GameMode.Spades => "SPADES",
        GameMode.Solitaire => "SOLITAIRE",
        GameMode.GinRummy => "GIN_RUMMY",
        GameMode.Euchre => "EUCHRE",
        _ => throw new ArgumentOutOfRangeException(nameof(gameMode), gameMode, "No such game is played."),
    };

    /// <summary>The game with a code of the backend. An unknown code is logged, and gives Hearts.</summary>
    public static GameMode GetGameMode(string gameCode) => FindGameMode(gameCode) ?? GameMode.Hearts;

    /// <summary>The game with a code of the backend. An unknown code is logged, and gives null.</summary>
    public static GameMode? FindGameMode(string? gameCode)
    {
        for (var mode = GameMode.DEFAULT + 1; mode < GameMode.SIZE; mode++)
        {
            if (mode.GetGameCode() == gameCode)
                return mode;
        }
        Log.Error($"The GameMode with code {gameCode} is not yet supported!");
        return null;
    }
}
