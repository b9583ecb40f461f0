/*
 * Describes the check of a user's legal documents and the two separate signatures, each with the
 * user id in the path.
 */
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>The legal documents that a user has to agree to.</summary>
public static class LegalApi
{
    private static readonly Routes Routes = new(nameof(LegalApi));

    public static readonly Operation<long, LegalDTO> LegalCheck = Routes.Get("/legal/{userId}/check");
    /// <summary>
    /// With Nothing as the result, the client doesn't read the body of a successful reply.
    /// </summary>
    public static readonly Operation<long, Nothing> LegalSignEula = Routes.Put("/legal/{userId}/signEula");
    public static readonly Operation<long, Nothing> LegalSignPrivacy = Routes.Put("/legal/{userId}/signPrivacy");
}
