using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.App.News;

/// <summary>What this device calls itself where it is told of events.</summary>
public interface IPushDevice
{
    bool PushMessagingAvailable { get; }

    string? PushToken { get; }

    /// <summary>Sees to a token where there is none yet.</summary>
    Task UpdatePushToken();
}

/// <summary>Lets the backend know where to tell the signed-in user of events.</summary>
public sealed class PushTokenService(ApiClient backend, IPushDevice device)
{
    /// <summary>The failure, which has been reported, or null.</summary>
    public async Task<Exception?> SaveClientDeviceToken()
    {
        if (!device.PushMessagingAvailable)
        {
            Log.Error("Push messaging is not available on this platform, so no push messages will arrive.");
            return null;
        }
        var failure = await AppManager.Try(async () =>
        {
            if (device.PushToken is null)
                await device.UpdatePushToken();
            var token = device.PushToken ?? throw new InvalidOperationException("The push token is absent.");
            await backend.Call(PushApi.SaveClientDeviceToken.With(new(token)));
        });
        Log.Info(failure is null ? "Client device token saved." : "Failed to save client device token.");
        return failure;
    }
}
