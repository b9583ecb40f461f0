/*
 * Checks how a Locale is read from text, written, compared and sorted, and how it is taken from
 * the device. The written form is what counts: locales that are written alike are equal, whatever
 * their parts hold.
 */
using System.Globalization;

namespace Tavorin.Nimbrel.Tests.Localisation;

public sealed class LocaleTests
{
    /// <summary>
    /// Parts after the country are dropped. A country without a language is kept but not written,
    /// and null reads like an empty text.
    /// </summary>
    [Theory]
    [InlineData("en_US", "en", "US", "en_US")]
    [InlineData("en_US_POSIX", "en", "US", "en_US")]
    [InlineData("en", "en", "", "en")]
    [InlineData("_US", "", "US", "")]
    [InlineData("", "", "", "")]
    [InlineData(null, "", "", "")]
    public void A_locale_is_read_and_written(string? text, string language, string country, string written)
    {
        var locale = Locale.FromLocaleString(text);
        Assert.Equal((language, country, written), (locale.Language, locale.Country, locale.ToString()));
    }

    [Fact]
    public void Locales_that_read_the_same_are_the_same()
    {
        // The set keeps one of the two only if their hash codes agree as well as Equals.
        Assert.Single(new HashSet<Locale> { Locale.Empty, new("", "US") });
        Assert.NotEqual(new Locale("en", "US"), new Locale("en", "us"));
        Assert.Equal(["de_DE", "en_GB", "en_US"], new[] { "en_US", "en_GB", "de_DE" }.Select(Locale.FromLocaleString).Order().Select(locale => $"{locale}"));
    }

    /// <summary>
    /// A culture without a region, such as "nl" or the invariant one, gives null and not half a
    /// locale.
    /// </summary>
    [Theory]
    [InlineData("nl-BE", "nl_BE")]
    [InlineData("nl", null)]
    [InlineData("", null)]
    public void A_device_may_have_no_country(string culture, string? locale)
    {
        var before = CultureInfo.CurrentCulture;
        CultureInfo.CurrentCulture = CultureInfo.GetCultureInfo(culture);
        try
        {
            Assert.Equal(locale, LocaleUtil.GetDeviceLocale()?.ToString());
        }
        finally
        {
            CultureInfo.CurrentCulture = before;
        }
    }
}
