namespace Tavorin.Nimbrel.Engine.Sound;

/// <summary>The app's own sounds. Cards never sound the same twice, so each of their sounds has a few takes.</summary>
public static class Tones
{
    private const double C4 = 261.63, E4 = 329.63, G4 = 392, C5 = 523.25, E5 = 659.26, G5 = 783.99, B5 = 987.77, C6 = 1046.5, E6 = 1318.51;

    /// <summary>A card drawn over the cloth.</summary>
    public static IReadOnlyList<Clip> CardSlide { get; } = Takes(take => new Sketch(0.24)
        .Hiss(0, 0.23, 1500, 2900 + (200 * take), 1, swell: 0.45, seed: take)
        .Hiss(0.02, 0.18, 500, 700, 0.5, swell: 0.4, seed: take + 10)
        .Finish($"card slide {take}", 0.35f));

    /// <summary>A card put down.</summary>
    public static IReadOnlyList<Clip> CardSnap { get; } = Takes(take => new Sketch(0.14)
        .Hiss(0, 0.045, 3200 + (250 * take), 1700, 1, swell: 0.06, seed: take + 20)
        .Knock(0.002, 210 + (12 * take), 0.45, 0.022)
        .Finish($"card snap {take}", 0.5f));

    /// <summary>A card thrown from the dealer's hand: short and light, since fifty follow each other.</summary>
    public static IReadOnlyList<Clip> Deal { get; } = Takes(take => new Sketch(0.16)
        .Hiss(0, 0.085, 1900, 3400 + (200 * take), 0.7, swell: 0.6, seed: take + 30)
        .Hiss(0.07, 0.04, 2800, 1600, 1, swell: 0.08, seed: take + 40)
        .Knock(0.072, 190 + (10 * take), 0.3, 0.018)
        .Finish($"deal {take}", 0.35f));

    /// <summary>A button is pressed.</summary>
    public static Clip Press { get; } = new Sketch(0.09)
        .Knock(0, 820, 1, 0.012)
        .Hiss(0, 0.012, 3000, 2000, 0.3, swell: 0.1, seed: 50)
        .Finish("press", 0.3f);

    public static Clip Win { get; } = new Sketch(1.7)
        .Bell(0, C5, 0.7, 0.3).Bell(0.11, E5, 0.7, 0.3).Bell(0.22, G5, 0.75, 0.35).Bell(0.36, C6, 1, 0.4).Bell(0.36, E5, 0.4, 0.4)
        .Finish("win", 0.5f);

    public static Clip Lose { get; } = new Sketch(1.3)
        .Bell(0, G4, 0.9, 0.25).Bell(0.17, E4, 0.9, 0.28).Bell(0.36, C4, 1, 0.32)
        .Finish("lose", 0.4f);

    public static Clip Message { get; } = new Sketch(0.8)
        .Bell(0, G5, 0.8, 0.14).Bell(0.1, C6, 1, 0.2)
        .Finish("message", 0.35f);

    public static Clip Coin { get; } = new Sketch(0.7)
        .Bell(0, B5, 0.8, 0.06).Bell(0.07, E6, 1, 0.16).Bell(0.07, E6 * 2.01, 0.25, 0.08)
        .Finish("coin", 0.35f);

    private static Clip[] Takes(Func<int, Clip> make) => [make(1), make(2), make(3)];
}
