using Concentus;
using Concentus.Enums;
using Tavorin.Nimbrel.Engine.Sound;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>
/// Turns the sound of a microphone into frames that are small enough to send. In silence there are none. Disposing it closes
/// the microphone.
/// </summary>
internal sealed class VoiceRecorder(IRecording microphone) : IDisposable
{
    private const int BitsPerSecond = 32000;
    private const int LargestFrame = 1000;

    /// <summary>With a higher value the encoder takes more time, but sounds no better.</summary>
    private const int Complexity = 5;

    /// <summary>
    /// Words begin softly, so these frames before the first loud one are sent, too. They arrive at once, so there are no more of them
    /// than may wait on the listener's device.
    /// </summary>
    private const int FramesBefore = VoiceQueue.Lead - 1;

    /// <summary>Half a second, in frames. Shorter pauses are sent as a part of the speech.</summary>
    private const int LongestPause = 25;

    /// <summary>Sound up to the first level (-60 dB) always counts as silence, and sound above the second (-40 dB) never does.</summary>
    private const float Silence = 0.001f, Loud = 0.01f;

    /// <summary>In ten seconds, the level of the room's noise may double. So a steady sound soon counts as noise, unless it is loud.</summary>
    private const float NoiseGrowth = 1.0014f;

    private readonly IOpusEncoder encoder = CreateEncoder();
    private readonly byte[] encoded = new byte[LargestFrame];

    /// <summary>The frames that were recorded, but not sent yet.</summary>
    private readonly Queue<float[]> frames = new();
    private float[] frame = new float[VoiceStream.FrameSize];
    private int count;
    private int pause = LongestPause;
    private float noise = Loud;

    public bool IsGone => microphone.IsGone;

    /// <summary>Sends what was said since the last call.</summary>
    public void Read(Action<byte[]> send)
    {
        while ((count += microphone.Read(frame.AsSpan(count))) == frame.Length)
        {
            count = 0;
            frames.Enqueue(frame);
            pause = IsHeard(frame) ? 0 : pause + 1;
            while (pause < LongestPause && frames.TryDequeue(out var next))
                send(encoded[..encoder.Encode(next, next.Length, encoded, encoded.Length)]);
            frame = frames.Count > FramesBefore ? frames.Dequeue() : new float[VoiceStream.FrameSize];
        }
    }

    public void Dispose() => microphone.Dispose();

    /// <summary>Whether this is clearly louder than the room. Its noise is the lowest level of the last seconds.</summary>
    private bool IsHeard(float[] samples)
    {
        var level = MathF.Sqrt(samples.Average(sample => sample * sample));
        noise = Math.Clamp(level, Silence / 2, noise * NoiseGrowth);
        return level > Math.Min(2 * noise, Loud);
    }

    private static IOpusEncoder CreateEncoder()
    {
        var encoder = OpusCodecFactory.CreateEncoder(Clip.SampleRate, 1, OpusApplication.OPUS_APPLICATION_VOIP);
        (encoder.Bitrate, encoder.Complexity, encoder.SignalType) = (BitsPerSecond, Complexity, OpusSignal.OPUS_SIGNAL_VOICE);
        // Each frame also holds a rough copy of the one before, in case that gets lost.
        (encoder.UseInbandFEC, encoder.PacketLossPercent) = (true, 10);
        return encoder;
    }
}
