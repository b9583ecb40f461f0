using System.Globalization;

namespace Tavorin.Nimbrel.Localisation;

public static class LocaleUtil
{
    /// <summary>The locale that the device is set to, or null when it names no country, as is usual on a bare Linux.</summary>
    public static Locale? GetDeviceLocale()
    {
        var culture = CultureInfo.CurrentCulture;
        return culture.IsNeutralCulture || culture.Name == ""
            ? null
            : new Locale(culture.TwoLetterISOLanguageName, new RegionInfo(culture.Name).TwoLetterISORegionName);
    }
}
