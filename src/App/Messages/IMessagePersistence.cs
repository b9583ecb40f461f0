namespace Tavorin.Zorvik.App.Messages;

/// <summary>Remembers which messages the user has seen.</summary>
public interface IMessagePersistence
{
    void Save(Message message);

    bool IsConfirmed(Message message);
}

/// <summary>Remembers no message, so that each is always shown.</summary>
public sealed class EmptyMessagePersistence : IMessagePersistence
{
    public void Save(Message message)
    {
    }

    public bool IsConfirmed(Message message) => false;
}

/// <summary>Remembers some messages until the next sign-in, and others for good.</summary>
public sealed class LocalMessagePersistence(LocalMessagePerLoginPersistence perLogin, LocalMessagePerInstallPersistence perInstall)
    : IMessagePersistence
{
    /// <summary>Opens the files with the messages that a user has seen.</summary>
    /// <param name="folder">Where the app keeps its files.</param>
    /// <param name="server">
    /// The server's address; null for the backend within the app. Each backend has its own numbers for messages and users.
    /// </param>
    /// <param name="userId">The user who has seen the messages.</param>
    public static LocalMessagePersistence Open(string folder, string? server, long userId)
    {
        var name = server is null ? "LOCAL" : StorageManager.NameOf(server);
        return new(
            new(Path.Combine(folder, server is null ? "MessageCache.json" : $"MessageCache.json_{name}")),
            new(Path.Combine(folder, $"PerInstallMessageCache.json_{name}"), userId));
    }

    public void Save(Message message) => For(message).Save(message);

    public bool IsConfirmed(Message message) => For(message).IsConfirmed(message);

    public void ClearPerLoginSave() => perLogin.ClearSave();

    private IMessagePersistence For(Message message) => message.IsOncePerInstall ? perInstall : perLogin;
}
