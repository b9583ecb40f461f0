using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Nimbrel.Localisation;

/// <summary>Looks up the texts of the current language. Other classes just write <c>"btn.ok".Localise()</c>.</summary>
public sealed class LanguageManager
{
    public const string PrefsSavedLocale = "localisation_saved_locale";

    private static readonly PerLoop<InUse> Used = new(() => new InUse());

    private readonly LanguageManagerSettings settings;
    private readonly Preferences preferences;
    private readonly List<Language> languages = [];
    private Language? currentLanguage;
    private int filesLoaded;

    public LanguageManager(LanguageManagerSettings settings, Preferences preferences)
    {
        this.settings = settings;
        this.preferences = preferences;
        DefaultLocale = (settings.AlwaysUseDeviceLocale ? LocaleUtil.GetDeviceLocale() : null)
            ?? Locale.FromLocaleString(settings.DefaultLocale);
        Locale = DefaultLocale;
        LoadNewFiles();
    }

    /// <summary>Raised when texts may have changed, also because another manager was put in use.</summary>
    public static event Action OnChangedLocalisation
    {
        add => Used.Current.Changed += value;
        remove => Used.Current.Changed -= value;
    }

    public event Action? OnLocalisationChanged;

    /// <summary>The manager in use, made at the first look-up unless <see cref="Init"/> came first.</summary>
    public static LanguageManager Instance => Used.Current.Manager ?? Init(new Preferences());

    public Locale DefaultLocale { get; }

    /// <summary>
    /// The locale of the files that are loaded from now on. It is saved to the preferences, but never read from
    /// there. The texts that were loaded before stay in use until the next file is loaded.
    /// </summary>
    public Locale Locale
    {
        get;
        set
        {
            field = value;
            preferences.Set(PrefsSavedLocale, value.ToString());
            LocalisationChanged();
        }
    }

    /// <summary>Shows every key in place of its text.</summary>
    public bool Debug
    {
        get;
        set
        {
            field = value;
            LocalisationChanged();
        }
    }

    /// <summary>
    /// An ending of keys, such as "alone". Where a key has another text with this ending, that one is shown: that of "btn.ok.alone" in place
    /// of that of "btn.ok".
    /// </summary>
    public string? Variant
    {
        get;
        set
        {
            field = value;
            LocalisationChanged();
        }
    }

    public Locale SavedLocale => Locale.FromLocaleString(preferences.Get(PrefsSavedLocale, DefaultLocale.ToString()));

    public IEnumerable<Locale> Locales => languages.Select(language => language.Locale);

    public IEnumerable<string> Keys => languages.SelectMany(language => language.GetKeys()).Distinct();

    /// <summary>Called with the app's own preferences when it starts. Labels that are shown already are refreshed.</summary>
    public static LanguageManager Init(Preferences preferences)
    {
        var used = Used.Current;
        var manager = new LanguageManager(LanguageManagerSettings.Instance, preferences);
        manager.OnLocalisationChanged += used.RaiseChanged;
        var before = used.Manager;
        used.Manager = manager;
        if (before is not null)
            used.RaiseChanged();
        return manager;
    }

    public static string GetString(string key) => Instance.GetLocalisedString(key);

    /// <summary>The text of a key, or the key itself when the current language has none.</summary>
    public string GetLocalisedString(string key)
    {
        LoadNewFiles();
        if (Debug || currentLanguage is null)
            return key;
        var other = $"{key}.{Variant}";
        return currentLanguage.GetLocalisedString(currentLanguage.HasLocalisedString(other) ? other : key);
    }

    public bool HasLocalisedString(string key)
    {
        LoadNewFiles();
        return currentLanguage?.HasLocalisedString(key) ?? false;
    }

    public int CountLocalisedString(string key, Locale locale) => Find(locale)?.CountLocalisedString(key) ?? 0;

    /// <summary>Loads a locale file. The very first one is always added, later ones only if they have the current locale.</summary>
    public void LoadLanguage(string text, MergeEnum mode)
    {
        var language = Language.FromData(LanguageData.Parse(text));
        if (languages.Count == 0 || language.Locale.Equals(Locale))
            AddLanguage(language, mode);
    }

    public void AddLanguage(Language language, MergeEnum mode)
    {
        if (Find(language.Locale) is { } known)
            known.Merge(language, mode);
        else
            languages.Add(language);
        currentLanguage = Find(Locale);
        LocalisationChanged();
    }

    public void RemoveAllLanguages()
    {
        languages.Clear();
        currentLanguage = null;
        LocalisationChanged();
    }

    public void LocalisationChanged() => OnLocalisationChanged?.Invoke();

    private Language? Find(Locale locale) => languages.Find(language => language.Locale.Equals(locale));

    private void LoadNewFiles()
    {
        while (filesLoaded < settings.IncludedLocaleTextAssets.Count)
            LoadLanguage(Packaged.Text(settings.IncludedLocaleTextAssets[filesLoaded++]), settings.DefaultMergeEnum);
    }

    private sealed class InUse
    {
        public event Action? Changed;

        public LanguageManager? Manager { get; set; }

        public void RaiseChanged() => Changed?.Invoke();
    }
}
