/*
 * Checks how markdown turns into the markup of labels, how links are written into a label, and how
 * pointer and keys choose among them. The constructor puts one label of 600 by 40 into the scene,
 * and most tests work on it; those about pages open a TextView instead. A test that waits for a
 * link starts the wait first, then taps, then runs the loop until the task ends. The last test
 * reads the packaged legal documents and compares their links with their names.
 */
using System.Text.RegularExpressions;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.UI.RichText;
using Tavorin.Nimbrel.Views;

namespace Tavorin.Nimbrel.Tests.UI;

public sealed class RichTextTests : LoopTest
{
    private readonly Label label;

    public RichTextTests()
    {
        Loop.Scene.Root.Size = new(1280, 720);
        label = new SceneObject("label", Loop.Scene.Root) { Size = new(600, 40) }.Add(new Label());
    }

    /// <summary>
    /// In the list case the numbers count on from the first one, so "3)" and "7)" come out as 3 and
    /// 4. A nested bullet adds another 5% of indent inside the entry that holds it. Fenced code and
    /// rules leave nothing behind: the last case keeps just "a" and "b".
    /// </summary>
    [Theory]
    [InlineData("", "")]
    [InlineData(
        "# Rules\n\nBe kind\nand quick.\n\n- one\n- two",
        "<style=\"Title\">Rules</style>\n\nBe kind\nand quick.\n\n•<indent=5%>one</indent>\n•<indent=5%>two</indent>\n\n")]
    [InlineData("One.\n\n## More\n\nTwo.", "One.\n\n\n<style=\"Subtitle\">More</style>\nTwo.\n")]
    [InlineData("3) a\n7) b\n   * c", "\n3.<indent=5%>a</indent>\n4.<indent=5%>b\n•<indent=10%>c</indent></indent>\n\n")]
    [InlineData("***all*** `code` &amp; <b>", "<i><b>all</b></i> code & \n")]
    [InlineData("[here](https://a.b \"title\") <https://c.d>", "<style=\"Link\"><link=\"https://a.b\">here</link></style> https://c.d\n")]
    [InlineData("a\n\n```\ncode\n```\n\n---\n\nb", "a\nb\n")]
    public void Markdown_becomes_the_markup_of_labels(string markdown, string expected) =>
        Assert.Equal(expected, MarkdownRenderer.RenderToRichText(markdown));

    [Fact]
    public void The_tags_of_a_link_are_nested_from_the_inside_out()
    {
        label.Text = "Read";
        label.CreateLink(new LinkData("tou", "the terms")
        {
            Bold = true,
            Italic = true,
            Underline = true,
            StrikeThrough = true,
            Color = Color.Parse("#3E8EF7"),
        });
        // Without a Type the link goes behind the existing text, after a space. The colour gains
        // its alpha, FF, and the tag with the id stays innermost, so every style encloses it.
        Assert.Equal("Read <color=#3E8EF7FF><s><u><i><b><link=tou>the terms</link></b></i></u></s></color>", label.Text);
    }

    [Fact]
    public void Links_replace_visible_text_and_no_tags_or_ids()
    {
        // The word "link" also occurs in the tags written for "terms", and "terms" is an id as
        // well, so a plain search and replace would break the markup. Both visible "terms" become
        // links, while "nowhere" isn't found and adds nothing.
        label.Text = "link terms, privacy, terms";
        label.CreateLink(
            new LinkData("terms", "terms") { Type = LinkType.Replace },
            new LinkData("x", "link") { Type = LinkType.Replace },
            new LinkData("y", "nowhere") { Type = LinkType.Replace });
        Assert.Equal("<link=x>link</link> <link=terms>terms</link>, privacy, <link=terms>terms</link>", label.Text);
    }

    [Fact]
    public void A_tapped_link_answers_and_the_label_gets_its_text_back()
    {
        label.Text = "I accept";
        var choice = label.SelectLink(new LinkData("tou", "the terms of use"), CancellationToken.None);
        // 590 is still inside the label, which is 600 wide, but beyond the end of the text, so the
        // wait must go on. 100 hits the appended link.
        Tap(590);
        Loop.Step();
        Assert.False(choice.IsCompleted);
        Tap(100);
        Assert.Equal("tou", Loop.RunUntilEnd(choice).PressedId);
        AssertClean();

        // The same wait, ended by its token this time: it throws, and must still restore the text
        // and remove the component it added.
        using var stop = new CancellationTokenSource();
        choice = label.SelectLink(new LinkData("tou", "the terms of use"), stop.Token);
        stop.Cancel();
        Assert.Throws<OperationCanceledException>(() => Loop.RunUntilEnd(choice));
        AssertClean();

        void AssertClean()
        {
            Assert.Equal("I accept", label.Text);
            Assert.Null(label.Object.Get<ClickableRichText>());
        }
    }

