using System.Globalization;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Tavorin.Nimbrel.Views;

public enum DeviceType
{
    Unknown,
    Desktop,
    Tablet,
    Phone,
}

public enum DeviceQuality
{
    Mdpi,
    Xhdpi,
}

/// <summary>Whether the screen is that of a phone or a tablet, judged by its size.</summary>
public static class DeviceInformation
{
    private const float ClipDiagonal = 6.2f;
    private const float MdpiDensity = 160;

    public static DeviceType Type { get; private set; }

    public static DeviceQuality Quality { get; private set; }

    public static string QualityKey => Quality == DeviceQuality.Mdpi ? "mdpi" : "xhdpi";

    public static void Init() => Init(DeviceProfile.PixelSize, GameLoop.Current.Device.DotsPerInch);

    /// <summary>A screen of unknown density counts as a large one.</summary>
    public static void Init(Vector2 pixels, float dotsPerInch)
    {
        Type = pixels.Length() / dotsPerInch <= ClipDiagonal ? DeviceType.Phone : DeviceType.Tablet;
        Quality = dotsPerInch <= MdpiDensity ? DeviceQuality.Mdpi : DeviceQuality.Xhdpi;
    }

    /// <summary>For error reports: the kind of machine, never its own name, which often tells whose it is.</summary>
    public static string GetDeviceDescriptionShort() => string.Create(CultureInfo.InvariantCulture,
        $"Platform: [{RuntimeInformation.RuntimeIdentifier}], OperatingSystem: [{RuntimeInformation.OSDescription}], " +
        $"DeviceModel: [{RuntimeInformation.OSArchitecture}], DeviceName: [], DeviceType: [Desktop], " +
        $"SystemMemorySize: [{GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / (1024 * 1024)}]");
}
