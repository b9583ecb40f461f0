using System.Text;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Security;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.App.Accounts;

/// <summary>What signs this device's user in again at the next start, encrypted, in a file of the app's folder.</summary>
/// <param name="folder">Where the app keeps its files.</param>
/// <param name="file">Its name.</param>
/// <param name="server">The address of the server that knows the user; null for the backend within the app.</param>
public sealed class UserPersistence(string folder, string file, string? server = null)
{
    /// <summary>Of a person who has signed up.</summary>
    public const string UserFile = "user.dat";

    /// <summary>Of the guest that the device made by itself.</summary>
    public const string GuestUserFile = "guest_user.dat";

    private readonly string path = Path.Combine(folder, server is null
        ? file
        : $"{Path.GetFileNameWithoutExtension(file)}.{StorageManager.NameOf(server)}{Path.GetExtension(file)}");

    private EncryptionSecret Secret => EncryptionSecret.Load(Path.Combine(folder, "encryption.json"));

    /// <summary>Null if there is no file. One that is damaged, or was written with another secret, is an error.</summary>
    public UserCredentialsData? Load()
    {
        if (File.Exists(path))
            return UserCredentialsData.FromJson(Encrypt.DecryptString(File.ReadAllText(path), Secret));
        Log.Info($"[PersistenceHelper] file {path} doesn't exist");
        return null;
    }

    /// <summary>A failure is reported, and costs the person no more than to sign in again.</summary>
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
