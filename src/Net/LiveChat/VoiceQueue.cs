namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>How the next 20 ms of a voice are made.</summary>
internal enum VoiceStep
{
    /// <summary>There is no voice.</summary>
    Pause,

    /// <summary>Decoded from the frame that is due.</summary>
    Frame,

    /// <summary>Decoded from the frame after the lost one, which holds a rough copy of it.</summary>
    Repair,

    /// <summary>Made up, because the frame that is due is lost or late: the voice goes on as it was.</summary>
    Invent,

    /// <summary>Decoded from a frame that doesn't follow the last one.</summary>
    Jump,

    /// <summary>The voice fades away.</summary>
    Fade,
}

/// <summary>
/// The frames of a voice on their way from the network to the loudspeaker. A few always wait, because the next one may be late.
/// Lost frames are made up for. If more frames wait than needed, some are skipped: the clocks of two sound cards never agree,
/// and the voice would come later and later.
/// </summary>
internal sealed class VoiceQueue
{
    /// <summary>So many frames have to wait before a voice begins (60 ms).</summary>
    public const int Lead = 3;

    /// <summary>The most frames in a row that can be made up for.</summary>
    private const int LongestLoss = 5;

    /// <summary>After a stall, many frames come at once. With more than this, the voice would be too late.</summary>
    private const int MostWaiting = 8;

    /// <summary>After so many frames (2 s), unneeded ones are skipped.</summary>
    private const int TimeToSkip = 100;

    private readonly SortedList<int, byte[]> waiting = [];
    private bool isSpeaking;

    /// <summary>The number of the frame that is due.</summary>
    private int due;

    /// <summary>Whether the frame that is due doesn't follow the last one.</summary>
    private bool jumps;

    /// <summary>How many times in a row no frame was there.</summary>
    private int missing;

    /// <summary>How many frames were taken since <see cref="least"/> began anew.</summary>
    private int taken;

    /// <summary>The fewest frames that waited since then.</summary>
    private int least;

    public bool HasVoice => isSpeaking || waiting.Count >= Lead;

    /// <summary>How many frames wait, if the lost ones among them are counted.</summary>
    private int Ahead => waiting.GetKeyAtIndex(waiting.Count - 1) - due + 1;

    public void Add(int number, byte[] sound)
    {
        if (isSpeaking && number < due)
            return;
        waiting[number] = sound;
        if (waiting.Count <= MostWaiting)
            return;
        KeepNewest();
        // More frames may follow at once, so the next call of Take skips to the newest again.
        isSpeaking = false;
    }

    /// <param name="sound">The frame to decode, if the step needs one.</param>
    public VoiceStep Take(out byte[]? sound)
    {
        sound = null;
        if (!HasVoice)
            return VoiceStep.Pause;
        if (!isSpeaking)
        {
            KeepNewest();
            isSpeaking = true;
        }
        if (waiting.Count == 0)
        {
            (taken, jumps) = (0, true);
            isSpeaking = ++missing < LongestLoss;
            return isSpeaking ? VoiceStep.Invent : VoiceStep.Fade;
        }

        missing = 0;
        if (waiting.GetKeyAtIndex(0) - due > LongestLoss)
            KeepNewest();
        SkipWhatIsNotNeeded();
        var first = waiting.GetKeyAtIndex(0);
        if (first != due++)
        {
            sound = first == due ? waiting.GetValueAtIndex(0) : null;
            return sound is null ? VoiceStep.Invent : VoiceStep.Repair;
        }
        sound = waiting.GetValueAtIndex(0);
        waiting.RemoveAt(0);
        var step = jumps ? VoiceStep.Jump : VoiceStep.Frame;
        jumps = false;
        return step;
    }

    /// <summary>Skips the frames that have waited all the time. They only make the voice late.</summary>
    private void SkipWhatIsNotNeeded()
    {
        least = taken == 0 ? Ahead : Math.Min(least, Ahead);
        if (++taken < TimeToSkip)
            return;
        taken = 0;
        if (least >= Lead)
            GoTo(due + least - Lead + 1);
    }

    private void KeepNewest() => GoTo(waiting.GetKeyAtIndex(Math.Max(0, waiting.Count - Lead)));

    private void GoTo(int number)
    {
        while (waiting.GetKeyAtIndex(0) < number)
            waiting.RemoveAt(0);
        (due, jumps) = (number, true);
    }
}
