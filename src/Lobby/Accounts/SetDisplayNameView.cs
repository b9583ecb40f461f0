using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Security;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.Gallery;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>A form for the name that others see.</summary>
public sealed class SetDisplayNameView : StepScreen, IDataView<UserProfileData>, ITestCases
{
    private readonly PrivateProfilePictureControl picture = PrivateProfilePictureControl.Make(108);
    private readonly TextInput name = TextInput.Make("view.set_display_name.field.display_name.placeholder").GrowWidth();
    private readonly Label requirements = Label(TextStyle.Small).GrowWidth();
    private readonly Button back = Button("btn.back", ButtonStyle.Quiet);
    private readonly Button goOn = Button("btn.continue", ButtonStyle.Primary);

    public static IReadOnlyList<TestCase> TestCases => [new TestCase<UserProfileData>("empty", Samples.Me)];

    public override string DisplayName => "SetDisplayName";

    protected override Button? WayBack => back;

    protected override IKeyTarget First => name.Field;

    public void SetData(UserProfileData profile) => picture.SetData(profile);

    /// <summary>The name as it was typed; null if the user goes back.</summary>
    public async Task<string?> SelectDisplayName(CancellationToken ct)
    {
        string? chosen = null;
        await AsyncFlow.Branch().AddBranch(goOn.Select, () => chosen = name.Text).AddBranch(back.Select).Await(ct);
        ct.ThrowIfCancellationRequested();
        return chosen;
    }

    protected override IEnumerable<SceneObject> BuildForm()
    {
        goOn.Interactable = false;
        name.Field.Changed += text =>
        {
            goOn.Interactable = DisplayNameChecker.IsNameValid(text);
            // A space at the end is one of the characters that names can't have, and the user doesn't see it.
            name.ErrorMode = !goOn.Interactable && text.Length >= AppConstants.DISPLAY_NAME_MIN_CHARS;
        };
        name.Field.SubmitsWith(goOn);
        requirements.Say(
            "view.set_display_name.field.display_name.requirements",
            AppConstants.DISPLAY_NAME_MIN_CHARS, AppConstants.DISPLAY_NAME_MAX_CHARS, AppConstants.ALLOWED_SPECIAL_CHARACTERS);
        return
        [
            Label(TextStyle.Page, "view.set_display_name.title").Centred().GrowWidth(),
            Row(align: Align.Centre).GrowWidth().With(picture),
            Column(spacing: 8).GrowWidth().With(name, requirements),
            Ways(back, Space(), goOn),
        ];
    }
}
