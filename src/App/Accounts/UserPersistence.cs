using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Security;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.App.Accounts;

/// <summary>Saves a user's credentials for the next start, encrypted, in a file of the app's folder.</summary>
public sealed class UserPersistence
{
    /// <summary>The file of a user with a full account.</summary>
    public const string UserFile = "user.dat";

    /// <summary>The file of this device's guests.</summary>
    public const string GuestUserFile = "guest_user.dat";

    private readonly string folder, path, secretPath;
    private readonly SavedFile saved;

    /// <summary>What the file has to hold next; null for nothing.</summary>
    private UserCredentialsData? latest;

    /// <param name="folder">Where the app keeps its files.</param>
    /// <param name="file">The file's name.</param>
    /// <param name="server">The address of the server that knows the user; null for the backend within the app.</param>
    public UserPersistence(string folder, string file, string? server = null)
    {
        this.folder = folder;
        path = Path.Combine(folder, server is null
            ? file
            : $"{Path.GetFileNameWithoutExtension(file)}.{StorageManager.NameOf(server)}{Path.GetExtension(file)}");
        secretPath = Path.Combine(folder, "encryption.json");
        saved = new SavedFile(path);
    }

    private EncryptionSecret Secret => EncryptionSecret.Load(secretPath);

    /// <inheritdoc cref="SavedFile.IsKnown"/>
    public bool IsKnown => saved.IsKnown;

    /// <summary>Ends when the credentials are on the disk, or can't be written: then it yields false.</summary>
    public Task<bool> Saved { get; private set; } = Task.FromResult(true);

    /// <inheritdoc cref="SavedFile.WhenFree"/>
    public Task WhenFree() => Task.WhenAll(SavedFile.WhenFree(path), SavedFile.WhenFree(secretPath));

    /// <summary>
    /// Null if there is no file, or if it belongs to another user of this device. It fails if another program has the file to itself, or if it is
    /// damaged: then it is put aside.
    /// </summary>
    public UserCredentialsData? Load()
    {
        try
        {
            // Without the secret, the file can't be understood, so it doesn't count as read.
            var secret = File.Exists(path) ? Secret : null;
            if (saved.Read() is { } content && secret is not null)
                return UserCredentialsData.FromJson(Encrypt.DecryptString(Encoding.UTF8.GetString(content), secret));
            Log.Info($"[PersistenceHelper] file {path} doesn't exist");
            return null;
        }
        catch (UnauthorizedAccessException error)
        {
            Log.Warning($"The credentials in {path} belong to another user of this device, so they stay there unread. {error.Message}");
            return null;
        }
        catch (Exception error) when (error is FormatException or CryptographicException or JsonException)
        {
            Log.Warning($"The credentials were damaged; what was left of them is in {saved.PutAside()}.");
            throw;
        }
    }

    /// <summary>
    /// Saves the credentials so that they outlast a power failure, because a guest has no others. That happens beside the main thread, as soon as
    /// no other program has the files to itself. A failure is only reported. The user then has to sign in again at the next start.
    /// </summary>
    public void Save(UserCredentialsData credentials)
    {
        latest = credentials;
        if (Saved.IsCompleted)
            Saved = SaveLatest();
    }

    public void Delete()
    {
        Log.Info($"[UserPersistence] Deleting file \"{path}\"");
        latest = null;
        try
        {
            saved.Delete();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            AppManager.LogException(error);
        }
    }

    private async Task<bool> SaveLatest()
    {
        await WhenFree();
        while (latest is { } credentials)
        {
            var failure = await AppManager.Try(() => Task.Run(() =>
            {
                Directory.CreateDirectory(folder);
                saved.Write(Encoding.UTF8.GetBytes(Encrypt.EncryptString(credentials.ToJson(), Secret)), isLasting: true);
            }));
            if (ReferenceEquals(latest, credentials))
                return failure is null;
        }
        // The user has signed out while the file was written.
        Delete();
        return true;
    }
}
