/*
 * Checks the encryption of texts and the secret that it uses, which is a pass phrase and a vector
 * of sixteen characters. EncryptionSecret.Load reads the secret from a settings file, or makes one
 * and stores it there when the file is missing or damaged. Every test gets a folder of its own,
 * which Dispose removes with all that was written in it.
 */
using System.Security.Cryptography;
using Tavorin.Nimbrel.Security;

namespace Tavorin.Nimbrel.Tests.Security;

public sealed class EncryptTests : IDisposable
{
    private static readonly EncryptionSecret Sesame = new("open sesame", "0123456789abcdef");

    private readonly string folder = Directory.CreateTempSubdirectory("secret-").FullName;

    private string SettingsFile => Path.Combine(folder, "secret.json");

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void Files_from_other_versions_stay_readable()
    {
        const string Known = "2ipdZHW7RheU4x8KJXyS3JEyFusWCpkfH155h3Iv4Po=";
        const string Text = """{"a":"x","b":"y"}""";
        // Compared in both directions, because a change to the key derivation, the padding or the
        // encoding would leave stored files unreadable, even if new texts still came back
        // correctly.
        Assert.Equal(Known, Encrypt.EncryptString(Text, Sesame));
        Assert.Equal(Text, Encrypt.DecryptString(Known, Sesame));
        Assert.Equal("a9993e364706816aba3e25717850c26c9cd0d89d", Encrypt.SimpleHash("abc"));
    }

    [Theory]
    [InlineData("")]
    [InlineData("Zoë 🂡 \n")]
    public void Any_text_comes_back_and_only_with_its_secret(string text)
    {
        var encrypted = Encrypt.EncryptString(text, Sesame);
        Assert.Equal(text, Encrypt.DecryptString(encrypted, Sesame));
        // Only the pass phrase differs here. A wrong secret and a text that is not Base64 end in
        // different exceptions, so a caller can tell them apart.
        Assert.Throws<CryptographicException>(() => Encrypt.DecryptString(encrypted, new("open barley", Sesame.Vector)));
        Assert.Throws<FormatException>(() => Encrypt.DecryptString("not encrypted!", Sesame));
    }

    [Fact]
    public async Task A_secret_is_made_once_for_each_device_and_only_its_user_can_read_it()
    {
        // Two files may be saved at the same time.
        var secrets = await Task.WhenAll(Enumerable.Range(0, 8).Select(_ => Task.Run(() => EncryptionSecret.Load(SettingsFile))));
        // Eight loads race for a file that does not exist yet. All must return the same secret, or
        // what one caller encrypts could not be read after the next start.
        var made = Assert.Single(secrets.DistinctBy(secret => secret.PassPhrase));
        var encrypted = Encrypt.EncryptString("hello", made);
        Assert.Equal("hello", Encrypt.DecryptString(encrypted, EncryptionSecret.Load(SettingsFile)));
        Assert.NotEqual(made.PassPhrase, EncryptionSecret.Load(Path.Combine(folder, "other.json")).PassPhrase);
        // Unix file modes do not exist on Windows, where GetUnixFileMode throws.
        if (!OperatingSystem.IsWindows())
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(SettingsFile));
    }

    [Fact]
    public void Without_a_place_to_keep_it_a_secret_lasts_for_this_run()
    {
        // The folder is missing, so the secret cannot be stored, but Load still returns a usable
        // one.
        Assert.Equal(16, EncryptionSecret.Load(Path.Combine(folder, "no such folder", "secret.json")).Vector.Length);

        File.WriteAllText(SettingsFile, "damaged");
        // A folder takes the name under which the damaged file would be put aside, so that step
        // fails too.
        Directory.CreateDirectory(SettingsFile + ".damaged");
        Assert.Equal(16, EncryptionSecret.Load(SettingsFile).Vector.Length);
    }

    [Fact]
    public void A_secret_can_be_set()
    {
        File.WriteAllText(SettingsFile, """{"passPhrase": "open sesame", "vector": "0123456789abcdef"}""");
        Assert.Equal("open sesame", EncryptionSecret.Load(SettingsFile).PassPhrase);
    }

    /// <summary>
    /// The rows are JSON that breaks off, a vector that is too short, one of sixteen characters
    /// that takes seventeen bytes in UTF-8 because of the é, and a JSON null.
    /// </summary>
    [Theory]
    [InlineData("""{"passPhrase": "open""")]
    [InlineData("""{"passPhrase": "open sesame", "vector": "short"}""")]
    [InlineData("""{"passPhrase": "open sesame", "vector": "0123456789abcdeé"}""")]
    [InlineData("null")]
    public void Damaged_settings_are_put_aside(string damaged)
    {
        File.WriteAllText(SettingsFile, damaged);
        Assert.Equal(16, EncryptionSecret.Load(SettingsFile).Vector.Length);
        // The damaged text is kept beside the new file and not lost.
        Assert.Equal(damaged, File.ReadAllText(SettingsFile + ".damaged"));
    }
}
