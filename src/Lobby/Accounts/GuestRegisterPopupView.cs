/*
 * Lets a guest choose between registering and going back, and reads a friend's link from pasted
 * text. Select turns the pressed button into a Result. The link takes its own way: Follow raises
 * FriendLink and doesn't end Select, so a caller has to listen to both.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Invites a guest to get a full account, and takes a friend's link, which leads to one, too.</summary>
public sealed class GuestRegisterPopupView : ModalScreen
{
    private readonly TextInput friend = TextInput.Make("view.guest_register_popup.link").ShareWidth();
    private readonly Button followButton = Button("view.guest_register_popup.follow");
    private readonly Button createAccountButton = Button("view.guest_register_popup.create", ButtonStyle.Primary);
    private readonly Button backButton = Button("view.guest_register_popup.back", ButtonStyle.Quiet);

    public enum Result
    {
        Register,
        Back,
    }

    /// <summary>Chosen with the link in the text that the guest has pasted.</summary>
    public Choice<Link.Referral> FriendLink { get; } = new();

    public override string DisplayName => "GuestRegisterPopupView";

    protected override Button WayOut => backButton;

    public async Task<Result> Select(CancellationToken ct)
    {
        // Going back is the preset answer, so only the branch for creating an account has to
        // change it.
        var result = Result.Back;
        await AsyncFlow.Branch().AddBranch(createAccountButton.Select, () => result = Result.Register).AddBranch(backButton.Select).Await(ct);
        return result;
    }

    protected override SceneObject BuildPanel()
    {
        followButton.Clicked += Follow;
        friend.Field.Submitted += Follow;
        return Window(480).With(
            Label(TextStyle.Title, "view.guest_register_popup.title").GrowWidth(),
            Label(TextStyle.Body with { Color = Theme.TextQuiet }, "view.guest_register_popup.body").GrowWidth(),
            Label(TextStyle.Body with { Color = Theme.TextQuiet }, "view.guest_register_popup.friend").GrowWidth(),
            Row(align: Align.UpperLeft).GrowWidth().With(friend, followButton),
            Row(padding: new Insets(0, 14, 0, 0), align: Align.Right).GrowWidth().With(backButton, createAccountButton));
    }

    private void Follow()
    {
        // Only a referral is accepted: a link of another kind is refused just like text without a
        // link. Blank text is marked as missing, other text as having no link, and the popup stays
        // open for another try.
        if (Link.ReadFromOutside(friend.Text) is Link.Referral link)
            FriendLink.Choose(link);
        else
            friend.Mark(friend.IsBlank() ? "view.login.error.missing" : "view.guest_register_popup.no_link");
    }
}
