using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.App.News;

/// <summary>Knows the push token, by which the backend finds this device.</summary>
public interface IPushDevice
{
    bool PushMessagingAvailable { get; }

    string? PushToken { get; }

    /// <summary>Makes a token if there is none yet.</summary>
    Task UpdatePushToken();
}

/// <summary>Tells the backend to which device it has to send the signed-in user's events.</summary>
public sealed class PushTokenService(ApiClient backend, IPushDevice device)
{
    /// <summary>Sends this device's push token to the backend. Null if it worked; a failure has been reported.</summary>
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
