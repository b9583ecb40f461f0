namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>Asks the system, and perhaps the user, whether the app may use a part of the device.</summary>
public interface IPermissionRequest
{
    /// <summary>Whether the request was made.</summary>
    bool Complete { get; }

    bool Granted { get; }

    Task Request();
}

public static class Permission
{
    public static IPermissionRequest GetMicrophonePermissionRequest() => new MicrophonePermissionDefault();
}

/// <summary>Granted if there is a microphone, unless the system refuses it.</summary>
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
