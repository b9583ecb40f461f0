using System.Collections.Concurrent;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Topten.RichTextKit;

namespace Tavorin.Nimbrel.Engine.Text;

/// <summary>Gives the text its faces: the app's own font, and the machine's fonts for scripts that it lacks.</summary>
internal sealed class TextFonts : FontMapper, ICharacterMatcher
{
    public static readonly TextFonts Shared = new();

    /// <summary>The fonts found for characters: asking the machine takes a thousand times longer than laying out a word.</summary>
    private readonly ConcurrentDictionary<(int Character, bool Bold), SKTypeface?> found = new();

    private TextFonts() => FontFallback.CharacterMatcher = this;

    public override SKTypeface TypefaceFromStyle(IStyle style, bool ignoreFontVariants) =>
        Fonts.Get((FontWeight)style.FontWeight, style.FontItalic);

    public SKTypeface? MatchCharacter(string family, int weight, int width, SKFontStyleSlant slant, string[] languages, int character)
    {
        var bold = weight >= (int)FontWeight.SemiBold;
        return found.GetOrAdd((character, bold), _ => SKFontManager.Default.MatchCharacter(
            null, bold ? SKFontStyle.Bold : SKFontStyle.Normal, languages, character));
    }
}
