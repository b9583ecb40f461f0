using System.Globalization;

namespace Tavorin.Nimbrel.Localisation;

public static class StringExtensions
{
    /// <summary>The text of this key in the current language.</summary>
    public static string Localise(this string key) => LanguageManager.GetString(key);

    /// <summary>The text of this key with the arguments in place of {0}, {1} and so on.</summary>
    public static string LocaliseAndFormat(this string key, params object?[] arguments) => string.Format(
        CultureInfo.InvariantCulture,
        key.Localise(),
        Array.ConvertAll(arguments, argument => argument switch
        {
            int number => number.ToText(),
            double number => number.ToText(),
            _ => argument,
        }));

    /// <summary>The text of this key with a number in place of {0}. If the number is 1, it is the text of "key.one".</summary>
    public static string LocaliseCount(this string key, double count) =>
        (Math.Abs(count) == 1 ? $"{key}.one" : key).LocaliseAndFormat(count);
}
