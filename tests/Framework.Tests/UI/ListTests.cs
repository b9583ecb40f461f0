/*
 * Plays the moments in which a page changes under the user's hands: data arriving between press
 * and release, scrolling, double presses and slow or failed loading. The tests hold an operation
 * open with a TaskCompletionSource, look at the page, and then complete it to see what follows.
 * Rows and LongList are filled with PersonRow, a row that is a label and a button in one. What is
 * on the page is read through Texts and Seen, and what was triggered through Told.
 */
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Tests.UI;

/// <summary>Lists, tabs and buttons on a page that keeps being refreshed.</summary>
public sealed class ListTests : LoopTest
{
    public ListTests()
    {
        Loop.Scene.Root.Size = new(1280, 720);
        ViewController.Create();
    }

    [Fact]
    public void A_refresh_between_press_and_release_swallows_no_press()
    {
        var rows = Rows<(int Id, string Name), PersonRow>.Make(person => person.Id, PersonRow.Make, whenEmpty: "btn.no");
        rows.Object.Parent = Loop.Scene.Root;
        rows.Show([(1, "Ada"), (2, "Ben")]);
        Loop.Step(0.1);
        var ben = rows.All[1];
        ben.Button.Clicked += () => Told.Add("pressed");

        // The press begins on Ben's row, and the refresh then puts Cleo before him and changes his
        // name. Because rows are matched by Id, key 2 keeps its object and the release still meets
        // the button that was pressed.
        Loop.Pointer.Press(ben.Object.WorldPosition);
        rows.Show([(1, "Ada"), (3, "Cleo"), (2, "Benjamin")]);
        Loop.Pointer.Release(ben.Object.WorldPosition);
        Loop.Step(0.1);
        Assert.Equal(["pressed"], Told);
        Assert.Equal(["Ada", "Cleo", "Benjamin"], Texts);

        // An empty list shows the text given as whenEmpty.
        rows.Show([]);
        Loop.Step(0.1);
        Assert.Equal([DialogView.BtnNo.Localise()], Texts);
    }

    [Fact]
    public void Of_a_long_list_only_the_rows_in_sight_are_there()
    {
        var list = LongList<(int Id, string Name), PersonRow>.Make(person => person.Id, PersonRow.Make, rowHeight: 42);
        list.Columns = 2;
        list.Object.Size = new(600, 240);
        list.Object.Parent = Loop.Scene.Root;
        var people = Enumerable.Range(0, 10_001).Select(i => (i, $"{i}")).ToList();
        list.Show(people);
        Loop.Step();
        // Rows repeat each 50, so five of them touch the view of 240; the list keeps six, which
        // makes 12 people in two columns.
        Assert.Equal(Enumerable.Range(0, 12).Select(i => $"{i}"), Texts);
        var view = list.Object.Get<ScrollArea>()!;
        var length = view.Content!.Height;
        // 10,001 people in two columns need 5001 rows of 42 with a gap of 8, and the last row has
        // no gap after it.
        Assert.Equal((5001 * 50) - 8, length);

        view.Position = new(0, 0.5f);
        Loop.Step();
        var inSight = Seen<PersonRow>().ToList();
        Assert.InRange(inSight.Count, 10, 16);
        Assert.Equal(length, view.Content.Height);
        list.Show(people.Select(person => (person.i, $"Number {person.i}")));
        // New data must go into the rows that are there, not into new ones, or a press under way
        // would lose its target.
        Assert.Equal(inSight, Seen<PersonRow>());

        view.Position = new(0, 0);
        Loop.Step();
        Assert.Equal("Number 10000", Texts.Last());
        // If the list gets shorter than its scroll position, it shows its end.
        list.Show(people[..20]);
        Loop.Step();
        Assert.Equal(Enumerable.Range(8, 12).Select(i => $"{i}"), Texts);
        list.Show([]);
        Loop.Step();
        Assert.Empty(Texts);
    }

    [Fact]
    public void A_tab_is_selected_by_a_press_and_no_other_press_counts_until_the_mark_is_there()
    {
        var tabs = TabStrip<int>.Make((1, "One"), (2, "Two"), (3, "Three"));
        tabs.Object.Parent = Loop.Scene.Root;
        // Two handlers listen to the same choice: one moves the mark and the other records the
        // press. The first Select(1) is missing from Told, so selecting from code raises no
        // Chosen.
        tabs.Picked.Chosen += tab => tabs.Select(tab);
        tabs.Picked.Chosen += tab => Told.Add($"{tab}");
        tabs.Select(1);
        Loop.Step(0.1);
        Press("Two");
        Loop.Step(0.1);
        // Only 0.1 seconds have passed since "Two" was pressed and the mark is still moving, so
        // these presses are dropped, not kept for later.
        Press("Three");
        Press("Two");
        Loop.Step(0.5);
        Press("One");
        Assert.Equal(["2", "1"], Told);
        Assert.Equal(1, tabs.Selected);
    }

