/*
 * Gives a game loop the services of the machine, leaving sound and cameras to SoundDevices and
 * Cameras. The file dialog takes the longest way: ChooseFile hands SDL a Question and returns its
 * task at once. SDL later calls Answered, which finds the Question by its handle, frees its memory
 * and completes the task. DesktopWindow makes one machine for each loop and disposes it when that
 * loop ends.
 */
using System.Net.NetworkInformation;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Sound;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

internal sealed unsafe class DesktopMachine(SDL_Window* window, Mixer mixer) : IMachine, IDisposable
{
    public SoundDevices Sound { get; } = new(mixer);

    public Cameras Cameras { get; } = new();

    /// <summary>Opens a made-up camera in place of the machine's own.</summary>
    public Func<ICamera>? MadeUpCamera { private get; set; }

    public string Clipboard
    {
        get => SDL_GetClipboardText() ?? "";
        set => SDL_SetClipboardText(value);
    }

    public bool HasMicrophone => Sound.HasMicrophone;

    /// <summary>
    /// With a made-up camera, Cameras.Exist isn't asked, so this doesn't start SDL's camera system.
    /// </summary>
    public bool HasCamera => MadeUpCamera is not null || Cameras.Exist;

    public bool HasNetwork => NetworkInterface.GetIsNetworkAvailable();

    /// <summary>Links come from messages and the network, so only web pages and letters are opened, never a program or a file.</summary>
    public bool OpenLink(string link)
    {
        // A bare host name without a scheme fails here. Uri turns schemes into small letters, so
        // capitals in the link don't matter.
        if (!Uri.TryCreate(link, UriKind.Absolute, out var uri)
            || !(uri.Scheme == Uri.UriSchemeHttp || uri.Scheme == Uri.UriSchemeHttps || uri.Scheme == Uri.UriSchemeMailto))
        {
            Log.Warning($"This link is neither a web page nor a mail address, so it was not opened: {link}");
            return false;
        }
        if (SDL_OpenURL(uri.AbsoluteUri))
            return true;
        Log.Warning($"{uri.AbsoluteUri} could not be opened: {SDL_GetError()}");
        return false;
    }

    public Task<string?> ChooseFile(string kind, params string[] endings)
    {
        // The endings "png" and "jpg" become the one pattern "png;jpg".
        var question = new Question(kind, string.Join(';', endings));
        SDL_ShowOpenFileDialog(&Answered, question.Handle, window, question.Filter, 1, (byte*)null, false);
        return question.Answer.Task;
    }

    public Task<IRecording?> Record() => Sound.Record();

    public Task<ICamera?> OpenCamera() => MadeUpCamera is null ? Cameras.Open() : Task.FromResult<ICamera?>(MadeUpCamera());

    public void Dispose()
    {
        // This may wait up to a second. DesktopWindow reads AreStuck of both afterwards.
        Cameras.Dispose();
        Sound.Dispose();
    }

    // The system calls this on any thread, when the user has answered the file dialog.
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Answered(IntPtr handle, byte** files, int filter)
    {
        var question = (Question)GCHandle.FromIntPtr(handle).Target!;
        question.End();
        if (files is null)
            question.Answer.SetException(new NotSupportedException($"The file dialog cannot be shown: {SDL_GetError()}"));
        else
            // After "Cancel" there is no file, or one without a name.
            question.Answer.SetResult(Marshal.PtrToStringUTF8((IntPtr)files[0]) is { Length: > 0 } path ? path : null);
    }

    /// <summary>The memory that the file dialog reads while it is open.</summary>
    private sealed class Question
    {
        private GCHandle handle;

        public Question(string kind, string pattern)
        {
            // While the dialog is open, SDL holds this object only as a number, so the handle must
            // keep the collector from taking it.
            handle = GCHandle.Alloc(this);
            Filter = (SDL_DialogFileFilter*)NativeMemory.Alloc((nuint)sizeof(SDL_DialogFileFilter));
            *Filter = new SDL_DialogFileFilter
            {
                name = (byte*)Marshal.StringToCoTaskMemUTF8(kind),
                pattern = (byte*)Marshal.StringToCoTaskMemUTF8(pattern),
            };
        }

        /// <summary>
        /// Without this option, the code that awaits the answer could run inside SDL's callback.
        /// </summary>
        public TaskCompletionSource<string?> Answer { get; } = new(TaskCreationOptions.RunContinuationsAsynchronously);

        public IntPtr Handle => GCHandle.ToIntPtr(handle);

        public SDL_DialogFileFilter* Filter { get; }

        /// <summary>
        /// Must run only once, and Handle and Filter are invalid afterwards. The texts go first,
        /// because their addresses are read from Filter.
        /// </summary>
        public void End()
        {
            Marshal.FreeCoTaskMem((IntPtr)Filter->name);
            Marshal.FreeCoTaskMem((IntPtr)Filter->pattern);
            NativeMemory.Free(Filter);
            handle.Free();
        }
    }
}
