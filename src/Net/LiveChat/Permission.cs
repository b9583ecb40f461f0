namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>One question to the person, or to the system in their name, whether the app may use something of the device.</summary>
public interface IPermissionRequest
{
    /// <summary>The question was asked.</summary>
    bool Complete { get; }

    bool Granted { get; }

    Task Request();
}

public static class Permission
{
    public static IPermissionRequest GetMicrophonePermissionRequest() => new MicrophonePermissionDefault();
}

/// <summary>Whoever has a microphone may use it, unless the system is in the way.</summary>
public sealed class MicrophonePermissionDefault : IPermissionRequest
{
    public bool Complete { get; private set; }

    public bool Granted { get; private set; } = HasUserAuthorized();

    public static bool HasUserAuthorized() => GameLoop.Current.Machine.HasMicrophone;

    public async Task Request()
    {
        // The systems that ask the person do so when the microphone is opened.
        (await GameLoop.Current.Machine.Record())?.Dispose();
        (Complete, Granted) = (true, HasUserAuthorized());
    }
}
