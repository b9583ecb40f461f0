/*
 * Describes the request that has the backend construct a deep link. Its body may be left out,
 * hence the nullable parameter type.
 */
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>Links that open a page of the app.</summary>
public static class DeepLinkingApi
{
    private static readonly Routes Routes = new(nameof(DeepLinkingApi));

    public static readonly Operation<DeepLinkAppendableDataParamsDTO?, DeepLinkDTO> ConstructDeepLink =
        Routes.Post("/deeplink/construct") with { BodyIsOptional = true };
}
