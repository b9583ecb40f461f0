namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>How the next 20 ms of a voice are made.</summary>
internal enum VoiceStep
{
    /// <summary>Nobody speaks.</summary>
    Pause,

    /// <summary>From the frame that is due.</summary>
    Frame,

    /// <summary>From the one after it, which knows something of the one that is lost.</summary>
    Repair,

    /// <summary>The frame that is due is lost or late, so the voice goes on as it was.</summary>
    Invent,

    /// <summary>From a frame that doesn't follow the last one.</summary>
    Jump,

    /// <summary>The voice fades away.</summary>
    Fade,
}

/// <summary>
/// The frames of a voice on their way from the network to the loudspeaker. A few always wait, so that the next one may be late. What is
/// lost is made up for, what is late is heard later, and what has waited for longer than needed is skipped. So the voice goes on, though the
/// clocks of two sound cards never agree.
/// </summary>
internal sealed class VoiceQueue
{
    /// <summary>So many frames wait before somebody is heard, 60 ms.</summary>
    public const int Lead = 3;

    /// <summary>There is nothing to make up for a longer loss.</summary>
    private const int LongestLoss = 5;

    /// <summary>After a stall, all that was said meanwhile comes at once. More than this would be heard too late.</summary>
    private const int MostWaiting = 8;

    /// <summary>In frames, 2 s.</summary>
    private const int TimeToSkip = 100;

    private readonly SortedList<int, byte[]> waiting = [];
    private bool isSpeaking;

    /// <summary>The number of the frame that is due.</summary>
    private int due;

    /// <summary>Whether that one doesn't follow the last.</summary>
    private bool jumps;

    /// <summary>For how many frames nothing has come.</summary>
    private int missing;

    /// <summary>How many frames were taken since <see cref="least"/> began anew.</summary>
    private int taken;

    /// <summary>How many have waited at the worst of these moments.</summary>
    private int least;

    /// <summary>How far the newest frame is ahead, those that got lost included.</summary>
    private int Ahead => waiting.GetKeyAtIndex(waiting.Count - 1) - due + 1;

    public void Add(int number, byte[] sound)
    {
        if (isSpeaking && number < due)
            return;
        waiting[number] = sound;
        if (waiting.Count <= MostWaiting)
            return;
        KeepNewest();
        // Still more may come at once.
        isSpeaking = false;
    }

    /// <param name="sound">The frame to decode, if the step needs one.</param>
    public VoiceStep Take(out byte[]? sound)
    {
        sound = null;
        if (!isSpeaking)
        {
            if (waiting.Count < Lead)
                return VoiceStep.Pause;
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

    /// <summary>Each frame that is never needed only makes the voice late.</summary>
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
