using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Widgets;

/// <summary>The score in the corner of the table: the round, the goal, and the points of each side.</summary>
public sealed class ScorePlate : Component
{
    private const float Width = 316;

    private readonly Label[] points;
    private readonly Label[] notes;
    private readonly Label round = Label(TextStyle.Note with { UpperCase = true, Weight = FontWeight.Bold, Color = Theme.TextOnTable }).OnOneLine();
    private readonly IEnumerable<SceneObject> lines;

    /// <param name="sides">The players or teams, with the colours of their seats. If there are more than two, they stand in two columns.</param>
    public ScorePlate(params IReadOnlyList<(string Name, Color[] Colors)> sides)
    {
        points = [.. sides.Select(_ => Label(TextStyle.Strong with { Weight = FontWeight.Bold }).OnOneLine())];
        notes = [.. sides.Select(_ => Label(TextStyle.Note with { Color = Theme.TextOnTable }).OnOneLine())];
        lines = sides
            .Select((side, i) => Side(side.Name, side.Colors, notes[i], points[i]).ShareWidth())
            .Chunk(sides.Count > 2 ? 2 : 1)
            .Select(line => Row(spacing: 20).GrowWidth().With(line));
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
        Object.Add(new FitContent { Width = false });
        Object.Add(new Box { Fill = Theme.Plate, Radius = 14 });
        Object.Width = Width;
        Object.With([Row().GrowWidth().With(round, Space(), Goal), .. lines]);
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
