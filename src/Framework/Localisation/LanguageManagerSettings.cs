using System.Collections.Immutable;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Nimbrel.Localisation;

/// <summary>The language of the app, and the files with its texts.</summary>
public sealed class LanguageManagerSettings
{
    private ImmutableList<string> files = [];

    /// <summary>The app's own settings.</summary>
    public static LanguageManagerSettings Instance { get; } = OfApp();

    /// <summary>Whether the device's locale, if it has one, replaces <see cref="DefaultLocale"/>.</summary>
    public bool AlwaysUseDeviceLocale { get; init; }

    public string DefaultLocale { get; init; } = "en_US";

    /// <summary>How a file is merged into an earlier one of the same locale.</summary>
    public MergeEnum DefaultMergeEnum { get; init; } = MergeEnum.Override;

    /// <summary>The packaged locale files by name, in the order in which they are loaded.</summary>
    public IReadOnlyList<string> IncludedLocaleTextAssets => files;

    /// <summary>
    /// Adds a packaged locale file. Any project may add its own, at any time: the next look-up finds its texts.
    /// The file's folder is named after the project, as in "texts/framework/en_US.json", so that no file hides another.
    /// </summary>
    public void AddTextAsset(string name)
    {
        if (!ImmutableInterlocked.Update(ref files, known => known.Contains(name) ? known : known.Add(name)))
            Log.Warning("TextAsset was already added before.");
    }

    private static LanguageManagerSettings OfApp()
    {
        Packaged.Register(typeof(LanguageManagerSettings).Assembly);
        var settings = new LanguageManagerSettings();
        settings.AddTextAsset("texts/framework/en_US.json");
        return settings;
    }
}
