namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>
/// The four suits as SVG paths on a grid of 100, for cards and texts alike: fonts draw them too differently, and some in colours of their own.
/// Round shapes reach further than pointed ones, so that all four look equally large.
/// </summary>
public static class SuitOutlines
{
    public const string Clubs =
        "M50,3 A22.5,22.5 0 0 1 68.5,38.5 A22.5,22.5 0 1 1 54.5,71 C55,83 59,91 67,97 L33,97 C41,91 45,83 45.5,71 " +
        "A22.5,22.5 0 1 1 31.5,38.5 A22.5,22.5 0 0 1 50,3 Z";

    public const string Diamonds = "M50,1 C58,18 72,36 87,50 C72,64 58,82 50,99 C42,82 28,64 13,50 C28,36 42,18 50,1 Z";

    public const string Hearts =
        "M50,96 C40,78 4,60 4,31 C4,15 15,5 28,5 C38,5 46,11 50,21 C54,11 62,5 72,5 C85,5 96,15 96,31 C96,60 60,78 50,96 Z";

    public const string Spades =
        "M50,2 C60,20 95,38 95,63 C95,77 85,85 74,85 C65,85 58,81 54,74 C55,85 59,92 67,97 L33,97 C41,92 45,85 46,74 " +
        "C42,81 35,85 26,85 C15,85 5,77 5,63 C5,38 40,20 50,2 Z";
}
