using System.Globalization;
using System.Net;
using System.Text;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Service.Social;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>Links that users send each other. The app opens the place that they name, and a browser shows how to start the app with them.</summary>
internal static class SharedLinks
{
    private const string Place = "/link";
    private const string AppLink = "app_link";

    /// <summary>The place to open comes last, because older apps take all that follows "app_link=", as it stands.</summary>
    public static DeepLinkDTO Make(Call call, DeepLinkAppendableDataParamsDTO? link)
    {
        var data = (link?.DeepLinkAppendableDataList ?? []).OfType<DeepLinkAppendableDataDTO>().ToLookup(one => one.DataKey == AppLink);
        var others = data[false].Select(one => $"{Uri.EscapeDataString(one.DataKey ?? "")}={Uri.EscapeDataString(one.DataValue ?? "")}&");
        var value = Friends.Sign(call, data[true].FirstOrDefault()?.DataValue);
        return new DeepLinkDTO { DeepLinkUrl = AddressOf(call, $"?{string.Concat(others)}{AppLink}={value}") };
    }

    /// <summary>The page for the browser, if the request is for one.</summary>
    public static Reply? Answer(Call call) =>
        call.Request.Method == HttpMethod.Get && call.Request.Target == Place
            ? new Reply(200, "text/html", [.. Packaged.Bytes("service/page.html"), .. Encoding.UTF8.GetBytes(Describe(call))])
            : null;

    private static string Describe(Call call) => string.Format(
        CultureInfo.InvariantCulture, Packaged.Text("service/link.html"),
        WebUtility.HtmlEncode(AddressOf(call, KeepHarmless(call.Request.Query))));

    private static string AddressOf(Call call, string query) => ServerOf(call) + ZorvikRemoteConfig.ServicePath + Place + query;

    /// <summary>
    /// The server's address for friends. A host who plays on the server's machine may know it as "localhost", which would lead friends to their own
    /// machines. Strangers can call it that, too, and must not learn its address at home.
    /// </summary>
    private static string ServerOf(Call call)
    {
        if (call.Settings.Address is { } address)
            return address;
        return call.Request.IsFromHere && new Uri(call.Request.Server) is { IsLoopback: true } server && HomeAddress.Find(server.Port) is { } home
            ? $"{server.Scheme}://{new IPEndPoint(home, server.Port)}"
            : call.Request.Server;
    }

    /// <summary>
    /// The page shows a command with the link in quotes, for users to paste into a terminal. Other characters could add a command, so they are
    /// left out. On Windows, even a percent sign could: some variables contain quotes.
    /// </summary>
    private static string KeepHarmless(string query) =>
        string.Concat(Uri.UnescapeDataString(query).Where(one => char.IsAsciiLetterOrDigit(one) || "?&=:/-_.".Contains(one)));
}
