using SDL;
using Tavorin.Nimbrel.Engine.Sound;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>The microphone that the system's settings name. The device records until this is closed.</summary>
/// <param name="stream">What it hears.</param>
/// <param name="close">Sees to it that this is closed, which may take a while.</param>
internal sealed unsafe class Microphone(SDL_AudioStream* stream, Action<Microphone> close) : IRecording
{
    private readonly Lock gate = new();
    private SDL_AudioStream* stream = stream;

    /// <summary>Where there is another one, the system goes on with that.</summary>
    public bool IsGone => !Exists();

    public static bool Exists()
    {
        using var devices = SDL_GetAudioRecordingDevices();
        return devices is { Count: > 0 };
    }

    /// <summary>Null if there is none, or the system does not let the app use it.</summary>
    public static Microphone? Open(Action<Microphone> close)
    {
        var format = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 1, freq = Clip.SampleRate };
        // In pieces of 10 ms, half of the usual, the others hear it sooner.
        SDL_SetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES, "480"u8);
        var stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_RECORDING, &format, null, IntPtr.Zero);
        SDL_ResetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES);
        if (stream is null)
        {
            Log.Warning($"The microphone cannot be opened ({SDL_GetError()}).");
            return null;
        }
        SDL_ResumeAudioStreamDevice(stream);
        return new Microphone(stream, close);
    }

    public int Read(Span<float> samples)
    {
        lock (gate)
        {
            fixed (float* start = samples)
                return Math.Max(0, SDL_GetAudioStreamData(stream, (IntPtr)start, samples.Length * sizeof(float))) / sizeof(float);
        }
    }

    public void Close()
    {
        SDL_AudioStream* closing;
        lock (gate)
        {
            closing = stream;
            stream = null;
        }
        SDL_DestroyAudioStream(closing);
    }

    public void Dispose() => close(this);
}
