/*
 * Shows a farewell page with a single button, which is both the Farewell that
 * AccountDeactivatedController waits for and the page's WayBack, so the page needs no separate
 * handling of a user who goes back.
 */
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

public sealed class AccountDeactivatedView : StepScreen
{
    private readonly Button btnFarewell = Button("view.account_deactivated.button", ButtonStyle.Primary);

    public override string DisplayName => "AccountDeactivated";

    public Button Farewell => btnFarewell;

    protected override Button WayBack => btnFarewell;

    protected override IEnumerable<SceneObject> BuildForm() =>
    [
        Label(TextStyle.Page, "view.account_deactivated.title").Centred().GrowWidth(),
        HandOfCards.Make(480),
        Label(TextStyle.Body with { Color = Theme.TextQuiet }, "view.account_deactivated.body").Centred().GrowWidth(),
        Ways(Space(), btnFarewell),
    ];
}