    [Fact]
    public void A_button_that_works_takes_no_other_press_and_tells_what_went_wrong()
    {
        var button = Button("Buy");
        button.Object.Parent = Loop.Scene.Root;
        // The answer stays open over both presses, so the second one meets a button that is still
        // at work.
        var answer = new TaskCompletionSource<Exception?>();
        button.Clicked += () => Buy().Forget();
        Loop.Step(0.1);
        Press("Buy");
        Press("Buy");
        Loop.Step(0.5);
        Assert.Equal(["asked"], Told);

        // The error is the result of the task and is not thrown. DoAndTell shows it in a
        // ModalScreen and returns false, so "bought" is never told, and it frees the button again.
        answer.SetResult(new InvalidOperationException("broken"));
        Loop.Step(0.5);
        Assert.True(button.CanBePressed);
        Assert.Single(Seen<ModalScreen>());
        Assert.Equal(["asked"], Told);

        async Task Buy()
        {
            if (await button.DoAndTell(async () => await Ask()))
                Told.Add("bought");
        }

        Task<Exception?> Ask()
        {
            Told.Add("asked");
            return answer.Task;
        }
    }

    [Fact]
    public void A_page_stays_covered_until_everything_has_loaded()
    {
        TaskCompletionSource<int> early = new(), late = new();
        Busy.Cover(_ => early.Task, default).Forget();
        Loop.Step(0.4);
        // The second cover begins while the first is active. The loader has to count both, since
        // the end of the earlier one must not uncover the page.
        Busy.Cover(_ => late.Task, default).Forget();
        Loop.Step(1);
        Assert.NotEmpty(Seen<InlineLoader>());
        early.SetResult(1);
        Loop.Step(1);
        Assert.NotEmpty(Seen<InlineLoader>());
        late.SetResult(1);
        Loop.Step(1);
        Assert.Empty(Seen<InlineLoader>());
    }

    [Fact]
    public void A_placeholder_shows_until_the_picture_has_loaded_and_a_photo_is_disposed_of_with_its_slot()
    {
        var standIn = new SceneObject("poster", Loop.Scene.Root);
        var slot = new SceneObject("slot", Loop.Scene.Root).Add(new PictureSlot { StandIn = standIn });
        var photo = Picture.Draw(2, 1, _ => { });
        var coming = new TaskCompletionSource<FoundPicture?>();
        slot.Show("Ada", _ => coming.Task).Forget();
        Assert.True(standIn.Active);
        coming.SetResult(FoundPicture.Of(photo));
        Assert.False(standIn.Active);
        slot.Object.Destroy();
        Loop.Step();
        // A handle of zero shows that the photo was released: the slot owns the photo it was given
        // and disposes of it when destroyed.
        Assert.Equal(IntPtr.Zero, photo.Image.Handle);
    }

    [Fact]
    public void A_picture_that_failed_to_load_is_tried_again()
    {
        var slot = Loop.Scene.Root.Add(new PictureSlot());
        var found = new FoundPicture(new Artwork((_, _) => { }));
        slot.Show("Ada", _ => Task.FromResult<FoundPicture?>(found));
        // Ada's picture must go although nothing replaces it, or Ben would appear with her face.
        Assert.True(slot.Show("Ben", _ => Task.FromException<FoundPicture?>(new IOException())).IsFaulted);
        Assert.Null(slot.Object.Find<Sprite>()!.Artwork);
        // The same name is asked for again. A slot that remembered "Ben" as done after the failure
        // would skip this load and stay empty.
        slot.Show("Ben", _ => Task.FromResult<FoundPicture?>(found));
        Assert.Same(found.Artwork, slot.Object.Find<Sprite>()!.Artwork);
    }

    private sealed class PersonRow : Component, IDataView<(int Id, string Name)>
    {
        private readonly Label name = Plain(TextStyle.Body);

        public Button Button { get; } = new();

        public static PersonRow Make() => new SceneObject("person") { Size = new(200, 40) }.Add(new PersonRow());

        public void SetData((int Id, string Name) person) => name.SetPlain(person.Name);

        /// <summary>
        /// The label comes from a field initializer and so exists before this can run. The button
        /// sits on the row's own object, which lets a press at the middle of the row reach it.
        /// </summary>
        protected override void Created()
        {
            Object.With(name);
            Object.Add(Button);
        }
    }
}
