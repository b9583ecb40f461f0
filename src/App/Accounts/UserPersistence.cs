using System.Text;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Security;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.App.Accounts;

/// <summary>Saves a user's credentials for the next start, encrypted, in a file of the app's folder.</summary>
/// <param name="folder">Where the app keeps its files.</param>
/// <param name="file">The file's name.</param>
/// <param name="server">The address of the server that knows the user; null for the backend within the app.</param>
public sealed class UserPersistence(string folder, string file, string? server = null)
{
    /// <summary>The file of a user with a full account.</summary>
    public const string UserFile = "user.dat";

    /// <summary>The file of this device's guest.</summary>
    public const string GuestUserFile = "guest_user.dat";

    private readonly string path = Path.Combine(folder, server is null
        ? file
        : $"{Path.GetFileNameWithoutExtension(file)}.{StorageManager.NameOf(server)}{Path.GetExtension(file)}");

    private EncryptionSecret Secret => EncryptionSecret.Load(Path.Combine(folder, "encryption.json"));

    /// <summary>Null if there is no file. It fails if the file is damaged or was written with another secret.</summary>
    public UserCredentialsData? Load()
    {
        if (File.Exists(path))
            return UserCredentialsData.FromJson(Encrypt.DecryptString(File.ReadAllText(path), Secret));
        Log.Info($"[PersistenceHelper] file {path} doesn't exist");
        return null;
    }

    /// <summary>A failure is only reported. The user then has to sign in again at the next start.</summary>
    public void Save(UserCredentialsData credentials) => Try(() =>
    {
        Directory.CreateDirectory(folder);
        WholeFile.Write(path, Encoding.UTF8.GetBytes(Encrypt.EncryptString(credentials.ToJson(), Secret)));
    });

    public void Delete()
    {
        Log.Info($"[UserPersistence] Deleting file \"{path}\"");
        Try(() => File.Delete(path));
    }

    private static void Try(Action change)
    {
        try
        {
            change();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            AppManager.LogException(error);
        }
    }
}
