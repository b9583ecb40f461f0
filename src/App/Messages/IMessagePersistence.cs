namespace Tavorin.Zorvik.App.Messages;

/// <summary>Knows which messages somebody has seen.</summary>
public interface IMessagePersistence
{
    void Save(Message message);

    bool IsConfirmed(Message message);
}

/// <summary>Forgets everything, so that a message comes each time.</summary>
public sealed class EmptyMessagePersistence : IMessagePersistence
{
    public void Save(Message message)
    {
    }

    public bool IsConfirmed(Message message) => false;
}

/// <summary>Notes each message where it belongs: for this sign-in, or for good.</summary>
public sealed class LocalMessagePersistence(LocalMessagePerLoginPersistence perLogin, LocalMessagePerInstallPersistence perInstall)
    : IMessagePersistence
{
    /// <summary>Opens the notes on what a user was told.</summary>
    /// <param name="folder">Where the app keeps its files.</param>
    /// <param name="server">
    /// The address of the server that has told it; null for the backend within the app. Each numbers its messages and its users by itself.
    /// </param>
    /// <param name="userId">Whom it was told.</param>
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
