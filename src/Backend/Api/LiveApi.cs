using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>Voice chat at the table.</summary>
public static class LiveApi
{
    private static readonly Routes Routes = new(nameof(LiveApi));

    /// <summary>Gives access to the voice channel of the user's room.</summary>
    public static readonly Operation<RoomChannelDTO> JoinStreamingChannel = Routes.Get("/live/join-channel", Basic);
}
