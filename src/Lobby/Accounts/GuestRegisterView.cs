/*
 * Lists what a guest may and may not do, and holds back the next button until the consent switch
 * is on. Data.Of picks the lines to suit the host, and SetData turns them into items. BuildForm
 * locks the button and connects the switch to OnAcceptPrivacy, which alone changes the button
 * afterwards. Links in the consent text come out through ShowPrivacy.
 */
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Access;
using static Tavorin.Nimbrel.UI.Elements;
using static Tavorin.Zorvik.Lobby.Accounts.SummationItem.IndicatorType;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Tells a new user what guests can do and what they can't, and asks for consent.</summary>
public sealed class GuestRegisterView : StepScreen, IDataView<GuestRegisterView.Data>, ITestCases
{
    private readonly Label titleLabel = Label(TextStyle.Page).Centred().GrowWidth();
    private readonly SceneObject summationContainer = Column(spacing: 14).GrowWidth();
    private readonly LegalConsent consent;
    private readonly Button backButton = Button("btn.back", ButtonStyle.Quiet);
    private readonly Button nextButton = Button("view.guest_register.button.next", ButtonStyle.Primary);

    /// <summary>
    /// Made here because a field initialiser can't refer to another member of the instance.
    /// ShowPrivacy has its value by the time the constructor body runs.
    /// </summary>
    public GuestRegisterView() => consent = LegalConsent.Make(ShowPrivacy);

    /// <summary>
    /// Data.Of stands inside lambdas, so reading this list doesn't localise any texts yet.
    /// </summary>
    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TextTestCase<Data>("standard", () => Data.Of(Gallery.Samples.GenerousHost)),
        new TextTestCase<Data>("alone", () => Data.Of(Host.Alone)),
    ];

    public override string DisplayName => "GuestRegisterView";

    public Button Back => backButton;

    /// <summary>Can be pressed once the user has agreed to the legal documents.</summary>
    public Button Next => nextButton;

    public Choice<LegalFlow.LegalChoice> ShowPrivacy { get; } = new();

    /// <summary>The switch comes first: Space agrees, and then Enter goes on.</summary>
    protected override IKeyTarget? First => consent.Toggle.IsOn ? null : consent.Toggle;

    protected override Button WayBack => backButton;

    public void SetData(Data data)
    {
        titleLabel.Text = data.Title;
        // The old lines go first, so that a second call replaces them and doesn't add to them.
        summationContainer.DestroyChildren();
        summationContainer.With(data.Summations.Select(SummationItem.Make));
    }

    protected override IEnumerable<SceneObject> BuildForm()
    {
        nextButton.Interactable = false;
        consent.Toggle.Changed += OnAcceptPrivacy;
        return [titleLabel, summationContainer, Divider(), consent, Ways(backButton, Space(), nextButton)];
    }

    private void OnAcceptPrivacy(bool newVal)
    {
        // Follows the switch both ways: taking the consent back locks the button again.
        nextButton.Interactable = newVal;
        // Focus moves on only after agreeing, when the button can already be used. How the present
        // focus came about is passed on, so a mouse user isn't treated as a keyboard user.
        if (newVal)
            GameLoop.Current.Keys.SetFocus(nextButton, GameLoop.Current.Keys.FocusCameByKey);
    }

    /// <summary>The localised title, and a line for each thing that guests can do or can't.</summary>
    public sealed record Data(string Title, IReadOnlyList<SummationItem.Data> Summations)
    {
        private const string Texts = "view.guest_register.";

        /// <summary>
        /// A host that is alone gets three lines, two checks and a cross; another host gets five,
        /// two checks and three crosses. The texts are localised here, so the record holds finished
        /// words and must be made anew for another language.
        /// </summary>
        public static Data Of(Host host) => new($"{Texts}subtitle".Localise(), host.IsAlone
            ?
            [
                new(Check, $"{Texts}play_card_games".Localise()),
                new(Check, $"{Texts}alone.coins".Localise()),
                new(Cross, $"{Texts}alone.no_password".Localise()),
            ]
            :
            [
                new(Check, $"{Texts}play_card_games".Localise()),
                new(Check, $"{Texts}play_public".Localise()),
                new(Cross, $"{Texts}not_invite_friends".Localise()),
                new(Cross, $"{Texts}not_ranking".Localise()),
                new(Cross, $"{Texts}not_saved".Localise(), ShowInfoIcon: true),
            ]);
    }
}
