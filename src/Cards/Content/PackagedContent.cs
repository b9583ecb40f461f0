/*
 * Builds the lookup tables from content id to art, once, when the class is first used. ById forms
 * the ids, while BackOf and FrontsOf wrap card art in CardSide functions, so a card is drawn only
 * when its side is asked for with a halo. Tables and avatars go through Artworks.Of while their
 * dictionaries are built.
 */
using System.Globalization;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Zorvik.Cards.Art;
using static Tavorin.Zorvik.Cards.Content.CardContentConstants;

namespace Tavorin.Zorvik.Cards.Content;

/// <summary>The art that comes with the app, by content id. The first of each kind is shown in place of missing art.</summary>
public static class PackagedContent
{
    public static readonly IReadOnlyDictionary<string, CardSide> Backs = ById(
        BackTag, DefaultBackId, CardBacks.All, back => back.Name, BackOf);

    public static readonly IReadOnlyDictionary<string, CardFronts> Fronts = ById(
        FrontTag, DefaultFrontId, CardFaceSet.All, set => set.Name, FrontsOf);

    public static readonly IReadOnlyDictionary<string, Artwork> Tables = ById(
        TableTag, TableContentConstants.DefaultTableId, Art.TableCloths.All, cloth => cloth.Name, Artworks.Of);

    public static readonly IReadOnlyDictionary<string, Artwork> Avatars = ById(
        AvatarTag, AvatarContentConstants.DefaultId, Art.Avatars.All, avatar => avatar.Name, Artworks.Of);

    private static CardSide BackOf(CardBack back) => new(halo => Artworks.Of(back, halo))
    {
        Covered = new CardSide(halo => Artworks.Covered(back, halo)),
    };

    /// <summary>
    /// Keys are compared by value, so a new CardSuitFaceData finds its side. Hidden cards have no
    /// entry, as GetDecks yields only the 52 real ones.
    /// </summary>
    private static CardFronts FrontsOf(CardFaceSet set) => new(CardUtils.GetDecks(1).ToDictionary(
        card => card,
        card => new CardSide(halo => Artworks.Of(card.Suit, card.Face, set, halo))
        {
            Covered = new CardSide(halo => Artworks.Covered(card.Suit, card.Face, set, halo)),
        }));

    /// <summary>
    /// The first item takes firstId whatever its name, so reordering a list changes which art is
    /// the default. Later ones are named by tag: "large-print" among the fronts becomes
    /// "Front_LargePrint". Two names that give the same id make ToDictionary throw, and the class
    /// can't be used then.
    /// </summary>
    private static Dictionary<string, TArt> ById<T, TArt>(
        string tag, string firstId, IReadOnlyList<T> all, Func<T, string> name, Func<T, TArt> draw) => all
        .Select((one, i) => (Id: i == 0 ? firstId : tag + TagDivider + InTitleCase(name(one)), Art: draw(one)))
        .ToDictionary(one => one.Id, one => one.Art);

    /// <summary>"large-print" becomes "LargePrint".</summary>
    private static string InTitleCase(string name) => CultureInfo.InvariantCulture.TextInfo.ToTitleCase(name).Replace("-", "");
}
