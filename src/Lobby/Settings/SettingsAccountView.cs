using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Security;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.Gallery;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>The settings page about the account: what others see of the user, and how the user signs in.</summary>
public sealed class SettingsAccountView : SettingsPage, IDataView<SettingsAccountView.Data>, ITestCases
{
    private const string Texts = "view.settings.account.";

    /// <summary>The width of both buttons beside the name, so that the name stays in its place when one replaces the other.</summary>
    private const float NameButtonWidth = 110;

    private readonly PrivateProfilePictureControl profilePicture = PrivateProfilePictureControl.Make(72, showAvatar: true);
    private readonly Label email = Plain(TextStyle.Strong);
    private readonly Toggle newsletter = Switch();

    /// <summary>
    /// Takes the place of <see cref="EditName"/> while the user edits the name. A press on it ends that, like one anywhere else. If it were the
    /// same button, letting go of it would begin the next edit.
    /// </summary>
    private readonly Button saveName = Button($"{Texts}button.save_name", ButtonStyle.Primary).Width(NameButtonWidth);
    private readonly SceneObject userIdLine, newsletterLine, tutorialLine;

    public SettingsAccountView()
    {
        Name.Field.ReadOnly = true;
        PickPicture = PickImageControl.Make($"{Texts}button.pick_picture", ButtonStyle.Plain);
        userIdLine = NextLine($"{Texts}label.user_id", UserId);
        newsletterLine = NextLine($"{Texts}label.newsletter", newsletter);
        tutorialLine = NextLine($"{Texts}label.tutorial", ResetTutorial);
    }

    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<Data>("tour", new(Samples.Me, new([], [Marketing.Email]), HasTour: true, Samples.GenerousHost)),
        new TestCase<Data>("no-tour", new(Samples.Me, new([], []), HasTour: false, Samples.GenerousHost)),
        new TestCase<Data>("alone", new(Samples.Me, new([], []), HasTour: true, Host.Alone)),
    ];

    public override string DisplayName => "SettingsAccount";

    public PickImageControl PickPicture { get; }

    public Choice<Picture> PicturePicked { get; } = new();

    public Button RemovePicture { get; } = Button($"{Texts}button.remove_picture", ButtonStyle.Quiet);

    /// <summary>Lets the user edit the name.</summary>
    public Button EditName { get; } = Button($"{Texts}button.edit_name").Width(NameButtonWidth);

    public TextInput Name { get; } = TextInput.Make("").Width(240);

    /// <summary>Chosen with the typed name when the user has finished editing.</summary>
    public Choice<string> NameWritten { get; } = new();

    public CopyUserIdVisual UserId { get; } = CopyUserIdVisual.Make();

    public Choice<(IScenePart Switch, bool IsOn)> ToggleNewsletter { get; } = new();

    public Button ChangePassword { get; } = Button($"{Texts}button.change_password");

    public Button ResetPassword { get; } = Button($"{Texts}button.reset_password", ButtonStyle.Quiet);

    public Button DeactivateAccount { get; } = Button($"{Texts}button.deactivate");

    public Button ResetTutorial { get; } = Button($"{Texts}button.reset_tutorial");

    /// <summary>Shows the account. A name that is being edited isn't replaced.</summary>
    public void SetData(Data data)
    {
        profilePicture.SetData(data.Profile);
        RemovePicture.ShownIf(data.Profile.ProfileImage is not null);
        if (Name.Field.ReadOnly)
            Name.Text = data.Profile.DisplayName ?? "";
        UserId.SetText($"#{data.Profile.UserHash}");
        email.SetPlain(data.Profile.Email ?? "");
        newsletter.SetWithoutNotify(data.Preferences?.EnabledMarketing.Contains(Marketing.Email) == true);
        newsletter.Interactable = data.Preferences is not null;
        tutorialLine.ShownIf(data.HasTour);
        userIdLine.ShownIf(!data.Host.IsAlone);
        newsletterLine.ShownIf(data.Host.SendsNews);
        ResetPassword.ShownIf(data.Host.SendsLetters);
    }

    public void EditDisplayName()
    {
        Name.Field.ReadOnly = false;
        ShowNameButton();
        GameLoop.Current.Keys.SetFocus(Name.Field, byKey: true);
    }

    public void ResetDisplayNameText(string? name)
    {
        Name.Text = name ?? "";
        Name.Field.ReadOnly = true;
        ShowNameButton();
        if (GameLoop.Current.Keys.Focus is null)
            GameLoop.Current.Keys.SetFocus(EditName, byKey: true);
    }

    protected override SceneObject BuildPage()
    {
        Name.Field.EditEnded += text =>
        {
            // Escape discards the typed name.
            if (!GameLoop.Current.Keys.IsHeld(Key.Escape))
                NameWritten.Choose(text);
        };
        Name.Field.Changed += _ => ShowNameButton();
        Name.Field.Clicked += EditName.Click;
        PickPicture.ImagePicked += PicturePicked.Choose;
        newsletter.Changed += on => ToggleNewsletter.Choose((newsletter, on));
        return Lines(
            Row(spacing: 16, padding: new Insets(0, 0, 0, 8)).GrowWidth().With(profilePicture, PickPicture, RemovePicture),
            NextLine($"{Texts}label.display_name", Name, EditName, saveName.Hidden()),
            userIdLine,
            NextLine($"{Texts}label.email", email),
            newsletterLine,
            NextLine($"{Texts}label.password", ResetPassword, ChangePassword),
            tutorialLine,
            NextLine($"{Texts}label.deactivate", DeactivateAccount));
    }

    private void ShowNameButton()
    {
        EditName.ShownIf(Name.Field.ReadOnly);
        saveName.ShownIf(!Name.Field.ReadOnly).Interactable = DisplayNameChecker.IsNameValid(Name.Text.Trim());
    }

    /// <param name="Profile">The signed-in user.</param>
    /// <param name="Preferences">The user's preferences; null if they couldn't be read.</param>
    /// <param name="HasTour">Whether there is a tour to be seen again.</param>
    /// <param name="Host">Tells whether there are letters, news, and other users who could use the user's id.</param>
    public sealed record Data(UserProfileData Profile, UserPreferencesData? Preferences, bool HasTour, Host Host);
}
