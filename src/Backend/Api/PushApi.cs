/*
 * Describes the requests that read and save device tokens, and offers the two test pushes of
 * TestApi under this API's name too.
 */
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>The devices that get push messages.</summary>
public static class PushApi
{
    private static readonly Routes Routes = new(nameof(PushApi));

    public static readonly Operation<List<MessageDeviceTokenDTO>> GetClientDeviceToken = Routes.Get("/message/token");
    /// <summary>
    /// Copies the route in TestApi and changes only Api. Path, authorization and the optional body
    /// come from there, so a change there also applies here.
    /// </summary>
    public static readonly Operation<string, InlineObject2DTO?, Nothing> PutTestPushMessageToDeviceToken =
        TestApi.PutTestPushMessageToDeviceToken.Route with { Api = nameof(PushApi) };
    public static readonly Operation<string, InlineObject1DTO?, Nothing> PutTestPushMessageToTopic =
        TestApi.PutTestPushMessageToTopic.Route with { Api = nameof(PushApi) };
    public static readonly Operation<MessageDeviceTokenDTO, Nothing> SaveClientDeviceToken = Routes.Put("/message/token");
}
