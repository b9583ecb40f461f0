/*
 * Shows the basic controls in fixed states and two sample screens made of them. Every page goes
 * through Page, which joins a name to a function that makes the content, and that helper also
 * serves the pages of widgets and test cases. The small helpers below take a finished control,
 * change one property and hand the same control back, so they can be nested inside the tree that a
 * page builds.
 */
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.UI.Components;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Gallery;

/// <summary>The basic elements of screens, with all their states side by side.</summary>
internal sealed class ToolkitPages : IGalleryPages
{
    /// <summary>
    /// Each entry becomes one row of the button page, so a new style needs only a line here to be
    /// shown in all states.
    /// </summary>
    private static readonly (string Name, ButtonStyle Style)[] Styles =
    [
        ("Primary", ButtonStyle.Primary), ("Accent", ButtonStyle.Accent), ("Plain", ButtonStyle.Plain), ("Outline", ButtonStyle.Outline),
        ("Quiet", ButtonStyle.Quiet), ("Warning", ButtonStyle.Warning), ("Plate", ButtonStyle.Plate),
    ];

    public IEnumerable<GalleryPage> Pages =>
    [
        Page("toolkit/buttons", Buttons),
        Page("toolkit/icons", Signs),
        Page("toolkit/switches", Switches),
        Page("toolkit/sample-list", SampleList),
        Page("toolkit/sample-table", SampleTable, Theme.Felt),
    ];

    /// <summary>
    /// The content function runs inside the page's own function, so each opening gets new objects.
    /// A ground of null is passed on, which leaves the choice to Ground.Lay.
    /// </summary>
    internal static GalleryPage Page(string name, Func<SceneObject> content, Fill? ground = null) =>
        new(name, root => Ground.Lay(root, ground).With(content()));

    private static SceneObject Buttons() => Column(spacing: 20).Centred()
        .With(Styles.Select(style => States(style.Name, (text, icon) => Button(text, style.Style, icon))))
        .With(States("A player’s", (text, icon) =>
        {
            var button = Button(text, icon: icon);
            button.OverrideEnabledColor("#EE8276");
            return button;
        }));

    /// <summary>
    /// Takes a function instead of a button because a row needs a separate one for each cell: one
    /// for each value of ControlState, one with an icon and one with the focus ring. A new value of
    /// the enum thus adds a cell by itself. The fixed label width keeps the columns of all rows in
    /// line.
    /// </summary>
    private static SceneObject States(string name, Func<string, IconShape?, Button> make) => Row(spacing: 16).With(
    [
        Label(TextStyle.Note, name).Width(70),
        .. Enum.GetValues<ControlState>().Select(state => State(make(state.ToString(), null), state).Object),
        make("With icon", Icons.Play),
        Focused(make("Focused", null)),
    ]);

    /// <summary>
    /// Sets the look through ShowAs, so that a state such as a pressed one can be seen without any
    /// input.
    /// </summary>
    private static Button State(Button button, ControlState state)
    {
        button.ShowAs = state;
        return button;
    }

    private static Button Focused(Button button)
    {
        button.Object.Add(new FocusRing());
        return button;
    }

    private static SceneObject Signs() => Grid(columns: 9, spacing: 28).Width(900).Centred().With(Icons.All.Select(icon =>
        Column(spacing: 8, align: Align.Upper).With(
            Icon(icon, size: 32),
            Label(TextStyle.Note, icon.Name))));

    private static SceneObject Switches() => Column(spacing: 24).Centred().With(
        Row(spacing: 24).With(Switch(), Switch(on: true), Off(Switch(on: true))),
        Volume(0), Volume(0.4f), Volume(1), Off(Volume(0.4f)));

    private static Slider Volume(float value)
    {
        var slider = Slider();
        slider.Value = value;
        return slider;
    }

    /// <summary>
    /// Being generic, it returns the control as its own type, so a switch and a slider can both
    /// pass through it and still go into With.
    /// </summary>
    private static T Off<T>(T control)
        where T : Control
    {
        control.Interactable = false;
        return control;
    }

    private static SceneObject SampleList() => Column(spacing: 20, padding: 48).Filling().With(
        Row().GrowWidth().With(
            Label(TextStyle.Page, "Friends"),
            Space(),
            Button("Invite", ButtonStyle.Primary, Icons.Plus)),
        Scroll(Column(spacing: 10).With(Enumerable.Range(0, 14).Select(Friend))).GrowWidth().GrowHeight());

    /// <summary>
    /// Numbers start at 0 and the label adds 1. Every third friend plays and gets the primary
    /// button: 0, 3, 6, 9 and 12, which read as friends 1, 4, 7, 10 and 13.
    /// </summary>
    private static SceneObject Friend(int number) => Bar(padding: new Insets(20, 14), spacing: 16).GrowWidth().With(
        Icon(Icons.Person, Theme.Accent, 28),
        Column(spacing: 2).With(
            Label(TextStyle.Strong, $"Friend number {number + 1}"),
            Label(TextStyle.Note, number % 3 == 0 ? "Playing Hearts" : "Online")),
        Space(),
        Button("Not now", ButtonStyle.Quiet),
        Button("Join", number % 3 == 0 ? ButtonStyle.Primary : ButtonStyle.Plain));

    /// <summary>
    /// Offsets count from the aligned corner with y upward, so 20, -18 moves the menu button right
    /// and down, into the picture, and -20, -16 moves the score panel left and down.
    /// </summary>
    private static SceneObject SampleTable() => Layer().With(
        Button(Icons.Menu, ButtonStyle.Plate).At(Align.UpperLeft, 20, -18),
        Panel(Theme.Plate, radius: 14, padding: new Insets(16, 12), spacing: 6).Width(230).At(Align.UpperRight, -20, -16).With(
            Row().GrowWidth().With(
                Label(TextStyle.Note with { UpperCase = true, Weight = FontWeight.Bold }, "Round 3"), Space(), Label(TextStyle.Note, "to 250")),
            Score(Theme.OwnTeam, "You & Marlowe", "132"),
            Score(Theme.OtherTeam, "Odette & Ingrid", "95")),
        Bar(Theme.Plate, radius: 22, padding: new Insets(36, 10)).At(Align.Centre, 0, -110).With(
            Label(TextStyle.Strong, "Your turn: follow diamonds")));

    /// <summary>
    /// The space between names and points takes up the spare width, so the points of both teams end
    /// at the same right edge however long the names are.
    /// </summary>
    private static SceneObject Score(Color team, string names, string points)
    {
        var mark = new SceneObject("team") { Size = new(8, 14) };
        mark.Add(new Box { Fill = team, Radius = 3 });
        return Row(spacing: 8).GrowWidth().With(
            mark,
            Label(TextStyle.Button with { Weight = FontWeight.SemiBold }, names),
            Space(),
            Label(TextStyle.Strong with { Weight = FontWeight.Bold }, points));
    }
}
