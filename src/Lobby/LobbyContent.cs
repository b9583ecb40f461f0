using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.Lobby;

public static class LobbyContent
{
    /// <summary>Registers the lobby's texts, which are a file for each folder of screens.</summary>
    public static void Register()
    {
        Packaged.Register(typeof(LobbyContent).Assembly);
        var known = LanguageManagerSettings.Instance;
        var packaged = typeof(LobbyContent).Assembly.GetManifestResourceNames();
        foreach (var texts in packaged.Where(name => name.StartsWith("texts/", StringComparison.Ordinal)))
        {
            if (!known.IncludedLocaleTextAssets.Contains(texts))
                known.AddTextAsset(texts);
        }
    }
}
