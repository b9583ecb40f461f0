using Concentus;
using Concentus.Enums;
using Tavorin.Nimbrel.Engine.Sound;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>Turns what a microphone hears into frames that are small enough to send. Disposing it closes the microphone.</summary>
internal sealed class VoiceRecorder(IRecording microphone) : IDisposable
{
    private const int BitsPerSecond = 32000;
    private const int LargestFrame = 1000;

    /// <summary>From here on the encoder takes more time than anybody hears.</summary>
    private const int Complexity = 5;

    private readonly IOpusEncoder encoder = CreateEncoder();
    private readonly float[] samples = new float[VoiceStream.FrameSize];
    private readonly byte[] encoded = new byte[LargestFrame];
    private int count;

    /// <summary>The next 20 ms; nothing until they are complete.</summary>
    public byte[]? Read()
    {
        count += microphone.Read(samples.AsSpan(count));
        if (count < samples.Length)
            return null;
        count = 0;
        return encoded[..encoder.Encode(samples, samples.Length, encoded, encoded.Length)];
    }

    public void Dispose() => microphone.Dispose();

    private static IOpusEncoder CreateEncoder()
    {
        var encoder = OpusCodecFactory.CreateEncoder(Clip.SampleRate, 1, OpusApplication.OPUS_APPLICATION_VOIP);
        // Sending nothing in silence (UseDTX) would save little, and takes whoever hums or whistles for silent.
        (encoder.Bitrate, encoder.Complexity, encoder.SignalType) = (BitsPerSecond, Complexity, OpusSignal.OPUS_SIGNAL_VOICE);
        // Each frame also holds a rough copy of the one before, in case that gets lost.
        (encoder.UseInbandFEC, encoder.PacketLossPercent) = (true, 10);
        return encoder;
    }
}
