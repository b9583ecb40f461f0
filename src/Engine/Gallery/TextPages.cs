/*
 * Builds the gallery's text pages: samples of styles, labels with markup and fitting, and text
 * fields in their states. Each page begins with Night, which lays the background and returns a
 * page object that may be scaled. Styles, Labels and Fields then place their samples through Put,
 * in units measured from the page's top left corner. Nothing is arranged by a layout component, so
 * positions have to be kept from overlapping by hand.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Layout;
using Tavorin.Nimbrel.Engine.Text;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Nimbrel.Engine.Gallery;

/// <summary>Everything that labels and text fields can look like.</summary>
internal sealed class TextPages : IGalleryPages
{
    /// <summary>
    /// The indentation of the closing quotes is cut from each line. The second indent closes only
    /// after the last bullet, so the bullets' indents are nested in it, and the last two lines need
    /// their tabs as column breaks.
    /// </summary>
    private const string Letter = """
        <style="Title">Rules of the house</style>
        Play fair, be kind, and <b>read the <i>small</i> print</b>. Questions? <style="Link"><link="help">Write to us</link></style>.

        1.<indent=5%>A line that is too long for its column goes on below its own beginning, never below the number.</indent>
        2.<indent=5%>Lists stand in lists:
        •<indent=10%>in one colour or <color=#E36A5C>an</color><color=#3E8EF7>other</color>,</indent>
        •<indent=10%>whatever they say.</indent></indent>

        You	132	won
        Odette	95	<s>lost</s> <u>again</u>
        """;

    /// <summary>
    /// At a scale of 1.5 the page is only about 853 x 480 units. Styles and Fields stay within that
    /// width, but Labels reaches 1254 and so has no large version.
    /// </summary>
    public IEnumerable<GalleryPage> Pages =>
    [
        new("text/styles", root => Styles(Night(root))),
        new("text/styles-large", root => Styles(Night(root, scale: 1.5f))),
        new("text/labels", root => Labels(Night(root))),
        new("text/fields", root => Fields(Night(root))) { Seconds = 0.2 },
        new("text/fields-large", root => Fields(Night(root, scale: 1.5f))) { Seconds = 0.2 },
    ];

    private static void Styles(SceneObject page)
    {
        var y = 20f;
        foreach (var (name, style) in new (string, TextStyle)[]
        {
            ("Page: Choose a game", TextStyle.Page),
            ("Title: Gin Rummy", TextStyle.Title),
            ("Subtitle: Four players", TextStyle.Subtitle),
            ("Body: Bid your tricks, mind the bags", TextStyle.Body),
            ("Strong: Marlowe invites you", TextStyle.Strong),
            ("Small: Play alone, with friends, or against players online", TextStyle.Small),
            ("Note: 3 of 4 seats taken", TextStyle.Note),
            ("Button: Join", TextStyle.Button),
            ("Link: Read the rules", TextStyle.Link),
            ("Upper case, spaced: round 3", TextStyle.Note with { UpperCase = true, LetterSpacing = 1 }),
        })
        {
            var label = new Label { Text = name, Style = style };
            // The arguments are evaluated before Put attaches the label, so this height is
            // measured before the label has its width of 700.
            Put(page, label, 40, y, 700, label.TextSize.Y);
            y += label.TextSize.Y + 16;
        }
    }

    private static void Labels(SceneObject page)
    {
        Frame(page, new Label { Text = Letter }, 24, 24, 480, 380);
        Frame(page, new Label { Text = "Ελένη  Дмитрий  שרה  محمد  さくら  王芳  Nguyễn  ♠ ♥ ♦ ♣" }, 24, 424, 480, 40);
        Frame(page, new Label { Text = "10♥ beats 9♥, <color=#D8344A>♦</color> is trump, <b>4♣</b>", Style = TextStyle.Title }, 24, 484, 480, 48);

        var long1 = "A name that is far too long for the plate it stands on";
        Frame(page, new Label { Text = long1, Wraps = false }, 530, 24, 220, 32);
        Frame(page, new Label { Text = long1 + ", and goes on for quite a while after that", MaxLines = 2 }, 530, 72, 220, 52);
        Frame(page, new Label { Text = "Unknown <tag>, open <b>tag, </i> and 3 < 4" }, 530, 140, 220, 52);

        // The same word in four widths shows how AutoSize picks a size between 10 and 40.
        var sizes = new[] { 60f, 110, 160, 220 };
        for (var i = 0; i < sizes.Length; i++)
            Frame(page, new Label { Text = "Confirm", AutoSize = (10, 40), Wraps = false, Align = Align.Centre }, 530, 210 + (56 * i), sizes[i], 48);
        var fitting = new Label { Text = "As large as its box allows, on as many lines as it takes", AutoSize = (10, 40), Align = Align.Centre };
        Frame(page, fitting, 530, 440, 220, 120);

        for (var i = 0; i < 9; i++)
        {
            // The column gives 0, 0.5 or 1 and the row 1, 0.5 or 0, since 1 is the top. The first
            // division of i / 3 / 2f is whole: i = 5 is column 2, row 1, and gives (1, 0.5).
            var align = new Vector2(i % 3 / 2f, 1 - (i / 3 / 2f));
            Frame(page, new Label { Text = "Two lines\nin a corner", Align = align }, 790 + (i % 3 * 164), 24 + (i / 3 * 98), 136, 86);
        }
        for (var i = 1; i <= 4; i++)
        {
            var label = new Label { Text = "Tinted <color=#F2B84B>gold</color> and fading ♥", Color = i % 2 == 0 ? "#BFE3D5" : Color.White };
            // Frame returns the label's object, so only the text fades, from 0.55 to 1, and its
            // plate stays opaque.
            Frame(page, label, 790, 290 + (i * 48), 300, 36).Opacity = 0.4f + (i * 0.15f);
        }
    }

    private static void Fields(SceneObject page)
    {
        Add("Normal, empty", new TextField { Placeholder = "Your name" });
        Add("Normal", new TextField { Text = "Rowan" });
        Add("Under the pointer", new TextField { Text = "Rowan", ShowAs = ControlState.Highlighted });
        Add("Entered wrongly", new TextField { Text = "rowan@", Look = FieldLook.Error });
        Add("Password", new TextField { Text = "seven hearts", Masked = true });
        Add("Read-only", new TextField { Text = "Invitation 4711", ReadOnly = true });
        Add("Switched off", new TextField { Text = "Rowan", Interactable = false });
        Add("Longer than the field", new TextField { Text = "A text that is far too long to be seen as a whole" });
        Add("Any script", new TextField { Text = "Ελένη さくら שרה ♥" });

        var writing = Add("Writing", new TextField { Text = "Marlowe & Rowan play hearts tonight" });
        // The field takes the focus before the key, which is handed straight to it and not through
        // the loop's keyboard. Control, Shift and Left are the usual keys for selecting a word.
        writing.HasFocus = true;
        writing.KeyPressed(Key.Left, Modifiers.Control | Modifiers.Shift);

        TextField Add(string state, TextField field)
        {
            // Each call puts two objects on the page, a caption and a field, so half the count is
            // the index of this one. It must be read before either is added, and anything else on
            // the page would shift the places. With 14 children, at is 7: left 360, top 294.
            var at = page.Children.Count / 2;
            var (left, top) = (40 + (at % 2 * 320), 30 + (at / 2 * 88));
            Put(page, new Label { Text = state, Style = TextStyle.Note }, left, top, 280, 18);
            Put(page, field, left, top + 24, 280, 44);
            return field;
        }
    }

    private static SceneObject Frame(SceneObject page, Label label, float left, float top, float width, float height)
    {
        // The plate is put first so that it lies behind the label, and reaches 8 units further on
        // both sides.
        Put(page, new Box { Fill = Theme.Panel, Radius = 8 }, left - 8, top, width + 16, height);
        return Put(page, label, left, top, width, height);
    }

    private static SceneObject Put(SceneObject page, Component component, float left, float top, float width, float height)
    {
        // Anchors and pivot are all the top left corner. The scene's y grows upwards, so a
        // distance from the top becomes a negative offset.
        var made = new SceneObject(component.GetType().Name, page)
        {
            AnchorMin = new(0, 1),
            AnchorMax = new(0, 1),
            Pivot = new(0, 1),
            Offset = new(left, -top),
            Size = new(width, height),
        };
        made.Add(component);
        return made;
    }

    /// <summary>
    /// The background fills the root unscaled. The page's size is divided by the scale, so that it
    /// covers the window again once enlarged; the root must therefore have its size before this
    /// runs.
    /// </summary>
    private static SceneObject Night(SceneObject root, float scale = 1)
    {
        new SceneObject("night", root).Fill().Add(new Box { Fill = Theme.Night });
        return new SceneObject("page", root) { Scale = new(scale), Size = root.Size / scale };
    }
}
