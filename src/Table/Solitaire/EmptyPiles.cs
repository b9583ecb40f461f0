/*
 * Created puts a label for the ace on each foundation pile, and Draw paints a card-sized plate for
 * each tableau, foundation and stock pile. Draw doesn't ask whether a pile is empty, as the cards
 * lie above the plates and cover them. Both find the piles through the same region descriptions.
 */
using SkiaSharp;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Game.Solitaire;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Solitaire;

/// <summary>Draws outlines below the cards, which show the places of empty piles.</summary>
internal sealed class EmptyPiles(Visualizer table) : Graphic
{
    private static readonly Color Line = Color.White.Fade(0.3f);
    private static readonly Color Ground = Color.Black.Fade(0.22f);

    protected override void Created() => Object.With(SolitaireRegions.FoundationPiles.Select(region =>
        On(region, Label(TextStyle.Page with { Size = 56, Color = Theme.TextOnTable.Fade(0.8f) }, "view.maingame.solitaire.ace", Align.Centre))));

    /// <summary>Places an element where a region of the table is.</summary>
    public static SceneObject On<T>(byte region, T part)
        where T : IScenePart
    {
        var area = TableOfOne.Description.Regions[region].Rect;
        var placed = part.Filling().Object;
        (placed.AnchorMin, placed.AnchorMax) = (area.Min, area.Max);
        return placed;
    }

    protected override void Draw(Painter painter, SKRect box)
    {
        var card = table.CardSize;
        foreach (var region in SolitaireRegions.TableauPiles.Concat(SolitaireRegions.FoundationPiles).Append(SolitaireRegions.StockPile))
        {
            var area = table.AreaOf(TableOfOne.Description.Regions[region].Rect);
            // Columns hang from the upper edge of their region; the other piles are centred in it.
            // Heights count upwards from the bottom here, but downwards on the canvas. With a
            // centre at 100 and a card height of 80, top is 140, so the outline begins 140 above
            // box.Bottom.
            var top = SolitaireRegions.IsTableau(region) ? area.Max.Y : area.Centre.Y + (card.Y / 2);
            var outline = SKRect.Create(box.Left + area.Centre.X - (card.X / 2), box.Bottom - top, card.X, card.Y);
            // Half of a stroke lies outside its path, so this inset keeps the line within the
            // card's size.
            outline.Inflate(-1, -1);
            var corner = card.X * CardFaces.Corner / CardFaces.Width;
            painter.Canvas.DrawRoundRect(outline, corner, corner, painter.Fill(Ground));
            painter.Canvas.DrawRoundRect(outline, corner, corner, painter.Stroke(Line, 2));
        }
    }
}
