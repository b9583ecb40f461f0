/*
 * Checks one Language table: how it looks up and unescapes texts, how two tables merge and how the
 * two file formats are read. LanguageData.Parse reads a locale file and throws on values that are
 * not texts, while Language.Parse reads a phrase file and puts up with them. Table builds an en_US
 * language straight from values, so most tests need no JSON.
 */
using System.Globalization;

namespace Tavorin.Nimbrel.Tests.Localisation;

public sealed class LanguageTests : LoopTest
{
    /// <summary>
    /// The stored texts are verbatim strings, so their backslashes are real characters. A double
    /// backslash first becomes a single one, which is then resolved with the letter after it: \\n
    /// ends as a line break and \\b as a backspace. An unknown pair such as \% stays as it is.
    /// </summary>
    [Theory]
    [InlineData(@"two\nlines", "two\nlines")]
    [InlineData(@"two\\nlines", "two\nlines")]
    [InlineData(@"\'a\' \""b\"" \t\v\b\f\r", "'a' \"b\" \t\v\b\f\r")]
    [InlineData(@"a\\b", "a\b")]
    [InlineData(@"50 \% off", @"50 \% off")]
    public void Backslashes_are_resolved_at_each_look(string stored, string shown) =>
        Assert.Equal(shown, Table(("key", new SingleValue(stored))).GetLocalisedString("key"));

    [Fact]
    public void A_key_without_a_text_comes_back_untouched()
    {
        // An empty list, a null text, a null value and a missing key are all treated alike. The
        // keys contain \n to show that a key is handed back without its backslashes being
        // resolved.
        var language = Table((@"no\none", new MultipleValue([])), (@"no\ntext", new SingleValue(null)), (@"no\nvalue", null));
        foreach (var key in new[] { @"no\none", @"no\ntext", @"no\nvalue", @"no\nkey" })
            Assert.Equal(key, language.GetLocalisedString(key));
        Assert.False(language.HasLocalisedString(@"no\none"));
        Assert.False(language.HasLocalisedString(@"no\nkey"));
    }

    [Fact]
    public void All_variants_of_a_text_turn_up()
    {
        var language = Table(("hello", new MultipleValue(["Hi", "Hello", "Hey"])), ("bye", new SingleValue("Bye")));
        // Each look picks one of the three texts. With an even choice, the chance that two hundred
        // looks miss one of them is practically nil.
        var seen = Enumerable.Range(0, 200).Select(_ => language.GetLocalisedString("hello")).Distinct();
        Assert.Equal(["Hello", "Hey", "Hi"], seen.Order());
        Assert.Equal((3, 1), (language.CountLocalisedString("hello"), language.CountLocalisedString("bye")));
    }

    /// <summary>
    /// The modes differ in what happens to "both" and "old". Keep, Merge and the invalid modes
    /// leave the old text, and the invalid ones also log a complaint, twice here. Override takes
    /// the new text. Clear empties the table first, so "old" comes back as its own key.
    /// </summary>
    [Theory]
    [InlineData(MergeEnum.Keep, "old both, old own, new own", 0)]
    [InlineData(MergeEnum.Merge, "old both, old own, new own", 0)]
    [InlineData(MergeEnum.NONE, "old both, old own, new own", 2)]
    [InlineData((MergeEnum)9, "old both, old own, new own", 2)]
    [InlineData(MergeEnum.Override, "new both, old own, new own", 0)]
    [InlineData(MergeEnum.Clear, "new both, old, new own", 0)]
    public void Two_files_of_one_locale_become_one_table(MergeEnum mode, string texts, int complaints)
    {
        var language = Table(("both", new SingleValue("old both")), ("old", new SingleValue("old own")));
        Assert.True(language.Merge(Table(("both", new SingleValue("new both")), ("new", new SingleValue("new own"))), mode));
        Assert.Equal(texts, string.Join(", ", new[] { "both", "old", "new" }.Select(language.GetLocalisedString)));
        Assert.Equal(complaints, Logged.Count(line => line == "Invalid merge enum chosen, please change it in the language manager settings."));
    }

    [Fact]
    public void Two_locales_never_merge()
    {
        var language = Table(("a", new SingleValue("colour")));
        // The table passed in is the source and the receiver is the target, as the logged line
        // shows. A refused merge returns false and does not throw.
        Assert.False(new Language(new Locale("en", "GB")).Merge(language, MergeEnum.Override));
        Assert.Equal(["Trying to merge 'en_US' to 'en_GB'."], Logged);
    }

    [Fact]
    public void A_locale_file_may_use_any_case_and_hold_more_than_we_know()
    {
        // JSON turns the doubled backslash into a single one, so the table stores a backslash and
        // an n; the line break appears at the look-up. The unknown member "new" is skipped.
        var data = LanguageData.Parse("""{"VERSION": "1.0.3", "locale": "en_US", "new": [1], "localisation": {"a": "A\\n", "b": ["B", "C"]}}""");
        Assert.Equal(("1.0.3", "en_US"), (data.Version, data.Locale));
        Assert.Equal("A\n", Language.FromData(data).GetLocalisedString("a"));
        // Writing the data and reading it again must keep both texts of "b".
        Assert.Equal(2, Language.FromData(LanguageData.Parse(data.ToJson())).CountLocalisedString("b"));
    }

    /// <summary>
    /// A value has to be a text or a list of texts, so a list with a number in it is refused as
    /// well.
    /// </summary>
    [Theory]
    [InlineData("1")]
    [InlineData("true")]
    [InlineData("[1]")]
    [InlineData("{}")]
    public void A_locale_file_holds_only_texts(string value) =>
        Assert.ThrowsAny<Exception>(() => LanguageData.Parse($$"""{"localisation": {"a": {{value}} } }"""));

    [Fact]
    public void A_phrase_file_is_the_same_on_every_device()
    {
        var before = CultureInfo.CurrentCulture;
        CultureInfo.CurrentCulture = new CultureInfo("tr-TR");
        try
        {
            var phrases = Language.Parse("""{"locale": "IT_IT", "localisation": {"hi": "Ciao \"tu\"", "bye": ["Addio", 7], "none": 5}}""");
            Assert.Equal("it_it", phrases.Locale.ToString());
            Assert.Equal("Ciao \"tu\"", phrases.GetLocalisedString("hi"));
            // The choice may fall on the 7, which is not a text, and then the key is shown. Either
            // result is right.
            Assert.Contains(phrases.GetLocalisedString("bye"), new[] { "Addio", "bye" });
            Assert.Equal("none", phrases.GetLocalisedString("none"));
        }
        finally
        {
            CultureInfo.CurrentCulture = before;
        }
    }

    /// <summary>
    /// The rows lack the locale, lack the texts, repeat a key and hold no JSON at all.
    /// </summary>
    [Theory]
    [InlineData("""{"localisation": {}}""")]
    [InlineData("""{"locale": "en"}""")]
    [InlineData("""{"locale": "en", "localisation": {"a": "1", "a": "2"}}""")]
    [InlineData("")]
    public void A_phrase_file_that_lacks_or_repeats_something_is_refused(string text) =>
        Assert.ThrowsAny<Exception>(() => Language.Parse(text));

    /// <summary>
    /// ToDictionary throws when a key is given twice, so a test must name each key once.
    /// </summary>
    private static Language Table(params (string Key, ILocalisationValue? Value)[] texts) => Language.FromData(new LanguageData
    {
        Locale = "en_US",
        Localisation = texts.ToDictionary(text => text.Key, text => text.Value),
    });
}
