/*
 * Shows widgets in states that a user would otherwise have to bring about, such as a failed check,
 * a muted slider or a carousel between two cards. Each method builds a tree of scene objects and
 * returns its top, which Page lays on the root of the gallery page. States that must wait until
 * the tree is complete are set in steps queued with After. Layouts and Links also act on the
 * current game loop, outside their own tree. Legal works differently: it opens a screen and keeps
 * answering the links that are picked in it.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.UI.Layouts;
using Tavorin.Nimbrel.UI.RichText;
using Tavorin.Nimbrel.UI.Shapes;
using Tavorin.Nimbrel.Variables;
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.Gallery.ToolkitPages;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Gallery;

/// <summary>The widgets of screens, with their states side by side.</summary>
internal sealed class WidgetPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        Page("widgets/inputs", Inputs),
        Page("widgets/toggles", Toggles),
        Page("widgets/tabs", Tabs),
        Page("widgets/groups", Groups) with { Seconds = 0.45 },
        Page("widgets/shapes", Shapes),
        Page("widgets/layouts", Layouts),
        Page("widgets/carousel", Carousel),
        Page("widgets/shadows", Shadows, Theme.Felt),
        Page("widgets/materials", Materials) with { Seconds = 0.6 },
        Page("widgets/links", Links),
        Legal("eula"), Legal("privacy_policy"), Legal("caoo"),
    ];

    /// <summary>
    /// Accepts any scene part, so widgets and plain scene objects can both be put under a caption.
    /// It places the part's own object, so one part can't be shown under two captions.
    /// </summary>
    private static SceneObject Named(string name, IScenePart part) => Column(spacing: 10).With(Label(TextStyle.Note, name), part.Object);

    private static SceneObject Inputs()
    {
        var (filled, secret, shown, wrong, locked) = (
            TextInput.Make("Your name"), Password(), Password(), Password(), TextInput.Make("Your name"));
        filled.Text = locked.Text = "Rowan";
        // The button inside the input is looked up at once, but its click waits until this method
        // has built the grid. The click reveals the password the way a user would.
        shown.After(0, shown.Object.Find<Button>()!.Click);
        (wrong.ErrorKey, wrong.ErrorMode) = ("exception.general.title", true);
        locked.Field.ReadOnly = true;
        return Grid(columns: 3, spacing: 32).Width(1000).Centred().With(
            Named("Empty", TextInput.Make("Your name").GrowWidth()),
            Named("Filled", filled.GrowWidth()),
            Named("Read only", locked.GrowWidth()),
            Named("Password", secret.GrowWidth()),
            Named("Password, shown", shown.GrowWidth()),
            Named("After a failed check", wrong.GrowWidth()));

        // Makes a new input for each call, because three cells show the same password in different
        // states.
        static TextInput Password()
        {
            var input = TextInput.Make("Password", ContentType.Password);
            input.Text = "five aces";
            return input;
        }
    }

    private static SceneObject Toggles()
    {
        var (loud, muted) = (SoundSlider.Make(), SoundSlider.Make());
        loud.SetSliderValue(0.8f);
        muted.SetSliderValue(0.4f);
        muted.SetMuteToggle(true);
        // Both favourite buttons share this object, and NoGames answers every request for a code
        // with null, so the page needs no real games.
        var favorites = new Favorite(new Preferences(), new NoGames());
        var (star, noStar) = (FavoriteButton.Make(favorites), FavoriteButton.Make(favorites));
        // Only this toggle is to change. Setting it without a notification keeps the shared
        // favourites out of it, so the second button can stay empty.
        star.Toggle.SetIsOnWithoutNotify(true);
        var own = Button("Your turn", ButtonStyle.Plain);
        own.OverrideEnabledColor(Theme.OwnTeam);
        // One variable holds the colours for two bars and the dot, so they change together. The
        // override below goes to the setter of a single bar and not to the variable, which is why
        // the others keep the shared colours.
        var shared = new BaseVariable<StateColors>(StateColors.Default with { Normal = Theme.Agree, Highlighted = Theme.Agree });
        var overridden = Shared();
        overridden.Get<InteractionColorBlockSetter>()!.OverrideInteractionColors(Theme.OtherTeam);
        return Column(spacing: 36).Centred().With(
            Row(spacing: 64).With(Named("Volume", loud), Named("Muted", muted)),
            Row(spacing: 64).With(
                Named("Favourite", star), Named("No favourite", noStar),
                Named("In a player’s colour", own),
                Named("Shared colours, one overridden", Row(spacing: 12).With(Shared(), overridden, SharedDot())),
                Named("Loading", Row(spacing: 32).Height(ButtonHeight).With(
                    InlineLoader.Make(), Spinner.Make(36)))));

        // Each call makes a new bar with a setter of its own; only the variable behind the setters
        // is shared.
        SceneObject Shared()
        {
            var button = Bar(Color.White).With(Label(TextStyle.Button with { Color = Theme.Ink }, "Seat"));
            button.Add(new Button());
            button.Add(new InteractionColorBlockSetter(shared));
            return button;
        }

        SceneObject SharedDot()
        {
            var dot = new SceneObject { Size = new(20) };
            dot.Add(new Box { Radius = 10 });
            dot.Add(new ColorBlockSetter { ColorBlockReference = shared });
            return dot;
        }
    }

    /// <summary>Tabs with texts and badges, such as those of a header, and tabs with icons, also below each other.</summary>
    private static SceneObject Tabs()
    {
        var (texts, icons, column) = (TabStrip<int>.Make(), TabStrip<int>.Make(), TabStrip<int>.MakeColumn());
        // Index pairs each count with its position, so the tabs have the values 0 to 3, which also
        // pick their icons. The counts 0, 1, 12 and 250 try a badge with nothing to count and with
        // one, two and three digits.
        foreach (var (i, count) in new[] { 0, 1, 12, 250 }.Index())
        {
            texts.Add(i, $"{count} new");
            texts.SetBadge(i, count);
            icons.Add(i, $"Tab {i}", Icons.All[i]);
            column.Add(i, $"Tab {i}", Icons.All[i]);
            column.SetBadge(i, count);
        }
        // Selections come after the loop because the tabs must exist first. Each strip selects
        // another one, and the disabled icon tab, 3, isn't the selected one.
        texts.Select(0);
        icons.Select(1);
        column.Select(2);
        icons[3].Interactable = false;
        return Column(spacing: 32).Centred().With(Named("With badges", texts), Named("With icons", icons), Named("In a column", column.Width(200)));
    }

    /// <summary>Rows of the same entries. Each row animates them in another order.</summary>
    private static SceneObject Groups() => Column(spacing: 20).Centred().With(
        Group("All at once", UiItemOrders.AllAtOnce),
        Group("Line", UiItemOrders.Line()),
        Group("Line, backward", UiItemOrders.Line(backward: true)),
        Group("Ripple", UiItemOrders.Ripple()),
        Group("Ripple, inward", UiItemOrders.Ripple(inward: true)),
        Group("Timed", UiItemOrders.Timed(item => item.Object.SiblingIndex % 3 * 0.15f)));

    /// <summary>
    /// Builds seven entries that differ between rows only in the order of their animation. For the
    /// timed row the function yields 0, 0.15, 0.3, 0, 0.15, 0.3 and 0 seconds, since it takes the
    /// position in the row modulo 3.
    /// </summary>
    private static SceneObject Group(string name, UiItemOrder order)
    {
        var row = Row();
        var group = row.Add(new UiItemComposite { Order = order });
        for (var i = 0; i < 7; i++)
        {
            var entry = new SceneObject($"{i}", row) { Size = new(72, 56) };
            entry.Add(new Box { Fill = Theme.OtherTeam, Radius = 14 });
            var item = entry.Add(new UiItem { UiAnimation = UiAnimation.Scale().Lasting(0.3f), DeactivateOnHide = false });
            // An entry must start hidden without an animation, or showing the group would have
            // nothing to animate.
            item.SetInstantVisibility(false);
            group.Add(item);
        }
        // Showing waits until the entries are in the group and the row has been returned; the
        // group then passes the change on in its order.
        group.After(0, () => group.SetVisibility(true));
        return Row(spacing: 24).With(Label(TextStyle.Note, name).Width(120), row);
    }

    private static SceneObject Shapes()
    {
        // The round image, the round outline and the window share this edge. The shape with few
        // sides sets no edge at all, so it shows the default one.
        var smooth = new RoundEdge(48);
        return Grid(columns: 3, spacing: 40).Width(760).Centred().With(
            Shape("Round", new RoundImage { Edge = smooth, FallOff = 0.02f }),
            Shape("Pill", new PillImage { Edge = new PillEdge(24), FallOff = 0.02f }),
            Shape("Rounded box", new RoundedBoxImage { Edge = new BoxEdge(24, 12) }),
            Shape("Round outline", new RoundOutline { Edge = smooth, Thickness = 6, FallOff = 1 }),
            Shape("Pill outline", new PillOutline { Edge = new PillEdge(24), Thickness = 6, FallOff = 1 }),
            Shape("Rounded outline", new RoundedOutline { Edge = new BoxEdge(24, 12), Thickness = 6, FallOff = 1 }),
            Shape("Few sides, soft edge", new RoundImage { FallOff = 0.5f }),
            Shape("Window", new InvertedRoundImage { Edge = smooth, Padding = 8, FallOff = 0.02f }),
            Shape("With a picture", new PillImage { Edge = new PillEdge(24), FallOff = 0.02f, Picture = PicturePages.Stripes() }));
    }

    private static SceneObject Shape(string name, MeshGraphic shape)
    {
        shape.Color = Theme.Accent;
        return Named(name, new SceneObject { Size = new(200, 110) }.Add(shape));
    }

    private static SceneObject Layouts()
    {
        // The device belongs to the game loop, so the covered edges apply beyond this page's tree.
        // The copy changes only these edges and keeps the other values, and it is set before the
        // safe areas are made.
        var device = GameLoop.Current.Device;
        GameLoop.Current.Device = device with { Covered = new(60, 20, 20, 20) };
        var safe = new SceneObject("safe");
        safe.Add(new Box { BorderColor = Theme.Agree, BorderWidth = 2, Fill = Color.Clear, Radius = 20 });
        safe.Add(new SafeArea());
        var picture = Named("The edges of a small picture", SmallScreen()).At(Align.LowerRight, -100, 40);
        return Layer().With(safe, picture, Grid(columns: 3, spacing: 40).Width(1080).Centred().With(
            Named("Uneven rows", Bricks(new OffsetGridLayout())),
            Named("Even rows, three of them", Bricks(new OffsetGridLayout { OffsetMode = OffsetMode.EvenRows, RowCount = 3 })),
            Named("Down the columns", Bricks(new OffsetGridLayout { StartAxis = Axis.Vertical })),
            Named("Full circle", Ring(new RadialLayoutGroup { Fill = RadialFill.CounterClockwise, StartAngle = 90 })),
            Named("An angle apart", Ring(new RadialLayoutGroup { AngleBetweenChildren = -30, StartAngle = 180 })),
            Named("Up to a height, then it scrolls", Panel().GrowWidth().HeightUpTo(180).With(
                Label(TextStyle.Title, "Results"),
                Scroll(Column(spacing: 8).With(Enumerable.Range(1, 12).Select(
                    round => Label(TextStyle.Body, $"Round {round}").Object))).GrowWidth()))));
    }

    /// <summary>A small picture of the window, in which the covered edges are as small.</summary>
    private static SceneObject SmallScreen()
    {
        var screen = new SceneObject("small-screen") { Size = new(128, 72) };
        screen.Add(new Box { Fill = Theme.Panel, Radius = 6 });
        var safe = new SceneObject("safe", screen);
        safe.Add(new Box { BorderColor = Theme.Agree, BorderWidth = 1, Fill = Color.Clear, Radius = 4 });
        // The edges are taken as a share of the window here. Taken as they are, 60 units would be
        // nearly half of the 128 in width, or most of the 72 in height.
        safe.Add(new SafeArea { UsePercentage = true });
        return screen;
    }

    /// <summary>
    /// Sets the cells to the same size and spacing for every variant, so the rows differ only by
    /// the layout's own options.
    /// </summary>
    private static SceneObject Bricks(OffsetGridLayout layout)
    {
        (layout.CellSize, layout.Spacing) = (new(56, 44), new(8));
        return WithDots(new SceneObject("bricks"), layout, 8);
    }

    /// <summary>
    /// Seven dots suit both rings: a full circle is divided among them, while steps of -30 from 180
    /// lead through 150, 120 and so on to 0, which is half a circle.
    /// </summary>
    private static SceneObject Ring(RadialLayoutGroup layout)
    {
        layout.Padding = 20;
        return WithDots(new SceneObject("ring") { Size = new(300, 240) }, layout, 7);
    }

    /// <summary>
    /// Numbers the dots from 1 to count in the order in which they join the parent, so the picture
    /// shows how the layout orders its children.
    /// </summary>
    private static SceneObject WithDots(SceneObject parent, LayoutGroup layout, int count)
    {
        parent.Add(layout);
        for (var i = 1; i <= count; i++)
        {
            var dot = new SceneObject($"{i}", parent) { Size = new(40) };
            dot.Add(new Box { Fill = Theme.Agree, Radius = 12 });
            dot.With(Label(TextStyle.Strong with { Color = Theme.Ink }, $"{i}").Centred().Filling());
        }
        return parent;
    }

    private static SceneObject Carousel()
    {
        Color[] colors = [Theme.OtherTeam, Theme.OwnTeam, Theme.Agree, Theme.Accent];
        var place = Layer();
        // The layout makes cards with the first function and gives them up with the second, which
        // destroys their objects, so no card may be kept elsewhere.
        var layout = place.Add(new CircularLayout<Card>(Make, card => card.UiRect.Destroy()) { Amount = 6, Radius = 2400, Spacing = 48 });
        layout.After(0, () =>
        {
            // Progress comes first, because the scales are worked out from it and from each card's
            // index. A value of 2.3 stops between two cards, so that the scaling in between can be
            // seen.
            layout.SetProgress(2.3f);
            foreach (var card in layout.Children)
                CircularLayoutHelpers.SetScale(layout.Progress, card.Index, card.UiRect, 1.1f, 1);
        });
        return place;

        // Masking with 3 keeps the colour index between 0 and 3 for any index, even -1, which
        // gives 3. Ids repeat in the same way: cards 2 and 6 both have the id "2". From 0 upward,
        // even cards are 180 wide and odd ones 240, to try uneven widths.
        Card Make(int index)
        {
            var card = new SceneObject("card", place) { Size = new(180 + (index % 2 * 60), 280) };
            card.Add(new Box { Fill = colors[index & 3], Radius = 20, Shadow = Shadow.Soft });
            card.With(Label(TextStyle.Page with { Color = Theme.Ink }, $"{index}").Centred().Filling());
            return new Card(card, $"{index & 3}");
        }
    }

    private static SceneObject Shadows()
    {
        var place = Layer();
        var lamp = new SceneObject("lamp", place) { Size = new(48) };
        lamp.Add(new Box { Fill = Theme.Accent, Radius = 24 });
        // The radius of 500 reaches all cards, as the farthest stand 420 from the lamp.
        var light = lamp.Add(new UILight { FakedHeight = 300, AttenuationRadius = 500, CastDynamicAlphaShadows = true });
        for (var i = 0; i < 8; i++)
        {
            // Eight steps of 45 degrees put the cards on an ellipse around the lamp: card 0 at
            // (420, 0), card 2 at about (0, 220). Shadows thus fall in every direction.
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / 8);
            var card = new SceneObject("card") { Size = new(110, 150), Position = new Vector2(cos * 420, sin * 220) };
            card.Add(new Box { Fill = Theme.Paper, Radius = 12 });
            var shadow = new SceneObject("shadow", place) { Size = card.Size };
            shadow.Add(new RoundedBoxImage { Edge = new BoxEdge(24, 12), FallOff = 0.8f });
            shadow.Add(new UiShadow(card) { MaxOffset = 24, ShadowColor = Color.Black.Fade(0.6f) }).SetLightSource(light);
            // The card joins the place only now, after its shadow, so that it comes later among
            // the children and covers the shadow.
            card.Parent = place;
        }
        return place;
    }

    /// <summary>Elements with the same material, which appear one after the other.</summary>
    private static SceneObject Materials()
    {
        // Squares of 5 units each get a fixed noise value from 0 to below 1. The mix weighs noise
        // by 0.3 and height by 0.7, and a grain shows while the result is below "shown". At 0.5
        // the top edge is full, since it reaches 0.3 at most, halfway down about half the grains
        // show, and the bottom edge, from 0.7 on, is empty. So 0 hides everything and 1 shows
        // everything.
        var grains = new Material("""
            uniform float2 size;
            uniform float shown;
            uniform half4 tint;
            half4 main(float2 at) {
                float2 grain = floor(at / 5);
                float noise = fract(sin(dot(grain, float2(12.9898, 78.233))) * 43758.5453);
                return mix(noise, at.y / size.y, 0.7) < shown ? tint : half4(0);
            }
            """);
        // The names given here and in the next line must match the uniforms in the shader text.
        // Both animations last equally long, so the colour arrives when the last grains do.
        var appear = UiAnimation.MaterialProperty(MaterialPicture.NumberNamed("shown"), hidden: 0, visible: 1).Lasting(0.8f);
        var tint = UiAnimation.MaterialProperty(MaterialPicture.ColorNamed("tint"), hidden: Theme.OtherTeam, visible: Theme.Accent).Lasting(0.8f);
        return Row(spacing: 40).Centred().With(new[] { 0, 0.2, 0.4, 0.6 }.Select(delay =>
        {
            var picture = new SceneObject { Size = new(200, 280) };
            picture.Add(new MaterialPicture(grains));
            var item = picture.Add(new UiItem { UiAnimation = new UiJoinedAnimation(appear, tint), DeactivateOnHide = false });
            item.SetInstantVisibility(false);
            // All four items use the same material and animations and differ only in their start.
            // After 0.6 seconds, the time this page sets, the first has run for 0.6 of its 0.8
            // seconds while the last is just beginning.
            item.After(delay, () => item.SetVisibility(true));
            return Named($"After {delay} s", picture);
        }));
    }

    private static SceneObject Links()
    {
        var text = Label(TextStyle.Body).Width(420);
        text.Text = "By playing on you accept our terms of use and our privacy policy.";
        // The first two links replace words, so their phrases must stand in the text exactly as
        // written and the text must be set before. "Tell me more" doesn't occur in it, and that
        // link leaves its type at the default.
        text.CreateLink(
            new LinkData("tou", "terms of use") { Type = LinkType.Replace, Bold = true, Color = Theme.Accent },
            new LinkData("pp", "privacy policy") { Type = LinkType.Replace, Underline = true, Color = Theme.OtherTeam },
            new LinkData("more", "Tell me more") { Italic = true, Color = Theme.Agree });
        // The key presses go through the game loop's own input and are 0.1 seconds apart, so that
        // they count as two separate ones.
        text.After(0.1, () => GameLoop.Current.Keys.Press(Key.Tab));
        text.After(0.2, () => GameLoop.Current.Keys.Press(Key.Tab));
        return Panel().Centred().With(text);
    }

    /// <summary>A legal document. Its links to other documents open these; the address of any other link is only logged.</summary>
    private static GalleryPage Legal(string name) => new($"legal/{name}", async _ =>
    {
        // Registering this assembly comes before the first Show, which reads its document from the
        // packaged files.
        Packaged.Register(typeof(WidgetPages).Assembly);
        var view = ViewController.Create().OpenView<TextView>();
        Show(name);
        // The page's task stays in this loop while the view is open, and ends when a selection
        // yields null. One view serves all documents, so following a link replaces the text
        // instead of opening another screen.
        while (await view.SelectLink(view.Lifetime) is { } address)
        {
            Log.Info(address);
            // A link to another document is written without an extension: "./privacy_policy" loses
            // its first two characters, and Show then reads "legal/privacy_policy.md".
            if (address.StartsWith("./", StringComparison.Ordinal))
                Show(address[2..]);
        }

        void Show(string document)
        {
            view.SetData(MarkdownRenderer.RenderToRichText(Packaged.Text($"legal/{document}.md")));
            // The view keeps its scroll area between documents, so it is moved back to the start;
            // otherwise a new text could open at the place where the last one was left.
            view.Object.Find<ScrollArea>()!.Position = Align.UpperLeft;
        }
    });

    private sealed record Card(SceneObject UiRect, string Id) : ICircularLayoutChild
    {
        /// <summary>
        /// Can be set after construction because Make passes only the object and the id, and leaves
        /// the index to the layout.
        /// </summary>
        public int Index { get; set; }
    }

    private sealed class NoGames : IGameCodes
    {
        public string? CodeOf(long gameId) => null;
    }
}
