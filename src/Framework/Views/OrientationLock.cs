namespace Tavorin.Nimbrel.Views;

/// <summary>Which ways a screen may be held. A desktop window is never turned, so this matters to the device that it plays.</summary>
public sealed record OrientationLock
{
    private static readonly DeviceOrientation[] All = Enum.GetValues<DeviceOrientation>();

    /// <summary>The one way to hold it; automatic rotation among <see cref="Allowed"/> if not set.</summary>
    public DeviceOrientation? ScreenOrientation { get; init; }

    public IReadOnlyCollection<DeviceOrientation> Allowed { get; init; } = All;

    /// <summary>Keeps the orientation of whatever was shown before.</summary>
    public bool Inherit { get; init; }

    public void UpdateOrientation()
    {
        if (Inherit)
            return;
        var loop = GameLoop.Current;
        var held = loop.Device.Held;
        var portrait = Allowed.Contains(DeviceOrientation.Portrait) || Allowed.Contains(DeviceOrientation.PortraitUpsideDown);
        if (ScreenOrientation is { } wanted)
            loop.Device = loop.Device with { Held = wanted };
        else if (!portrait && held != DeviceOrientation.LandscapeRight)
            loop.Device = loop.Device with { Held = DeviceOrientation.LandscapeLeft };
        Log.Info("[ORIENTATION] possible orientations: " +
            (ScreenOrientation is { } one ? $"{one}" : string.Join(", ", All.Where(Allowed.Contains))));
    }

    /// <summary>Applies the setting between two frames, so that a layout made for the other orientation is not seen.</summary>
    public async Task PortraitToLandscapeModeBugFix(CancellationToken ct)
    {
        await Clock.NextFrame(ct);
        UpdateOrientation();
        await Clock.NextFrame(ct);
    }
}
