using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>Talking at the table.</summary>
public static class LiveApi
{
    private static readonly Routes Routes = new(nameof(LiveApi));

    /// <summary>The channel of the room that the user is in.</summary>
    public static readonly Operation<RoomChannelDTO> JoinStreamingChannel = Routes.Get("/live/join-channel", Basic);
}
