using System.Numerics;

namespace Tavorin.Nimbrel.Engine.Sound;

/// <summary>A clip in the making: sounds are laid over each other, then brought to a level.</summary>
internal sealed class Sketch(double seconds)
{
    /// <summary>The partials of a soft bell: how much higher, how loud, and how long each rings compared with the first.</summary>
    private static readonly (double Ratio, double Level, double Ring)[] Partials =
        [(1, 1, 1), (2, 0.32, 0.6), (3, 0.1, 0.4), (4.16, 0.06, 0.25)];

    private readonly float[] samples = new float[(int)(seconds * Clip.SampleRate)];

    /// <summary>A struck note, which loses two thirds of its strength while it rings once.</summary>
    public Sketch Bell(double at, double hertz, double level, double ring)
    {
        foreach (var (ratio, part, share) in Partials)
        {
            // A pointer that turns once per wave and shrinks: much quicker than a sine for each sample.
            var turn = Complex.FromPolarCoordinates(Math.Exp(-1 / (ring * share * Clip.SampleRate)), hertz * ratio * Math.Tau / Clip.SampleRate);
            var pointer = new Complex(part * level, 0);
            Add(at, time =>
            {
                pointer *= turn;
                return pointer.Imaginary * Math.Min(time / 0.004, 1);
            });
        }
        return this;
    }

    /// <summary>A dull knock, whose pitch falls to half on its way.</summary>
    public Sketch Knock(double at, double hertz, double level, double ring)
    {
        var phase = 0.0;
        Add(at, time =>
        {
            phase += hertz * (0.5 + (0.5 * Math.Exp(-time / ring))) * Math.Tau / Clip.SampleRate;
            return Math.Sin(phase) * Math.Exp(-time / ring) * Math.Min(time / 0.001, 1) * level;
        });
        return this;
    }

    /// <summary>The sound of paper over cloth: noise around a pitch that moves from one to another. It swells and dies away.</summary>
    public Sketch Hiss(double at, double length, double fromHertz, double toHertz, double level, double swell, int seed)
    {
        var noise = new Random(seed);
        var (soft, low, band) = (0.0, 0.0, 0.0);
        Add(at, time =>
        {
            var part = time / length;
            if (part >= 1)
                return 0;
            // White noise is harsh, so its high frequencies are damped first. Then a state-variable filter lets through what is near the pitch.
            soft += 0.3 * ((noise.NextDouble() * 2) - 1 - soft);
            var pitch = 2 * Math.Sin(Math.PI * double.Lerp(fromHertz, toHertz, part) / Clip.SampleRate);
            low += pitch * band;
            band += pitch * (soft - low - (1.2 * band));
            var loudness = part < swell ? Math.Sin(part / swell * Math.PI / 2) : Math.Cos((part - swell) / (1 - swell) * Math.PI / 2);
            return 2.2 * band * loudness * loudness * level;
        });
        return this;
    }

    /// <summary>Makes the clip: its loudest sample gets the value of the peak, and its end is faded out.</summary>
    public Clip Finish(string name, float peak)
    {
        const int FadeSamples = Clip.SampleRate / 100;
        for (var i = 0; i < FadeSamples; i++)
            samples[^(i + 1)] *= (float)i / FadeSamples;
        var factor = peak / samples.Max(MathF.Abs);
        for (var i = 0; i < samples.Length; i++)
            samples[i] *= factor;
        return new Clip(name, samples);
    }

    private void Add(double at, Func<double, double> sound)
    {
        var first = (int)(at * Clip.SampleRate);
        for (var i = first; i < samples.Length; i++)
            samples[i] += (float)sound((double)(i - first) / Clip.SampleRate);
    }
}
