using Tavorin.Nimbrel.Journeys;
using Picked = Tavorin.Zorvik.Lobby.Accounts.SetProfilePictureController.Selection;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>The wizard in which a new user chooses an avatar, a photo and a name.</summary>
public sealed class ProfileSetupController
{
    private readonly AppPass app;
    private readonly bool isGuest, setAvatar;
    private readonly PhaseFlow<Data> phaseFlow;

    /// <param name="isGuest">Whether the wizard is for a guest, who needn't be signed in.</param>
    /// <param name="setAvatar">Whether the wizard asks for avatar and photo. Otherwise it only asks for a missing name.</param>
    public ProfileSetupController(AppPass app, bool isGuest, bool setAvatar)
    {
        (this.app, this.isGuest, this.setAvatar) = (app, isGuest, setAvatar);
        phaseFlow = new([SetAvatarPhase, SetPicturePhase, SetNamePhase]);
    }

    private bool IsLoggedIn => isGuest || app.Users.LoggedIn;

    /// <summary>Runs the wizard from its first step.</summary>
    public async Task<Result> Execute(CancellationToken ct)
    {
        if (!IsLoggedIn)
            throw new InvalidOperationException("You need to be logged in to setup your profile");
        phaseFlow.SetStartPhase(SetAvatarPhase);
        return new Result((await phaseFlow.Execute(default, ct)).Complete);
    }

    /// <summary>A failure here is only logged: an account works without a chosen avatar.</summary>
    private async Task<PhaseSelection> SetAvatarPhase(Data data, CancellationToken ct)
    {
        if (!setAvatar)
            return PhaseSelection.HopOver;
        try
        {
            await new SetAvatarController(app).Execute(ct);
        }
        catch (Exception error)
        {
            AppManager.LogException(new InvalidOperationException(
                $"Handled failure to set avatar after regular onboarding register because {error.Message}", error));
        }
        return PhaseSelection.Next;
    }

    private async Task<PhaseSelection> SetPicturePhase(Data data, CancellationToken ct) =>
        await new SetProfilePictureController(app, setAvatar).Execute(ct) switch
        {
            Picked.Cancel => PhaseSelection.Skip,
            Picked.Back => PhaseSelection.Previous,
            Picked.Complete => PhaseSelection.Complete,
            _ => PhaseSelection.Next,
        };

    private async Task<PhaseSelection> SetNamePhase(Data data, CancellationToken ct) =>
        app.Users.UserProfile?.DisplayName is not null || await new SetDisplayNameController(app).Execute(ct)
            ? PhaseSelection.Next
            : PhaseSelection.Previous;

    /// <summary>Empty, because the phases hand nothing on to each other.</summary>
    private readonly record struct Data;

    /// <param name="Complete">False if the user has turned back.</param>
    public readonly record struct Result(bool Complete);
}
