using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Widgets;

/// <summary>The score in the corner of the table: the round, the goal, and the points of each side.</summary>
public sealed class ScorePlate : Component
{
    private const float LeastWidth = 316;

    /// <summary>The plate grows with long names, but doesn't reach the cards of the player at the top.</summary>
    private const float MostWidth = 412;

    private readonly Label[] points;
    private readonly Label[] notes;
    private readonly Label round = Label(TextStyle.Note with { UpperCase = true, Weight = FontWeight.Bold, Color = Theme.TextOnTable }).OnOneLine();
    private readonly SceneObject lines;

    /// <param name="sides">The players or teams, with the colours of their seats. If there are more than two, they stand in two columns.</param>
    public ScorePlate(params IReadOnlyList<(string Name, Color[] Colors)> sides)
    {
        points = [.. sides.Select(_ => Whole(TextStyle.Strong with { Weight = FontWeight.Bold }))];
        notes = [.. sides.Select(_ => Whole(TextStyle.Note with { Color = Theme.TextOnTable }))];
        var columns = sides.Count > 2 ? 2 : 1;
        lines = Row(spacing: 20).GrowWidth().With(sides
            .Select((side, i) => (Column: i % columns, Line: Side(side.Name, side.Colors, notes[i], points[i]).GrowWidth()))
            .GroupBy(side => side.Column, side => side.Line)
            .Select(column => Column(spacing: 6).GrowWidth().With(column)));
    }

    /// <summary>The points or rounds that the game is played to, as a short text.</summary>
    public Label Goal { get; } = Label(TextStyle.Note with { Color = Theme.TextOnTable }).OnOneLine();

    public void Show(int number, params IEnumerable<(int Points, string Note)> sides)
    {
        round.Text = "view.maingame.scoreboard.label.round".LocaliseAndFormat(number);
        foreach (var (i, side) in sides.Index())
        {
            points[i].Text = side.Points.ToText();
            notes[i].ShownIf(side.Note.Length != 0).Text = side.Note;
        }
    }

    protected override void Created()
    {
        Object.Add(new Column { Spacing = 6, Padding = new Insets(16, 12) });
        Object.Add(new FitContent());
        Object.Add(new LayoutItem { MinWidth = LeastWidth, MaxWidth = MostWidth });
        Object.Add(new Box { Fill = Theme.Plate, Radius = 14 });
        Object.With(Row().GrowWidth().With(round, Space(), Goal), lines);
    }

    /// <summary>A text that stays whole beside a long name.</summary>
    private static Label Whole(TextStyle style)
    {
        var label = Label(style).OnOneLine();
        label.GivesWay = false;
        return label;
    }

    private static SceneObject Side(string name, Color[] colors, Label note, Label score)
    {
        var mark = Row(spacing: 2).With(colors.Select(color =>
        {
            var part = new SceneObject("seat") { Size = new(6, 16) };
            part.Add(new Box { Fill = color, Radius = 3 });
            return part;
        }));
        var names = Label(TextStyle.Button with { Weight = FontWeight.SemiBold }).OnOneLine();
        names.SetPlain(name);
        return Row(spacing: 8).With(mark, names.GrowWidth(), note, score);
    }
}