    [Fact]
    public void A_link_added_to_a_text_that_had_links_answers_and_leaves_those_as_they_were()
    {
        label.Text = "<link=a>one</link>";
        // The label has its own ClickableRichText before the wait starts. The cleanup after the
        // wait must leave this one in place.
        var own = label.Object.Add(new ClickableRichText());
        var choice = label.SelectLink(new LinkData("b", "or quite another one"), CancellationToken.None);
        Tap(100);
        Assert.Equal("b", Loop.RunUntilEnd(choice).PressedId);
        Assert.True(own.Exists());
    }

    [Fact]
    public void A_page_of_text_waits_for_one_of_its_links_and_ends_quietly()
    {
        var page = ViewController.Create().OpenView<TextView>();
        page.SetData("<link=a>first</link>\n<link=b>second</link>");
        Loop.Step(0.5);
        using var stop = new CancellationTokenSource();
        // The text has no link "c", so the first wait can end through "b" alone and the other one
        // just through its token.
        var second = page.SelectAnyIdOf(["b", "c"], stop.Token);
        var third = page.SelectId("c", stop.Token);

        var text = page.Object.Find<Label>()!;
        var corner = text.Object.WorldCorners()[1];
        Loop.Pointer.Tap(corner + new System.Numerics.Vector2(10, -10));
        Loop.Step();
        Assert.False(second.IsCompleted);
        // The earlier tap, 10 below the upper corner, hit the link "a" in the first line, which
        // isn't among the ids asked for. 32 below is the second line.
        Loop.Pointer.Tap(corner + new System.Numerics.Vector2(10, -32));
        Assert.Equal("b", Loop.RunUntilEnd(second));

        // RunUntilEnd throws for a cancelled task, as the test of SelectLink on a label shows, so
        // this line also proves that SelectId ends without an exception.
        stop.Cancel();
        Loop.RunUntilEnd(third);
        Assert.Null(Loop.RunUntilEnd(page.SelectLink(stop.Token)));
    }

    [Fact]
    public void Tab_goes_through_the_links_of_a_text_and_Enter_presses_one()
    {
        label.Text = "<link=a>one</link> or <link=b><b>two</b> of them</link>";
        label.Object.Add(new ClickableRichText()).OnClicked += Told.Add;
        // Three rounds over two links show that Tab starts again at the first after the last: a,
        // b, a.
        foreach (var key in new[] { Key.Tab, Key.Enter, Key.Tab, Key.Enter, Key.Tab, Key.Enter })
        {
            Loop.Keys.Press(key);
            Loop.Keys.Release(key);
        }
        Assert.Equal(["a", "b", "a"], Told);

        // The one child of the label is the mark of the focused link. The new text moves that link
        // to the right, and the mark has to follow within a step.
        var mark = label.Object.Children.Single();
        label.Text = "In other words: <link=a>one</link>";
        Loop.Step();
        Assert.Equal(label.Links.Single().Place.Centre, mark.Position);
    }

    [Fact]
    public void The_link_that_has_the_focus_is_in_sight_however_long_the_text()
    {
        var page = ViewController.Create().OpenView<TextView>();
        page.SetData($"<link=a>first</link>{new string('\n', 80)}<link=b>last</link>");
        Loop.Step(0.5);
        // Tab takes the first link, and Shift with Tab goes backwards from there, which must bring
        // the far end of the text into sight.
        Loop.Keys.Press(Key.Tab);
        Loop.Keys.Press(Key.Tab, Modifiers.Shift);
        Loop.Step(1);
        Assert.True(page.Object.Find<ScrollArea>()!.Position.Y < 0.1f);
    }

    [Fact]
    public void The_legal_documents_lead_to_each_other()
    {
        Packaged.Register(typeof(TextView).Assembly);
        string[] names = ["eula", "privacy_policy", "caoo"];
        // Collects the targets of relative links: "[x](./eula)" gives "eula".
        var links = names.SelectMany(name => Regex.Matches(Packaged.Text($"legal/{name}.md"), @"\]\(\./(.*?)\)")).Select(link => link.Groups[1].Value);
        // Fails if a document isn't linked from any of the three, and also if a link names a
        // document that isn't in the list.
        Assert.Equal(names.Order(), links.Distinct().Order());
    }

    /// <summary>
    /// x counts from the label's corner, and 20 is half its height, so the tap lands in the middle
    /// of the line.
    /// </summary>
    private void Tap(float x) => Loop.Pointer.Tap(label.Object.WorldCorners()[0] + new System.Numerics.Vector2(x, 20));
}
