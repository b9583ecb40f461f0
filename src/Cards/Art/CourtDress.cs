/*
 * Holds the clothes of the jack, queen and king as plain data: each has a list of parts for the
 * body and one for the head, and each part pairs a material with an outline in SVG path data.
 * Nothing is drawn here. The parts overlap, so the order in a list matters: painted from first to
 * last, a later part covers what lies under it. The coordinates share their origin with the face,
 * and y grows downwards, so hats and crowns have negative y and the bodies run down to 70.
 */
namespace Tavorin.Zorvik.Cards.Art;

/// <summary>The materials of a dress. The suit decides their colours.</summary>
internal enum Cloth { Robe, Lining, Gold, White, Suit }

internal sealed record DressPart(Cloth Cloth, string Outline);

/// <summary>What a jack, queen or king wears, on the body and on the head. The middle of the face is (0, 0), its half width 10.</summary>
internal sealed record CourtDress(DressPart[] Body, DressPart[] Head)
{
    /// <summary>
    /// All three bodies start with this outline, so a change here moves the shoulders of each
    /// figure. Its upper edge at y 12.6 lies just under the face, whose chin is at 11.2.
    /// </summary>
    private const string Shoulders = "M-38,70 C-38,34 -31,16 -5,12.6 L5,12.6 C31,16 38,34 38,70 Z";

    /// <summary>
    /// The outer gold strips follow the lining's sides, from (11, 14) to (12, 70), so the two parts
    /// must change together. The collar comes last because it hides the strips' upper ends.
    /// </summary>
    public static readonly CourtDress Jack = new(
        Body:
        [
            new(Cloth.Robe, Shoulders),
            new(Cloth.Lining, "M-11,14 L11,14 L12,70 L-12,70 Z"),
            new(Cloth.Gold, "M-1.1,20 L1.1,20 L1.1,70 L-1.1,70 Z M-11,14 L-8.8,14 L-9.6,70 L-12,70 Z M11,14 L8.8,14 L9.6,70 L12,70 Z"),
            new(Cloth.White,
                "M-12,15 A3.4,3.4 0 0 1 -7,11.8 L7,11.8 A3.4,3.4 0 0 1 12,15 A3.6,3.6 0 0 1 7,19.4 A3.8,3.8 0 0 1 0,20.6 " +
                "A3.8,3.8 0 0 1 -7,19.4 A3.6,3.6 0 0 1 -12,15 Z"),
        ],
        Head:
        [
            new(Cloth.Robe,
                "M12.6,-8 C16.6,-13 10,-19.6 0,-19.6 C-9,-19.6 -16,-16 -13.6,-10.4 C-12.8,-8.4 -11,-7.4 -9.6,-7.2 " +
                "C-3,-9.4 4,-9.6 12.6,-8 Z"),
            new(Cloth.Lining, "M-11,-9.2 C-4,-11.4 4,-11.4 11,-9.2 L10.6,-5.8 C4,-8 -4,-8 -10.6,-5.8 Z"),
            new(Cloth.Gold, "M-7,-9.6 C-5,-17 -9.6,-24.6 -17.6,-25.4 C-19.8,-19 -15.6,-12.6 -7,-9.6 Z"),
        ]);

    /// <summary>
    /// The gold band's inner edge runs back along the white collar's lower curve, point for point,
    /// so an edit to one curve leaves a gap or an overlap unless the other follows.
    /// </summary>
    public static readonly CourtDress Queen = new(
        Body:
        [
            new(Cloth.Robe, Shoulders),
            new(Cloth.Lining,
                "M-27.6,26 C-26,17.6 -19,15.4 -13,14.2 C-13,24 -16,34 -19,40 L-28.6,42 Z M27.6,26 C26,17.6 19,15.4 13,14.2 " +
                "C13,24 16,34 19,40 L28.6,42 Z"),
            new(Cloth.White, "M-13.4,14.2 L-5,12.4 L5,12.4 L13.4,14.2 C12,25 5,29.4 0,31 C-5,29.4 -12,25 -13.4,14.2 Z"),
            new(Cloth.Gold,
                "M0,18.6 A2.8,2.8 0 0 1 0,24.2 A2.8,2.8 0 0 1 0,18.6 Z M-13.4,14.2 L-15.6,14.8 C-14,27 -6,32 0,34 " +
                "C6,32 14,27 15.6,14.8 L13.4,14.2 C12,25 5,29.4 0,31 C-5,29.4 -12,25 -13.4,14.2 Z"),
        ],
        Head:
        [
            new(Cloth.Gold, "M-9.4,-9 L-11.4,-17 L-5.4,-14 L0,-21 L5.4,-14 L11.4,-17 L9.4,-9 C4,-11.4 -4,-11.4 -9.4,-9 Z"),
            new(Cloth.Gold,
                "M-11.4,-19.2 A1.9,1.9 0 0 1 -11.4,-15.4 A1.9,1.9 0 0 1 -11.4,-19.2 Z M11.4,-19.2 A1.9,1.9 0 0 1 11.4,-15.4 " +
                "A1.9,1.9 0 0 1 11.4,-19.2 Z M0,-23.4 A2.2,2.2 0 0 1 0,-19 A2.2,2.2 0 0 1 0,-23.4 Z"),
            new(Cloth.Suit, "M0,-15.6 L2,-13.2 L0,-10.8 L-2,-13.2 Z"),
        ]);

    /// <summary>
    /// The gold strips begin where the lining ends, at x 7 above and 8 below. On the head, the
    /// robe's band comes after the crown and shares its lower edge, so it covers the rim.
    /// </summary>
    public static readonly CourtDress King = new(
        Body:
        [
            new(Cloth.Robe, Shoulders),
            new(Cloth.Lining, "M-7,14 L7,14 L8,70 L-8,70 Z"),
            new(Cloth.Gold, "M-7,14 L-10,14 L-11.4,70 L-8,70 Z M7,14 L10,14 L11.4,70 L8,70 Z"),
            new(Cloth.White,
                "M-21,17.4 C-14,13.4 -8,12.6 -4.6,12.4 L4.6,12.4 C8,12.6 14,13.4 21,17.4 C18,26.6 9,30 0,30 " +
                "C-9,30 -18,26.6 -21,17.4 Z"),
            new(Cloth.Suit,
                "M-14.6,17.6 L-13.4,21.4 L-15.8,21.4 Z M14.6,17.6 L15.8,21.4 L13.4,21.4 Z M-8.6,21.4 L-7.4,25.2 L-9.8,25.2 Z " +
                "M8.6,21.4 L9.8,25.2 L7.4,25.2 Z M0,22.6 L1.2,26.4 L-1.2,26.4 Z"),
        ],
        Head:
        [
            new(Cloth.Gold, "M-10.8,-6.6 L-13.6,-20.4 L-6.8,-14.6 L0,-23.6 L6.8,-14.6 L13.6,-20.4 L10.8,-6.6 C4,-9 -4,-9 -10.8,-6.6 Z"),
            new(Cloth.Suit,
                "M-13.6,-22.4 A2,2 0 0 1 -13.6,-18.4 A2,2 0 0 1 -13.6,-22.4 Z M13.6,-22.4 A2,2 0 0 1 13.6,-18.4 " +
                "A2,2 0 0 1 13.6,-22.4 Z M0,-25.8 A2.3,2.3 0 0 1 0,-21.2 A2.3,2.3 0 0 1 0,-25.8 Z"),
            new(Cloth.Robe, "M-11.2,-9.8 C-4,-12.4 4,-12.4 11.2,-9.8 L10.8,-6.6 C4,-9 -4,-9 -10.8,-6.6 Z"),
        ]);
}
