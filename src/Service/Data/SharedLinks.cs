using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Service.Social;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>Addresses that people send each other: the app opens what they carry, and a browser shows how to get there.</summary>
internal static class SharedLinks
{
    private const string Place = "/link";
    private const string AppLink = "app_link";

    /// <summary>The app takes all that follows "app_link=", as it stands.</summary>
    public static DeepLinkDTO Make(Call call, DeepLinkAppendableDataParamsDTO? link)
    {
        var data = (link?.DeepLinkAppendableDataList ?? []).OfType<DeepLinkAppendableDataDTO>().ToLookup(one => one.DataKey == AppLink);
        var others = data[false].Select(one => $"{Uri.EscapeDataString(one.DataKey ?? "")}={Uri.EscapeDataString(one.DataValue ?? "")}&");
        var value = Friends.Sign(call, data[true].FirstOrDefault()?.DataValue);
        return new DeepLinkDTO { DeepLinkUrl = $"{call.Request.BasePath}{Place}?{string.Concat(others)}{AppLink}={value}" };
    }

    /// <summary>The page for the browser, if it is that what was asked for.</summary>
    public static Reply? Answer(Call call) => call.Request.Method == HttpMethod.Get && call.Request.Target == Place
        ? new Reply(200, "text/html", [.. Packaged.Bytes("service/page.html"), .. Packaged.Bytes("service/link.html")])
        : null;
}
