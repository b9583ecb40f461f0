/*
 * Describes two test pushes, one to a single device and one to a topic; PushApi builds its own
 * operations from their routes.
 */
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>Sends push messages as a test.</summary>
public static class TestApi
{
    private static readonly Routes Routes = new(nameof(TestApi));

    /// <summary>
    /// With Accept set to null, the client adds no Accept header for this route.
    /// </summary>
    public static readonly Operation<string, InlineObject2DTO?, Nothing> PutTestPushMessageToDeviceToken =
        Routes.Put("/push/test/token/{deviceToken}", Bearer) with { BodyIsOptional = true, Accept = null };
    public static readonly Operation<string, InlineObject1DTO?, Nothing> PutTestPushMessageToTopic =
        Routes.Put("/push/test/topic/{topicName}", Bearer) with { BodyIsOptional = true, Accept = null };
}
