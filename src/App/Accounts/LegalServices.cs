using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.App.Accounts;

public enum LegalState
{
    /// <summary>The backend couldn't be asked what the user has agreed to.</summary>
    Invalid,
    MustSign,

    /// <summary>The user has agreed to an earlier version.</summary>
    MustUpdate,
    Signed,
}

/// <summary>The signed-in user's agreement to the legal documents.</summary>
public sealed class LegalServices(ApiClient backend)
{
    public async Task<LegalState> GetLegalState(long userId)
    {
        var state = LegalState.Invalid;
        await AppManager.Try(async () =>
        {
            if (await backend.Call(LegalApi.LegalCheck.With(userId)) is not { Eula: { } eula, Privacy: { } privacy })
                throw new InvalidDataException("One of the legal documents is missing in the answer of the backend.");
            state = !eula.RequiresUserAgreement && !privacy.RequiresUserAgreement ? LegalState.Signed
                : eula.SignedVersionNumber > 0 && privacy.SignedVersionNumber > 0 ? LegalState.MustUpdate
                : LegalState.MustSign;
        });
        return state;
    }

    /// <summary>Agrees to both documents. A failure is only reported: <see cref="GetLegalState"/> tells whether it worked.</summary>
    public Task SignLegal(long userId) => AppManager.Try(async () =>
    {
        await backend.Call(LegalApi.LegalSignEula.With(userId));
        await backend.Call(LegalApi.LegalSignPrivacy.With(userId));
    });
}
