/*
 * Shows how far the confirmation of an address has come, and passes the user's choices on through
 * its buttons and DiscountLink. The elements are created once; BuildForm arranges them, and Show
 * picks which are visible and what they say from the state and OffersDiscount. SetData runs Show
 * through Change with the elements concerned, and keeps the state in shown to recognise a second
 * letter on the next call.
 */
using System.Globalization;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.UI.RichText;
using Tavorin.Nimbrel.Util;
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

public enum EmailValidationState
{
    /// <summary>No letter could be sent, or the link in the last one is too old.</summary>
    NotSent,
    /// <summary>
    /// A letter is out and its link has not been opened; another one can still be asked for, unlike
    /// in SentAgain.
    /// </summary>
    Waiting,

    /// <summary>Still waiting, after a second letter was sent.</summary>
    SentAgain,
    Validated,
}

/// <param name="Email">The address that the letter went to.</param>
/// <param name="State">How far the confirmation has come.</param>
public sealed record EmailValidationViewData(string Email, EmailValidationState State)
{
    /// <summary>Whether the page offers a discount code once the address is confirmed.</summary>
    public bool OffersDiscount { get; init; }
}

/// <summary>Asks the user to open the link in a letter, and says when the address is confirmed.</summary>
public sealed class EmailValidationView : StepScreen, IDataView<EmailValidationViewData>, ITestCases
{
    /// <summary>
    /// EmailValidationController compares the chosen link with this id, so the tag in BuildForm and
    /// that check must use the same constant.
    /// </summary>
    public const string DiscountSiteLinkId = "discount_site_id";
    public const string DiscountCode = "WELCOME10";
    public const string DiscountSiteUrl = "https://shop.example.org";

    /// <summary>
    /// BuildForm fills {0} with the code and {1} with the site name, both as links.
    /// </summary>
    private const string DiscountCodeCopy = "Use the code <b>{0}</b> as a welcome gift to enjoy a 10% discount on <u>{1}</u>!";
    private const string DiscountCodeLinkId = "discount_code_id";
    private const string DiscountSiteName = "shop.example.org";
    private const string Texts = "view.email_validation.";

    private readonly SceneObject spinner = Spinner.Make(SignSize);
    private readonly SceneObject verified = Tick();
    private readonly IconPicture notSent = Icon(Icons.Warning, Theme.Accent, SignSize);
    private readonly Label title = Label(TextStyle.Page).Centred().GrowWidth();
    private readonly Label text = Label(TextStyle.Body).Centred().GrowWidth();
    private readonly Label note = Label(TextStyle.Small).Centred().GrowWidth();
    private readonly SceneObject signs = Row(align: Align.Centre, padding: new Insets(0, 20)).GrowWidth();
    private readonly SceneObject discount = Panel(radius: 14, padding: 16).GrowWidth();
    /// <summary>
    /// Null until the first SetData, which therefore always changes the whole page.
    /// </summary>
    private EmailValidationState? shown;

    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<EmailValidationViewData>("not sent", new("ada@example.org", EmailValidationState.NotSent)),
        new TestCase<EmailValidationViewData>("waiting", new("ada@example.org", EmailValidationState.Waiting)),
        new TestCase<EmailValidationViewData>("sent again", new("ada.with.a.rather.long.name@letters.example.org", EmailValidationState.SentAgain)),
        new TestCase<EmailValidationViewData>("validated", new("ada@example.org", EmailValidationState.Validated)),
        new TestCase<EmailValidationViewData>("discount", new("ada@example.org", EmailValidationState.Validated) { OffersDiscount = true }),
    ];

    public override string DisplayName => "EmailValidation";

    public Button Back { get; } = Button("btn.back", ButtonStyle.Quiet);

    public Button Resend { get; } = Button(Texts + "resend", ButtonStyle.Plain);

    /// <summary>For a user who has mistyped the address.</summary>
    public Button AnotherAddress { get; } = Button(Texts + "another", ButtonStyle.Plain);

    public Button Continue { get; } = Button("btn.continue", ButtonStyle.Primary);

    /// <summary>Chosen with the id of the pressed link in the discount offer.</summary>
    public Choice<string> DiscountLink { get; } = new();

    protected override Button? WayBack => Back;

    /// <summary>
    /// Waiting to SentAgain is the short way, because Show treats both as waiting and gives them
    /// the same sign, title and text. NotSent to SentAgain goes the long way, since there all of
    /// these change.
    /// </summary>
    public void SetData(EmailValidationViewData data)
    {
        // A second letter changes only what the page says below the text.
        if ((shown, data.State) == (EmailValidationState.Waiting, EmailValidationState.SentAgain))
            Change(() => Show(data), note, Resend);
        else
            Change(() => Show(data), signs, title, text, note, discount, Back, AnotherAddress, Resend, Continue);
        // Set after the comparison, which needs the state from before this call.
        shown = data.State;
    }

    protected override IEnumerable<SceneObject> BuildForm()
    {
        var offer = Label(TextStyle.Body).Centred().GrowWidth();
        // The colour goes inside the link tags, so each coloured word is a link as a whole and
        // carries its own id.
        offer.Text = string.Format(
            CultureInfo.InvariantCulture, DiscountCodeCopy,
            DiscountCode.InColor(Theme.Accent).WrapInLinkTags(DiscountCodeLinkId),
            DiscountSiteName.InColor(Theme.Accent).WrapInLinkTags(DiscountSiteLinkId));
        // Passes the id of the pressed link on to whoever waits for DiscountLink.
        offer.Object.Add(new ClickableRichText()).OnClicked += DiscountLink.Choose;
        return
        [
            title,
            signs.With(spinner, verified, notSent),
            Column(spacing: 8).GrowWidth().With(text, note),
            discount.With(Label(TextStyle.Strong, Texts + "discount.title").Centred().GrowWidth(), offer),
            Ways(Back, Space(), AnotherAddress, Resend, Continue),
        ];
    }

    private void Show(EmailValidationViewData data)
    {
        var isValidated = data.State == EmailValidationState.Validated;
        // Both waiting states share the spinner, title and text. What is neither waiting nor
        // validated is NotSent, which the choices below leave as their last case.
        var isWaiting = data.State is EmailValidationState.Waiting or EmailValidationState.SentAgain;
        spinner.ShownIf(isWaiting);
        verified.ShownIf(isValidated);
        notSent.ShownIf(!isWaiting && !isValidated);
        title.Text = (Texts + (isValidated ? "verified.title" : isWaiting ? "title" : "not_sent.title")).Localise();
        text.Say(Texts + (isValidated ? "verified.text" : isWaiting ? "label.waiting" : "not_sent.text"), data.Email);
        // Written in every state but visible only while waiting. After a second letter it says
        // that the letter was sent, instead of asking whether it arrived.
        note.Say(Texts + (data.State == EmailValidationState.SentAgain ? "label.email_sent" : "did_not_receive"), data.Email);
        note.ShownIf(isWaiting);
        // Follows the flag alone, not the state, so the flag should be set together with
        // Validated, as the controller does.
        discount.ShownIf(data.OffersDiscount);
        // Once the address is confirmed, Back, AnotherAddress and Resend give way to Continue.
        Back.ShownIf(!isValidated);
        AnotherAddress.ShownIf(!isValidated);
        // Gone after a second letter. A changed address brings it back, because the controller
        // then sets the state to Waiting or NotSent.
        Resend.ShownIf(data.State is EmailValidationState.NotSent or EmailValidationState.Waiting);
        Continue.ShownIf(isValidated);
    }
}
