using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Sound;

namespace Tavorin.Nimbrel.Engine;

/// <summary>The services of the user's machine, besides the picture, the pointer, the keys and the sound.</summary>
public interface IMachine
{
    string Clipboard { get; set; }

    /// <summary>Whether there is any network. That doesn't mean that the backend can be reached.</summary>
    bool HasNetwork { get; }

    /// <summary>Opens a web page, or begins an e-mail, in the user's own program for that. Answers whether that worked.</summary>
    bool OpenLink(string link);

    /// <summary>Lets the user choose a file with one of the given endings ("png"); null if the user chose none.</summary>
    /// <exception cref="NotSupportedException">This machine has no dialog for that.</exception>
    Task<string?> ChooseFile(string kind, params string[] endings);

    /// <summary>Whether there is a microphone that can be opened.</summary>
    bool HasMicrophone { get; }

    /// <summary>Opens the microphone until the recording is disposed; null without one. That can take the system a while.</summary>
    Task<IRecording?> Record();

    /// <summary>Whether there is a camera. Another program may have taken it, or the system may refuse it.</summary>
    bool HasCamera { get; }

    /// <summary>
    /// Opens the camera until the result is disposed of; null if that isn't possible. The system may ask the user first. Both this and
    /// <see cref="HasCamera"/> are for the main thread.
    /// </summary>
    Task<ICamera?> OpenCamera();
}

/// <summary>A machine that only notes what it was asked for: that of tests, pictures and the game server.</summary>
public sealed class ManualMachine : IMachine
{
    public string Clipboard { get; set; } = "";

    public bool HasNetwork { get; set; } = true;

    public List<string> OpenedLinks { get; } = [];

    /// <summary>The file that <see cref="ChooseFile"/> answers.</summary>
    public string? File { get; set; }

    /// <summary>The recording that <see cref="Record"/> answers; null for a machine without a microphone.</summary>
    public IRecording? Microphone { get; set; }

    /// <summary>Ends when the system has opened the microphone or the camera.</summary>
    public Task Opening { get; set; } = Task.CompletedTask;

    public bool HasMicrophone => Microphone is not null;

    /// <summary>
    /// Makes the camera that <see cref="OpenCamera"/> answers, or null for one that can't be opened. Null for a machine without a camera.
    /// </summary>
    public Func<ICamera?>? Camera { get; set; }

    public bool HasCamera => Camera is not null;

    public bool OpenLink(string link)
    {
        OpenedLinks.Add(link);
        return true;
    }

    public Task<string?> ChooseFile(string kind, params string[] endings) => Task.FromResult(File);

    public async Task<IRecording?> Record()
    {
        await Opening.ConfigureAwait(false);
        return Microphone;
    }

    public async Task<ICamera?> OpenCamera()
    {
        await Opening;
        return Camera?.Invoke();
    }
}
