/*
 * Describes the one request for the active startup messages, for which the client fetches no token
 * first, since its authorization is None.
 */
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>Messages to all users.</summary>
public static class MessageApi
{
    private static readonly Routes Routes = new(nameof(MessageApi));

    public static readonly Operation<List<StartupMessageDTO>> ListActiveStartupMessages = Routes.Get("/startupmessage/active", None);
}
