using Tavorin.Nimbrel.Engine;

namespace Tavorin.Zorvik.Cards.Content;

/// <summary>
/// How card art is named: "Back_Ruby", "Front_Halcot", and for one card of a set "Front_Halcot_Clubs_10".
/// The names stand in inventories and in the files of art, so they never change.
/// </summary>
public static class CardContentConstants
{
    public const string BackTag = "Back";
    public const string FrontTag = "Front";
    public const string TableTag = "Table";
    public const string AvatarTag = "Avatar";
    public const string TagDivider = "_";
    public const string DefaultDeckId = "Halcot";
    public const string DefaultBackId = BackTag + TagDivider + DefaultDeckId;
    public const string DefaultFrontId = FrontTag + TagDivider + DefaultDeckId;
    public const string JokerGreyTag = "Joker";
    public const string JokerColoredTag = "Joker_color";

    private static readonly string[] Suits = ["", "Clubs", "Diamonds", "Hearts", "Spades"];
    private static readonly string[] Faces = ["", "A", "2", "3", "4", "5", "6", "7", "8", "9", "10", "J", "Q", "K"];

    /// <summary>The suit's name within an id; empty for no suit.</summary>
    public static string GetCardSuitString(CardSuit suit) => Suits.ElementAtOrDefault((int)suit) ?? "";

    /// <summary>The face's name within an id; empty for no face.</summary>
    public static string GetCardFaceString(CardFace face) => Faces.ElementAtOrDefault((int)face) ?? "";

    public static CardSuit GetCardSuit(string suitName) => (CardSuit)Math.Max(0, Array.IndexOf(Suits, suitName));

    public static CardFace GetCardFace(string faceName) => (CardFace)Math.Max(0, Array.IndexOf(Faces, faceName));

    /// <summary>
    /// The card that a picture shows, by the end of its name. For a joker and anything else, the suit, the face or both are the default.
    /// </summary>
    public static CardSuitFaceData GetCardSuitFace(string spriteName)
    {
        if (spriteName.Split(TagDivider) is [.., _, var suit, var face])
            return new CardSuitFaceData(GetCardFace(face), GetCardSuit(suit));
        Log.Error($"A picture named \"{spriteName}\" can show no card.");
        return default;
    }

    public static string AsCardFrontId(string id, CardSuit suit, CardFace face) =>
        string.Join(TagDivider, id, GetCardSuitString(suit), GetCardFaceString(face));

    /// <summary>The names of a set's 52 cards.</summary>
    public static IReadOnlyList<string> AllFrontsOfId(string id) =>
        [.. CardUtils.GetDecks(1).Select(card => AsCardFrontId(id, card.Suit, card.Face))];

    /// <summary>An id for one card of a set. It writes numbers as words, unlike the names of pictures.</summary>
    public static string FrontOfId(string id, CardSuitFaceData card) => string.Join(
        TagDivider, id, GetCardSuitString(card.Suit), card.Face is >= CardFace.Two and <= CardFace.Ten ? card.Face : GetCardFaceString(card.Face));

    public static string GetJokerId(string id, bool colored) => id + TagDivider + (colored ? JokerColoredTag : JokerGreyTag);

    public static bool IsJoker(string jokerName) => jokerName is JokerGreyTag or JokerColoredTag or "Joker_Color";

    /// <summary>Whether a picture in a set of fronts shows the set's own back.</summary>
    public static bool IsCardBack(string spriteName) => spriteName.EndsWith(TagDivider + BackTag, StringComparison.Ordinal);
}

public static class TableContentConstants
{
    public const string DefaultTableId = "Table_Wood";
}

public static class AvatarContentConstants
{
    public const string DefaultId = "Avatar_Joker";
}

public static class ChatContentConstants
{
    /// <summary>The id of the file with phrases that the app doesn't know itself.</summary>
    public const string PhraseFileId = "Phrases_us-en";
}
