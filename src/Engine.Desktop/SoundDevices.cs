using System.Runtime.InteropServices;
using SDL;
using Tavorin.Nimbrel.Engine.Sound;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>
/// The loudspeaker and the microphones. On a machine without sound the app goes on in silence. Opening or closing a device, such as a wireless
/// headset, may take the system a second, so both are done on other threads, one device at a time.
/// </summary>
internal sealed class SoundDevices : IDisposable
{
    /// <summary>After so much silence the loudspeaker is closed, since it takes more of the processor than all else at rest.</summary>
    private const double SecondsToSleep = 30;

    /// <summary>The most seconds between two tries to open a loudspeaker.</summary>
    private const double LongestWait = 30;

    /// <summary>How long the start and the end of the app wait for the system's sound server, which may have frozen.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(1);

    /// <summary>
    /// Held while SDL opens, closes or looks for devices. The process has only one such sound, also if the app starts anew while the system's sound
    /// server is frozen.
    /// </summary>
    private static readonly Lock Gate = new();

    /// <summary>Held while SDL's sound ends and starts anew, or fetches events. Both at once would crash the app.</summary>
    private static readonly Lock Restart = new();

    private readonly Mixer mixer;
    private readonly List<Microphone> microphones = [];
    private Loudspeaker? loudspeaker;
    private bool disposed;

    /// <summary>The last look at the devices, on another thread.</summary>
    private Task look;
    private double lastLook;
    private double lastSound = double.NegativeInfinity;

    /// <summary>The seconds until the next try to open a loudspeaker, if the last one has failed.</summary>
    private double wait;
    private volatile bool isMicrophoneListed;

    /// <summary>Set after the system has refused to open the microphone.</summary>
    private volatile bool microphoneFailed;

    public SoundDevices(Mixer mixer)
    {
        this.mixer = mixer;
        look = Task.Run(Start);
        look.Wait(Patience);

        void Start()
        {
            lock (Gate)
            {
                // Another start would have to be ended as well, each time that the sound starts anew.
                if (SDL_WasInit(SDL_InitFlags.SDL_INIT_AUDIO) == 0)
                    SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
                FindMicrophone();
            }
        }
    }

    /// <summary>Whether there is a microphone that can be opened.</summary>
    public bool HasMicrophone => isMicrophoneListed && !microphoneFailed;

    /// <summary>Whether the system still holds a device after <see cref="Dispose"/>.</summary>
    public bool AreStuck { get; private set; }

    /// <summary>
    /// Looks after the devices once a second, or at once when there is something to play on a closed loudspeaker. The window calls this in
    /// each frame.
    /// </summary>
    public void Follow()
    {
        var now = Clock.WallTime.TotalSeconds;
        var hasSound = mixer.HasSound;
        if (hasSound)
            lastSound = now;
        if (!look.IsCompleted)
            return;
        // What can't be heard now isn't played later.
        if (wait > 0)
            mixer.Clear();
        // A sound opens a sleeping loudspeaker at once.
        var pause = hasSound && loudspeaker is null ? wait : Math.Max(wait, 1);
        if (now - lastLook < pause)
            return;
        lastLook = now;
        var isSilent = now - lastSound > SecondsToSleep;
        look = Task.Run(() => Look(isSilent));
    }

    /// <summary>Fetches the system's events. While its sound server is frozen, SDL's sound doesn't start, so this waits only a moment.</summary>
    public void PumpEvents()
    {
        const int LongestRestart = 50;
        var isAlone = Restart.TryEnter(LongestRestart);
        SDL_PumpEvents();
        if (isAlone)
            Restart.Exit();
    }

    public Task<IRecording?> Record() => Task.Run(IRecording? () =>
    {
        lock (Gate)
        {
            var microphone = disposed ? null : Open(() => Microphone.Open(this));
            microphoneFailed = microphone is null;
            if (microphone is not null)
                microphones.Add(microphone);
            return microphone;
        }
    });

    public void Close(Microphone microphone) => Task.Run(() =>
    {
        lock (Gate)
        {
            microphone.Close();
            microphones.Remove(microphone);
        }
    });

    public void Dispose()
    {
        AreStuck = !Task.Run(End).Wait(Patience);

        void End()
        {
            lock (Gate)
            {
                disposed = true;
                CloseAll();
            }
        }
    }

    private void Look(bool isSilent)
    {
        lock (Gate)
        {
            if (disposed)
                return;
            if (loudspeaker?.IsLost() == true)
            {
                mixer.Clear();
                StartAnew();
            }
            // With an open microphone the loudspeaker stays open, too, since it shows whether the system's sound server has ended. Then the
            // microphone is gone first, and the loudspeaker stays until it is lost: SDL goes on opening devices that are gone.
            var isNeeded = !isSilent || microphones.Count > 0;
            if (loudspeaker is null && isNeeded)
                OpenLoudspeaker();
            else if (loudspeaker is { IsAlive: true } && !isNeeded)
                CloseLoudspeaker();
            FindMicrophone();
        }
    }

    private void OpenLoudspeaker()
    {
        loudspeaker = Open(() => Loudspeaker.Open(mixer));
        if (loudspeaker is null && wait == 0)
            Log.Warning($"There is no loudspeaker to play on ({SDL_GetError()}).");
        wait = loudspeaker is null ? Math.Clamp(2 * wait, 1, LongestWait) : 0;
    }

    /// <summary>Opens a device. If that fails and no other is open, the system's sound server may have restarted, or started after the app.</summary>
    private T? Open<T>(Func<T?> open)
        where T : class
    {
        if (open() is { } device)
            return device;
        if (loudspeaker is not null || microphones.Count > 0)
            return null;
        StartAnew();
        return open();
    }

    /// <summary>SDL finds the system's sound server only when its sound starts, and leaves no device open then.</summary>
    private void StartAnew()
    {
        CloseAll();
        // Each time that SDL lets go of this library of Linux, 140 kB of its settings stay in memory. So it is kept.
        NativeLibrary.TryLoad("libasound.so.2", out _);
        lock (Restart)
        {
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
            SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        }
    }

    private void CloseAll()
    {
        CloseLoudspeaker();
        microphones.ForEach(microphone => microphone.Close());
        microphones.Clear();
    }

    private void CloseLoudspeaker()
    {
        loudspeaker?.Dispose();
        loudspeaker = null;
    }

    private void FindMicrophone()
    {
        using var devices = SDL_GetAudioRecordingDevices();
        isMicrophoneListed = devices is { Count: > 0 };
    }
}
