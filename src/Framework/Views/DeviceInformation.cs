using System.Globalization;
using System.Runtime.InteropServices;

namespace Tavorin.Nimbrel.Views;

public static class DeviceInformation
{
    /// <summary>Describes the machine for error reports. Its own name is left out, since that often contains the name of its owner.</summary>
    public static string GetDeviceDescriptionShort() => string.Create(CultureInfo.InvariantCulture,
        $"Platform: [{RuntimeInformation.RuntimeIdentifier}], OperatingSystem: [{RuntimeInformation.OSDescription}], " +
        $"DeviceModel: [{RuntimeInformation.OSArchitecture}], DeviceName: [], DeviceType: [Desktop], " +
        $"SystemMemorySize: [{GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / (1024 * 1024)}]");
}
