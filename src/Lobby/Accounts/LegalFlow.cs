using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.Links;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Shows the legal documents, and asks the user to agree when the backend requires it.</summary>
public static class LegalFlow
{
    private static readonly IZorvikLogger Logger = IZorvikLogger.Create(nameof(LegalFlow));

    public enum LegalChoice
    {
        TermsOfUse,
        PrivacyPolicy,
        CAOO,
    }

    /// <summary>Asks the signed-in user to agree, if the backend requires it. A cancelled question comes again another time.</summary>
    public static async Task ExecuteSign(AppPass app, CancellationToken ct)
    {
        if (app.Users.UserProfile is not { } user)
            return;
        var services = new LegalServices(app.Backend.Client);
        try
        {
            var state = services.GetLegalState(user.UserId);
            var isKnown = await Patience.Cover(state, ct);
            ct.ThrowIfCancellationRequested();
            var hasAgreed = (isKnown ? await state : LegalState.Invalid) switch
            {
                LegalState.Signed => false,
                LegalState.MustSign => await LegalController.Sign(app, ct),
                LegalState.MustUpdate => await LegalController.Update(app, ct),
                _ => throw new InvalidOperationException("Signing failed"),
            };
            ct.ThrowIfCancellationRequested();
            if (hasAgreed)
                await services.SignLegal(user.UserId);
        }
        catch (OperationCanceledException)
        {
            // The user hasn't agreed, so the backend will require it again.
        }
    }

    /// <summary>Shows a document until the user closes it. Cancelling closes it, too, without an exception.</summary>
    public static async Task ExecuteShow(ZorvikApp app, LegalChoice choice, CancellationToken ct)
    {
        try
        {
            await LegalController.Review(app, choice, ct);
        }
        catch (OperationCanceledException)
        {
            // The screen was closed by the cancellation.
        }
    }

    /// <param name="startLink">Such as "legal/privacy_policy". If it names no document, the terms of use are shown.</param>
    /// <param name="ct">Closes the documents.</param>
    public static Task ExecuteShow(ZorvikApp app, string? startLink, CancellationToken ct) => ExecuteShow(app, GetLegalStartData(startLink), ct);

    /// <summary>The document with this name in links; null if there is none.</summary>
    internal static LegalChoice? Find(string tag) => tag.ToLowerInvariant() switch
    {
        Constants.TermsOfUseTag0 or Constants.TermsOfUseTag1 => LegalChoice.TermsOfUse,
        Constants.PrivacyPolicyTag0 or Constants.PrivacyPolicyTag1 => LegalChoice.PrivacyPolicy,
        Constants.CAOOTag => LegalChoice.CAOO,
        _ => null,
    };

    public static LegalChoice GetLegalStartData(string? startLink)
    {
        if (startLink is null || LinkingHelper.GetFlowId(startLink) != LinkingConstants.App.Boarding.LegalId)
            return LegalChoice.TermsOfUse;
        if (startLink.Length == LinkingConstants.App.Boarding.LegalId.Length)
            Logger.Error($"The link \"{startLink}\" names no document.");
        return Find(LinkingHelper.GetDetails(startLink)) ?? LegalChoice.TermsOfUse;
    }

    /// <summary>The names of the documents in links.</summary>
    private static class Constants
    {
        public const string TermsOfUseTag0 = "tou";
        public const string TermsOfUseTag1 = "eula";
        public const string PrivacyPolicyTag0 = "pp";
        public const string PrivacyPolicyTag1 = "privacy_policy";
        public const string CAOOTag = "caoo";
    }
}
