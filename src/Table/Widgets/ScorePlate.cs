using System.Globalization;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Widgets;

/// <summary>The score at a glance, in the corner of the table: the round, the goal, and a line for each side.</summary>
public sealed class ScorePlate : Component
{
    private readonly Label[] points;
    private readonly Label round = Label(TextStyle.Note with { UpperCase = true, Weight = FontWeight.Bold, Color = Theme.TextOnTable }).OnOneLine();
    private readonly SceneObject[] lines;

    /// <param name="sides">Who plays against whom, each in a colour.</param>
    public ScorePlate(params IReadOnlyList<(string Name, Color Color)> sides)
    {
        points = [.. sides.Select(_ => Label(TextStyle.Strong with { Weight = FontWeight.Bold }).OnOneLine())];
        lines = [.. sides.Zip(points, (side, label) => Line(side.Name, side.Color, label))];
    }

    /// <summary>What the game is played to, in a few words.</summary>
    public Label Goal { get; } = Label(TextStyle.Note with { Color = Theme.TextOnTable }).OnOneLine();

    public void Show(int number, params IEnumerable<int> scores)
    {
        round.Text = "view.maingame.scoreboard.label.round".LocaliseAndFormat(number);
        foreach (var (label, score) in points.Zip(scores))
            label.Text = score.ToString(CultureInfo.InvariantCulture);
    }

    protected override void Created()
    {
        Object.Add(new Column { Spacing = 6, Padding = new Insets(16, 12) });
        Object.Add(new FitContent { Width = false });
        Object.Add(new Box { Fill = Theme.Plate, Radius = 14 });
        Object.Width = 230;
        Object.With([Row().GrowWidth().With(round, Space(), Goal), .. lines]);
    }

    private static SceneObject Line(string name, Color color, Label score)
    {
        var mark = new SceneObject("side") { Size = new(8, 14) };
        mark.Add(new Box { Fill = color, Radius = 3 });
        var names = Label(TextStyle.Button with { Weight = FontWeight.SemiBold }).OnOneLine();
        names.SetPlain(name);
        return Row(spacing: 8).GrowWidth().With(mark, names.GrowWidth(), score);
    }
}
