/*
 * Checks that saved data survives crashes, damage, locked files and folders that can't be written,
 * and that packaged files are found. The tests work in a temporary folder with a random name,
 * which `Dispose` removes, so they can run side by side. Saved values are checked by opening a
 * second `AppData` or `Preferences` on the same path, because only that shows what has reached the
 * disk.
 */
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class StorageTests : IDisposable
{
    private readonly string folder = Path.Combine(Path.GetTempPath(), $"storage-{Guid.NewGuid():N}");

    private string PreferencesFile => Path.Combine(folder, "preferences.json");

    public void Dispose()
    {
        if (Directory.Exists(folder))
            Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void Preferences_are_there_after_a_crash()
    {
        var before = new AppData(folder).Preferences;
        before.Set("GameVolume", 0.1f);
        before.Set("7-12", 1);
        before.Set("name", "Zoë \"the 7\" \n");
        before.Set("gone", 1);
        before.Remove("gone");

        // Nothing closes or flushes the first instance, so these values are only there if each Set
        // and Remove saves at once.
        var after = new AppData(folder).Preferences;
        Assert.Equal(0.1f, after.Get("GameVolume", 1f));
        Assert.Equal(1, after.Get("7-12", 0));
        Assert.Equal("Zoë \"the 7\" \n", after.Get("name", ""));
        Assert.False(after.Has("gone"));
        // A stored text that is asked for as a number gives the fallback instead of an error.
        Assert.Equal(0.5f, after.Get("name", 0.5f));
        // No temporary file may be left beside the preferences.
        Assert.Equal([PreferencesFile], Directory.GetFiles(folder));
    }

    [Theory]
    [InlineData("")]
    [InlineData("{ \"GameVolume\": \"0.")]
    [InlineData("[1, 2]")]
    public void Damaged_preferences_start_anew_and_are_kept_aside(string damaged)
    {
        // Three kinds of damage: an empty file, JSON that was cut off, and valid JSON that is a
        // list and not an object. The text must end up in the ".damaged" file before the next Set
        // writes a new one.
        Directory.CreateDirectory(folder);
        File.WriteAllText(PreferencesFile, damaged);
        var preferences = new Preferences(PreferencesFile);
        Assert.Equal(1f, preferences.Get("GameVolume", 1f));
        preferences.Set("GameVolume", 0.25f);
        Assert.Equal(0.25f, new Preferences(PreferencesFile).Get("GameVolume", 1f));
        Assert.Equal(damaged, File.ReadAllText(PreferencesFile + ".damaged"));
    }

    [Theory]
    [InlineData(true, 0.25f)]
    [InlineData(false, 1f)]
    public void Preferences_that_another_program_has_to_itself_are_waited_for_and_never_written_over(bool isBrief, float volume)
    {
        new AppData(folder).Preferences.Set("GameVolume", 0.25f);
        // FileShare.None shuts out other readers. In the brief case it is let go after 300
        // milliseconds, within the time that the constructor waits; otherwise the constructor
        // gives up and Get returns the fallback of 1.
        using var scanner = new FileStream(PreferencesFile, FileMode.Open, FileAccess.Read, FileShare.None);
        if (isBrief)
            Task.Delay(300).ContinueWith(_ => scanner.Dispose());
        var preferences = new Preferences(PreferencesFile);
        Assert.Equal(volume, preferences.Get("GameVolume", 1f));
        // Saved while the file may still be locked and its old values unknown. The Set after the
        // release has to join both: the 0.25 from the file and the two values set here.
        preferences.Set("friends", 3);
        scanner.Dispose();
        preferences.Set("name", "Zoë");
        var next = new Preferences(PreferencesFile);
        Assert.Equal((0.25f, 3, "Zoë"), (next.Get("GameVolume", 1f), next.Get("friends", 0), next.Get("name", "")));
    }

    [Fact]
    public void A_failed_write_leaves_the_old_file_whole_and_the_app_running()
    {
        // A folder with the file's name can't be replaced by a file, so each write fails.
        Directory.CreateDirectory(Path.Combine(PreferencesFile, "in the way"));
        var preferences = new Preferences(PreferencesFile);
        preferences.Set("GameVolume", 0.5f);
        Assert.Equal(0.5f, preferences.Get("GameVolume", 1f));
        // The failed write must not throw, and it must clean up after itself: only the blocking
        // folder is left.
        Assert.Equal([PreferencesFile], Directory.GetFileSystemEntries(folder));
    }

    [Fact]
    public void A_file_stays_whole_while_its_next_content_is_written()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Windows replaces no file that is being read.");
        Directory.CreateDirectory(folder);
        WholeFile.Write(PreferencesFile, "before"u8);
        // The reader opens the file before the second write but reads after it. It still gets
        // "before", because the new content takes the file's place and isn't written into it.
        using var reader = File.OpenText(PreferencesFile);
        WholeFile.Write(PreferencesFile, "after"u8);
        Assert.Equal(("before", "after"), (reader.ReadToEnd(), File.ReadAllText(PreferencesFile)));
    }

    [Fact]
    public void A_file_that_another_program_reads_for_a_moment_is_written_nevertheless()
    {
        Directory.CreateDirectory(folder);
        WholeFile.Write(PreferencesFile, "before"u8);
        var scanner = File.OpenRead(PreferencesFile);
        // The other tests may keep the thread pool busy for longer than the writer waits.
        new Thread(scanner.Dispose).Start();
        WholeFile.Write(PreferencesFile, "after"u8);
        Assert.Equal("after", File.ReadAllText(PreferencesFile));
    }

    [Fact]
    public void Only_the_user_can_look_into_the_data_folder_which_a_variable_can_move()
    {
        // The variable's name is the app's name in capitals with "_DATA" after it.
        Environment.SetEnvironmentVariable("STORAGETEST_DATA", folder);
        Assert.Equal(folder, AppData.Of("StorageTest").Folder);
        // Compared for equality, so any right for the group or for others fails the test.
        if (!OperatingSystem.IsWindows())
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute, File.GetUnixFileMode(folder));
    }

    [Fact]
    public void An_app_that_may_not_write_goes_on_without_saved_data()
    {
        // A file where the folder should be makes it impossible to create the folder; the values
        // then live in memory only. The test deletes the file itself, since `Dispose` only looks
        // for a folder.
        File.WriteAllText(folder, "a file in the way");
        var preferences = new AppData(folder).Preferences;
        preferences.Set("GameVolume", 0.5f);
        Assert.Equal(0.5f, preferences.Get("GameVolume", 1f));
        File.Delete(folder);
    }

    [Fact]
    public void Packaged_files_are_found_by_their_path()
    {
        Packaged.Register(typeof(StorageTests).Assembly);
        Assert.Equal("Grüezi", Packaged.Text("texts/hello.txt"));
        // Six letters but seven bytes, as "ü" takes two in UTF-8.
        Assert.Equal(7, Packaged.Bytes("texts/hello.txt").Length);
        // The full path is needed; the bare file name finds nothing, and the error names what was
        // asked for.
        Assert.False(Packaged.Has("hello.txt"));
        Assert.Contains("\"hello.txt\"", Assert.Throws<FileNotFoundException>(() => Packaged.Text("hello.txt")).Message);
    }
}
