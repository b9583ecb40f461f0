using Concentus;
using Concentus.Enums;
using Tavorin.Nimbrel.Engine.Sound;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>
/// Turns what a microphone hears into frames that are small enough to send. While nobody speaks there are none. Disposing it closes the
/// microphone.
/// </summary>
internal sealed class VoiceRecorder(IRecording microphone) : IDisposable
{
    private const int BitsPerSecond = 32000;
    private const int LargestFrame = 1000;

    /// <summary>From here on the encoder takes more time than anybody hears.</summary>
    private const int Complexity = 5;

    /// <summary>
    /// Words begin softly, so these frames before the first loud one are sent, too. All of them come at once, just as many as the listener's
    /// device lets wait.
    /// </summary>
    private const int FramesBefore = VoiceQueue.Lead - 1;

    /// <summary>In frames, half a second. Shorter pauses belong to what somebody says.</summary>
    private const int LongestPause = 25;

    /// <summary>What is no louder than this is silence (-60 dB), and what is louder than that never is (-40 dB).</summary>
    private const float Silence = 0.001f, Loud = 0.01f;

    /// <summary>What goes on for ten seconds is taken for noise of the room, unless it is loud: in that time the noise may double.</summary>
    private const float NoiseGrowth = 1.0014f;

    private readonly IOpusEncoder encoder = CreateEncoder();
    private readonly byte[] encoded = new byte[LargestFrame];

    /// <summary>Recorded and not sent.</summary>
    private readonly Queue<float[]> frames = new();
    private float[] frame = new float[VoiceStream.FrameSize];
    private int count;
    private int pause = LongestPause;
    private float noise = Loud;

    public bool IsGone => microphone.IsGone;

    /// <summary>Hands on whatever was said since.</summary>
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

    /// <summary>Whether this is clearly louder than the room, whose noise is the least that was heard of late.</summary>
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
