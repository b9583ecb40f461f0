using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views.Dialogs;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Invites a guest to get a full account.</summary>
public sealed class GuestRegisterPopupView : ModalScreen
{
    private readonly Button createAccountButton = Button("view.guest_register_popup.create", ButtonStyle.Primary);
    private readonly Button backButton = Button("view.guest_register_popup.back", ButtonStyle.Quiet);

    public enum Result
    {
        Register,
        Back,
    }

    public override string DisplayName => "GuestRegisterPopupView";

    protected override Button WayOut => backButton;

    public async Task<Result> Select(CancellationToken ct)
    {
        var result = Result.Back;
        await AsyncFlow.Branch().AddBranch(createAccountButton.Select, () => result = Result.Register).AddBranch(backButton.Select).Await(ct);
        return result;
    }

    protected override SceneObject BuildPanel() => Window(480).With(
        Label(TextStyle.Title, "view.guest_register_popup.title").GrowWidth(),
        Label(TextStyle.Body with { Color = Theme.TextQuiet }, "view.guest_register_popup.body").GrowWidth(),
        Row(padding: new Insets(0, 14, 0, 0), align: Align.Right).GrowWidth().With(backButton, createAccountButton));
}
