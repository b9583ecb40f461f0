namespace Tavorin.Nimbrel.Engine.Tweens;

/// <summary>
/// How a change is spread over its time: "in" begins gently, "out" ends gently.
/// The numbers are stored with animation settings, so their order is fixed.
/// </summary>
public enum Ease
{
    Unset, Linear,
    InSine, OutSine, InOutSine,
    InQuad, OutQuad, InOutQuad,
    InCubic, OutCubic, InOutCubic,
    InQuart, OutQuart, InOutQuart,
    InQuint, OutQuint, InOutQuint,
    InExpo, OutExpo, InOutExpo,
    InCirc, OutCirc, InOutCirc,
    InElastic, OutElastic, InOutElastic,
    InBack, OutBack, InOutBack,
    InBounce, OutBounce, InOutBounce,

    /// <summary>Goes to the end and back a few times, and stops at the end.</summary>
    Flash,
    InFlash, OutFlash, InOutFlash,
}

public static class EaseCurves
{
    private const int Flashes = 5;

    /// <summary>The "in" curve of each family; the other two are its mirror images.</summary>
    private static readonly Func<double, double>[] Families =
    [
        t => 1 - Math.Cos(t * Math.PI / 2),
        t => t * t,
        t => t * t * t,
        t => Math.Pow(t, 4),
        t => Math.Pow(t, 5),
        t => Math.Pow(2, 10 * (t - 1)),
        t => 1 - Math.Sqrt(1 - (t * t)),
        t => -Math.Pow(2, 10 * (t - 1)) * Math.Sin((t - 1.075) * 2 * Math.PI / 0.3),
        t => t * t * ((2.70158 * t) - 1.70158),
        t => 1 - Fall(1 - t),
    ];

    /// <summary>How much of the change is done after a part of its time; both go from 0 to 1, some curves beyond on their way.</summary>
    public static double At(this Ease ease, double time) => time switch
    {
        <= 0 => 0,
        >= 1 => 1,
        _ => ease switch
        {
            Ease.Unset => At(Ease.OutQuad, time),
            Ease.Linear => time,
            Ease.Flash => ThereAndBack(time),
            > Ease.Flash => ThereAndBack(At(Ease.InQuad + (ease - Ease.InFlash), time)),
            _ => Mirrored(Families[(ease - Ease.InSine) / 3], (ease - Ease.InSine) % 3, time),
        },
    };

    private static double Mirrored(Func<double, double> curve, int way, double t) => way switch
    {
        0 => curve(t),
        1 => 1 - curve(1 - t),
        _ => t < 0.5 ? curve(2 * t) / 2 : 1 - (curve(2 - (2 * t)) / 2),
    };

    /// <summary>A ball that falls to 1 and bounces three times, half as long each time.</summary>
    private static double Fall(double t)
    {
        var (at, middle, half) = (t * 2.75, 0.0, 1.0);
        while (at > middle + half)
        {
            middle += half * 1.5;
            half /= 2;
        }
        return ((at - middle) * (at - middle)) + 1 - (half * half);
    }

    private static double ThereAndBack(double t)
    {
        var strokes = t * Flashes;
        var part = strokes % 1;
        return (int)strokes % 2 == 0 ? part : 1 - part;
    }
}
