namespace Tavorin.Zorvik.App.Messages;

/// <summary>A file's entry for a message that was seen.</summary>
public interface IMessageStatus
{
    /// <summary>The message, and the user who has seen it; 0 if the file is for one user.</summary>
    (long Message, long User) Key { get; }

    DateTime ExpirationDate { get; }
}

public sealed record MessageStatus(long Id, DateTime ExpirationDate) : IMessageStatus
{
    (long Message, long User) IMessageStatus.Key => (Id, 0);
}

public sealed record PerInstallMessageStatus(long MessageId, long UserId, DateTime ExpirationDate) : IMessageStatus
{
    (long Message, long User) IMessageStatus.Key => (MessageId, UserId);
}

/// <summary>Saves in a file which messages were seen. Expired messages aren't saved, and are deleted for all users when the file is opened.</summary>
public abstract class LocalMessages<TStatus> : IMessagePersistence
    where TStatus : class, IMessageStatus
{
    private const string Version = "1";

    private readonly Persistence<List<TStatus>> file;
    private readonly Func<Message, TStatus> statusOf;
    private readonly List<TStatus> messages;

    private protected LocalMessages(string path, Func<Message, TStatus> statusOf)
    {
        file = new(path, Version);
        this.statusOf = statusOf;
        messages = file.Load() ?? [];
        messages.RemoveAll(status => status is null);
        var expired = messages.Where(status => status.ExpirationDate.IsExpired()).Select(status => status.Key.Message).ToHashSet();
        messages.RemoveAll(status => expired.Contains(status.Key.Message));
        file.TrySave(messages);
    }

    public void Save(Message message)
    {
        if (!message.IsExpired)
        {
            var known = Find(message);
            if (known >= 0)
                messages[known] = statusOf(message);
            else
                messages.Add(statusOf(message));
        }
        file.TrySave(messages);
    }

    public bool IsConfirmed(Message message) => Find(message) >= 0;

    public void ClearSave()
    {
        messages.Clear();
        file.TrySave(messages);
    }

    private int Find(Message message)
    {
        var key = statusOf(message).Key;
        return messages.FindIndex(status => status.Key == key);
    }
}

/// <summary>The messages that were seen since the last sign-in.</summary>
public sealed class LocalMessagePerLoginPersistence(string path)
    : LocalMessages<MessageStatus>(path, message => new(message.Id, message.End));

/// <summary>The messages that a user has seen on this device. The file holds those of all users.</summary>
public sealed class LocalMessagePerInstallPersistence(string path, long userId)
    : LocalMessages<PerInstallMessageStatus>(path, message => new(message.Id, userId, message.End));
