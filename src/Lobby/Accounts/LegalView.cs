/*
 * Shows one of three legal documents, either just to read or with a footer for agreeing. SetData
 * picks the mode and the first document. Tabs, links and outside callers then all go through GoTo,
 * which ends in Show, where the text is read, cut and laid out as labels. Links to the web leave
 * through the Link choice.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.UI.RichText;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Accounts;
using static Tavorin.Nimbrel.UI.Elements;
using LegalChoice = Tavorin.Zorvik.Lobby.Accounts.LegalFlow.LegalChoice;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <param name="Choice">The document to begin with.</param>
/// <param name="MustAgree">Whether the user has to agree. Otherwise the documents are only there to be read.</param>
public sealed record LegalViewData(LegalChoice Choice, bool MustAgree);

/// <summary>The legal documents, a tab for each. Their links lead from one to the other.</summary>
public sealed class LegalView : WholeScreen, IDataView<LegalViewData>, ITestCases
{
    /// <summary>Longer texts are split into several labels, each at the first line end after this many characters.</summary>
    private const int SplitCount = 10000;

    private const float LineLength = 760;
    private const float LineHeight = 50;
    private const float Margin = 36;
    private const string LinkToDocument = "./";

    private readonly ILegalProvider texts = DI.Get<ILegalProvider>();
    private readonly TabStrip<LegalChoice> tabs = TabStrip<LegalChoice>.Make(
        (LegalChoice.TermsOfUse, "view.legal.tab.terms_of_use"),
        (LegalChoice.PrivacyPolicy, "view.legal.tab.privacy_policy"),
        (LegalChoice.CAOO, "view.legal.tab.caoo"));

    private readonly Button close = Button(Icons.Close, ButtonStyle.Plain);
    private readonly Toggle agrees = Switch();
    private readonly Button refuse = Button("view.legal.refuse", ButtonStyle.Quiet);
    private readonly Button accept = Button("view.legal.accept", ButtonStyle.Primary);
    private readonly SceneObject footer = Row(spacing: 16).GrowWidth();
    private readonly SceneObject text = Column(spacing: 0, padding: new Insets(0, 28), align: Align.Upper);
    private readonly ScrollArea page;

    /// <summary>
    /// Set here because a field initialiser can't use the text field of the same instance.
    /// </summary>
    public LegalView() => page = Scroll(text).GrowWidth().GrowHeight();

    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<LegalViewData>("sign", new(LegalChoice.TermsOfUse, MustAgree: true)),
        new TestCase<LegalViewData>("read", new(LegalChoice.PrivacyPolicy, MustAgree: false)),
    ];

    public override string DisplayName => "Legal";

    /// <summary>A link in a document that leads to the web.</summary>
    public Choice<string> Link { get; } = new();

    /// <summary>
    /// The footer's visibility stands for the mode: while the user must agree, close is hidden and
    /// going back means refusing.
    /// </summary>
    protected override Button? WayBack => footer.Active ? refuse : close;

    protected override IKeyTarget? First => footer.Active ? agrees : null;

    public Task SelectClose(CancellationToken ct) => close.Select(ct);

    public Task SelectAccept(CancellationToken ct) => accept.Select(ct);

    public Task SelectRefuse(CancellationToken ct) => refuse.Select(ct);

    public void SetData(LegalViewData data)
    {
        close.ShownIf(!data.MustAgree);
        footer.ShownIf(data.MustAgree);
        // Switch and button are both reset by hand, so new data starts without consent even if
        // setting the switch raises no change.
        agrees.IsOn = false;
        accept.Interactable = false;
        GoTo(data.Choice, instantly: true);
    }

    public void GoTo(LegalChoice choice, bool instantly = false)
    {
        // Tab and text are set together, so the marked tab fits the document when the change came
        // from a link.
        tabs.Select(choice, instantly);
        Show(choice);
    }

    /// <summary>Splits a text into parts for labels. The line breaks between the parts are left out.</summary>
    public static IEnumerable<string> Cut(string text)
    {
        // With 25000 characters and line ends at 10040 and 20100, the parts are 0 to 10040, 10041
        // to 20100, and 20101 to the end. The step of one skips the line break; an empty text
        // gives no parts.
        for (int start = 0, end; start < text.Length; start = end + 1)
        {
            // The length test keeps the search's start inside the text. Without a further line end
            // the whole rest becomes one part, which may be longer than SplitCount.
            end = text.Length - start > SplitCount ? text.IndexOf('\n', start + SplitCount) : -1;
            if (end < 0)
                end = text.Length;
            yield return text[start..end];
        }
    }

    protected override SceneObject Build()
    {
        tabs.Picked.Chosen += choice => GoTo(choice);
        agrees.Changed += on => accept.Interactable = on;
        close.IsMain = true;
        return Column(spacing: 20, padding: Margin).Filling().With(
            Row().GrowWidth().Height(Elements.ButtonHeight).With(tabs, Space(), close),
            Panel(padding: new Insets(20, 0)).GrowWidth().GrowHeight().With(page),
            footer.With(agrees, Label(TextStyle.Body, "view.legal.agree").GrowWidth(), refuse, accept));
    }

    protected override void Created()
    {
        base.Created();
        GameLoop.Current.Keys.Unused += Turn;
    }

    protected override void Destroyed()
    {
        // The keys belong to the game loop, not to this view, so without this they would go on
        // calling a destroyed view.
        GameLoop.Current.Keys.Unused -= Turn;
        texts.Release();
    }

    /// <summary>Scrolls with the keys.</summary>
    private void Turn(Key key, Modifiers modifiers)
    {
        var (view, all) = (page.Object.Height, text.Height);
        // Distances are in units of height, positive towards the end. A page step is one line
        // short of the view, so a line stays visible for orientation. End and Home overshoot, and
        // the clamp below cuts them.
        var down = key switch
        {
            Key.Down => LineHeight,
            Key.Up => -LineHeight,
            Key.PageDown => view - LineHeight,
            Key.PageUp => LineHeight - view,
            Key.End => all,
            Key.Home => -all,
            _ => 0,
        };
        // Position.Y runs from 1 at the top to 0 at the bottom. With a text of 1500 in a view of
        // 500, Key.Down moves it by 50 / 1000 = 0.05. Text that fits the view is left alone, which
        // also avoids dividing by zero.
        if (down != 0 && all > view && Object.IsReachable)
            page.Position = new(0, Math.Clamp(page.Position.Y - (down / (all - view)), 0, 1));
    }

    private void Show(LegalChoice choice)
    {
        text.DestroyChildren();
        foreach (var part in Cut(Read(choice)))
        {
            var label = Label(TextStyle.Body with { LineHeight = 1.25f }).Width(LineLength);
            label.Text = part;
            label.Object.Add(new ClickableRichText()).OnClicked += Follow;
            text.With(label);
        }
        // Each document begins at its top, not where the one before was left.
        page.Position = Align.UpperLeft;
    }

    private string Read(LegalChoice choice) => choice switch
    {
        LegalChoice.PrivacyPolicy => texts.GetPrivacy(),
        LegalChoice.CAOO => texts.GetCaoo(),
        _ => texts.GetEula(),
    };

    private void Follow(string link)
    {
        // "./privacy_policy" turns to that document, and a "./" link with an unknown name does
        // nothing. Other links are left to whoever listens to Link.
        if (!link.StartsWith(LinkToDocument, StringComparison.Ordinal))
            Link.Choose(link);
        else if (LegalFlow.Find(link[LinkToDocument.Length..]) is { } choice)
            GoTo(choice);
    }
}
