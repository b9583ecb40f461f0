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
