using System.Globalization;
using System.Runtime.InteropServices;

namespace Tavorin.Nimbrel.Views;

public static class DeviceInformation
{
    /// <summary>For error reports: the kind of machine, never its own name, which often tells whose it is.</summary>
    public static string GetDeviceDescriptionShort() => string.Create(CultureInfo.InvariantCulture,
        $"Platform: [{RuntimeInformation.RuntimeIdentifier}], OperatingSystem: [{RuntimeInformation.OSDescription}], " +
        $"DeviceModel: [{RuntimeInformation.OSArchitecture}], DeviceName: [], DeviceType: [Desktop], " +
        $"SystemMemorySize: [{GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / (1024 * 1024)}]");
}
