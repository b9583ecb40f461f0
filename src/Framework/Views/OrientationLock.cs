namespace Tavorin.Nimbrel.Views;

/// <summary>
/// The ways in which a device may be held while a screen is shown. A desktop window doesn't turn, so this only
/// matters when it imitates another device.
/// </summary>
public sealed record OrientationLock
{
    private static readonly DeviceOrientation[] All = Enum.GetValues<DeviceOrientation>();

    /// <summary>The only way to hold the device. If it is null, the device may turn as <see cref="Allowed"/> says.</summary>
    public DeviceOrientation? ScreenOrientation { get; init; }

    public IReadOnlyCollection<DeviceOrientation> Allowed { get; init; } = All;

    /// <summary>Whether the screen keeps the orientation of the screen before it.</summary>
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

    /// <summary>Applies the setting between two frames, so that a layout for the other orientation is never visible.</summary>
    public async Task PortraitToLandscapeModeBugFix(CancellationToken ct)
    {
        await Clock.NextFrame(ct);
        UpdateOrientation();
        await Clock.NextFrame(ct);
    }
}
