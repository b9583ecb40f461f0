/*
 * Checks LanguageManager: which files it loads, which text it shows for a key and how it passes
 * changes on. Some tests build a manager of their own through Manager. Others use the shared one
 * behind the Localise extensions, which Init replaces. A key without a text in the current
 * language comes back as the key itself, so a key among the expected texts means that nothing was
 * found.
 */
using System.Globalization;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Nimbrel.Tests.Localisation;

public sealed class LanguageManagerTests : LoopTest
{
    private const string English = """{"locale": "en_US", "localisation": {"yes": "Yes", "hello": "Hello"}}""";
    private const string French = """{"locale": "fr_FR", "localisation": {"yes": "Oui"}}""";
    /// <summary>
    /// The second French file repeats "yes" and adds "no", so a test can tell an overridden text
    /// from an added one.
    /// </summary>
    private const string MoreFrench = """{"locale": "fr_FR", "localisation": {"yes": "Ouais", "no": "Non"}}""";

    private readonly Preferences preferences = new();

    /// <summary>
    /// English comes first and is loaded whatever the locale is, but its texts do not stand in for
    /// missing ones: under fr_FR "hello" shows its key. Under de_DE no loaded file matches, so all
    /// three keys come back.
    /// </summary>
    [Theory]
    [InlineData("fr_FR", "en_US fr_FR", "Ouais Non hello")]
    [InlineData("en_US", "en_US", "Yes no Hello")]
    [InlineData("de_DE", "en_US", "yes no hello")]
    public void The_first_file_is_always_loaded_and_later_ones_for_the_current_locale(string locale, string loaded, string shown)
    {
        var manager = Manager(locale);
        Assert.Equal(loaded, string.Join(' ', manager.Locales));
        Assert.Equal(shown, string.Join(' ', new[] { "yes", "no", "hello" }.Select(manager.GetLocalisedString)));
        // Contains heeds case, so this expects true only where the English "Hello" is shown and
        // not the key "hello".
        Assert.Equal(shown.Contains("Hello"), manager.HasLocalisedString("hello"));
        // With a locale given, the count looks in that table and not in the current one.
        Assert.Equal(1, manager.CountLocalisedString("hello", new Locale("en", "US")));
    }

    [Fact]
    public void The_saved_locale_is_written_but_never_chooses_the_language()
    {
        preferences.Set(LanguageManager.PrefsSavedLocale, "de_DE");
        var manager = Manager("fr_FR");
        // The saved de_DE was not used: the manager took the default locale from its settings and
        // wrote that over it.
        Assert.Equal("fr_FR", preferences.Get("localisation_saved_locale", ""));
        manager.Locale = new Locale("en", "US");
        Assert.Equal("en_US", manager.SavedLocale.ToString());
        // The new locale is saved at once, but this manager goes on showing the French texts.
        Assert.Equal("Ouais", manager.GetLocalisedString("yes"));
    }

    /// <summary>
    /// The invariant culture, named "", has no country and so gives no device locale; the manager
    /// then uses its default, en_US.
    /// </summary>
    [Theory]
    [InlineData("fr-FR", "fr_FR")]
    [InlineData("", "en_US")]
    public void The_device_chooses_when_told_to_and_able_to(string culture, string locale)
    {
        var before = CultureInfo.CurrentCulture;
        CultureInfo.CurrentCulture = CultureInfo.GetCultureInfo(culture);
        try
        {
            var settings = new LanguageManagerSettings { AlwaysUseDeviceLocale = true };
            Assert.Equal(locale, new LanguageManager(settings, preferences).Locale.ToString());
        }
        finally
        {
            CultureInfo.CurrentCulture = before;
        }
    }

    [Fact]
    public void A_project_may_bring_its_texts_at_any_time()
    {
        var settings = new LanguageManagerSettings();
        var manager = new LanguageManager(settings, preferences);
        Assert.Equal("test.late", manager.GetLocalisedString("test.late"));
        // The assembly that holds the text file is registered before the file is added by its
        // path.
        Packaged.Register(typeof(LanguageManagerTests).Assembly);
        settings.AddTextAsset("texts/tests/en_US.json");
        settings.AddTextAsset("texts/tests/en_US.json");
        Assert.Equal("Better late", manager.GetLocalisedString("test.late"));
        Assert.Equal(["TextAsset was already added before."], Logged);
    }

    [Fact]
    public void Every_change_is_passed_on_by_whichever_manager_is_in_use()
    {
        // The event is static, so this handler outlives the change of manager that Init makes
        // below.
        LanguageManager.OnChangedLocalisation += () => Told.Add("btn.ok".Localise());
        Assert.Equal("OK", "btn.ok".Localise());
        var manager = LanguageManager.Init(preferences);
        // Init reports a change of its own, which is dropped here to leave the two that Debug
        // makes.
        Told.Clear();
        manager.Debug = true;
        manager.Debug = false;
        Assert.Equal(["btn.ok", "OK"], Told);
        manager.RemoveAllLanguages();
        Assert.Equal("btn.ok", Told[^1]);
    }

    [Fact]
    public void A_label_follows_its_key_and_the_language_until_it_is_gone()
    {
        var label = new SceneObject("label", Loop.Scene.Root);
        var text = label.Add(new LocalisableText("btn.ok", Told.Add));
        text.Key = "btn.no";
        LanguageManager.Init(preferences).Debug = true;
        label.DestroyNow();
        LanguageManager.Instance.Debug = false;
        // The four lines come from adding the label, changing its key, Init and switching Debug
        // on. Switching it off adds nothing, because the label has been destroyed by then.
        Assert.Equal(["OK", "No", "No", "btn.no"], Told);
    }

    [Fact]
    public void A_variant_has_texts_of_its_own_for_some_keys()
    {
        var manager = LanguageManager.Init(preferences);
        manager.Variant = "alone";
        // The variant has its own title for this message but none for the button, which keeps its
        // general text.
        Assert.Equal(("Your data can’t be opened", "OK"), ("bootstrap.offline.title".Localise(), "btn.ok".Localise()));
        manager.Variant = null;
        Assert.Equal("No connection", "bootstrap.offline.title".Localise());
    }

    [Fact]
    public void Every_text_of_the_app_can_be_shown()
    {
        Assert.Equal("no.such.key", "no.such.key".Localise());
        Assert.Equal("Closes in 5 s", "view.message_dialog.countdown".LocaliseAndFormat(5));
        Assert.All(LanguageManager.Instance.Keys, key =>
        {
            Assert.True(LanguageManager.Instance.HasLocalisedString(key));
            // Three arguments are passed for each key, so that texts with up to three placeholders
            // can be filled in.
            Assert.NotEqual("", key.LocaliseAndFormat(1, 2, 3).Trim());
        });
    }

    private LanguageManager Manager(string locale)
    {
        var manager = new LanguageManager(new LanguageManagerSettings { DefaultLocale = locale }, preferences);
        // The order matters: the first file is the one that is loaded for any locale, and Override
        // lets the second French file replace "Oui" with "Ouais".
        foreach (var file in new[] { English, French, MoreFrench })
            manager.LoadLanguage(file, MergeEnum.Override);
        return manager;
    }
}
