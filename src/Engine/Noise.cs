namespace Tavorin.Nimbrel.Engine;

/// <summary>A random value that changes smoothly from place to place.</summary>
public static class Noise
{
    /// <summary>A value from 0 to 1. The same place always has the same value.</summary>
    public static float At(float x, float y)
    {
        var (left, bottom) = (MathF.Floor(x), MathF.Floor(y));
        var (right, up) = (x - left, y - bottom);
        var lower = float.Lerp(Slope(left, bottom, right, up), Slope(left + 1, bottom, right - 1, up), Smooth(right));
        var upper = float.Lerp(Slope(left, bottom + 1, right, up - 1), Slope(left + 1, bottom + 1, right - 1, up - 1), Smooth(right));
        return Math.Clamp((float.Lerp(lower, upper, Smooth(up)) + 1) / 2, 0, 1);
    }

    private static float Smooth(float way) => way * way * way * ((way * ((way * 6) - 15)) + 10);

    /// <summary>Each corner of the grid rises in a direction of its own.</summary>
    private static float Slope(float cornerX, float cornerY, float x, float y)
    {
        var mixed = ((uint)(int)cornerX * 0x9E3779B1) ^ ((uint)(int)cornerY * 0x85EBCA77);
        mixed = (mixed ^ (mixed >> 15)) * 0xC2B2AE3D;
        var (sin, cos) = MathF.SinCos((mixed >> 8) * (MathF.Tau / (1 << 24)));
        return ((x * cos) + (y * sin)) * MathF.Sqrt(2);
    }
}
