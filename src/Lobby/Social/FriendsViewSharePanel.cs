using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Social;

/// <summary>A panel with the user's id, and a button that copies the user's link for friends.</summary>
/// <param name="share">Chosen when the user wants to copy the link.</param>
public sealed class FriendsViewSharePanel(Choice<FriendsViewSharePanel> share) : Component
{
    private const string Texts = "view.friends.friends.label.";

    private readonly PrivateProfilePictureControl picture = PrivateProfilePictureControl.Make();
    private readonly CopyUserIdVisual userId = CopyUserIdVisual.Make();
    private readonly Label description = Label(TextStyle.Small).GrowWidth();
    private readonly Button button = Button("view.friends.share.button", ButtonStyle.Plain);

    public IScenePart ButtonLocation => button;

    public static FriendsViewSharePanel Make(Choice<FriendsViewSharePanel> share) =>
        Panel(spacing: 12).GrowWidth().Add(new FriendsViewSharePanel(share));

    /// <param name="profile">The signed-in user.</param>
    /// <param name="available">How many rewards for new friends are left.</param>
    /// <param name="total">How many there are in all.</param>
    public void SetData(UserProfileData profile, int available, int total)
    {
        picture.SetData(profile);
        userId.SetText((Texts + "user_id").LocaliseAndFormat(profile.UserHash));
        if (available < 1)
            description.Say(Texts + "share_description");
        else
            description.Say(Texts + "share_description_reward", total - available, total);
    }

    protected override void Created()
    {
        Object.With(
            Label(TextStyle.Subtitle, "view.friends.share.title"),
            description,
            Row().GrowWidth().With(picture, userId.GrowWidth(), button));
        button.Clicked += Share;
        userId.OnPressed += Share;
    }

    private void Share() => share.Choose(this);
}
