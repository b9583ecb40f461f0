using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.Lobby;

public static class LobbyContent
{
    /// <summary>Makes the texts of the lobby known: one file for each folder of screens.</summary>
    public static void Register()
    {
        Packaged.Register(typeof(LobbyContent).Assembly);
        var known = LanguageManagerSettings.Instance;
        foreach (var texts in new[] { "social" }.Select(folder => $"texts/{folder}/en_US.json"))
        {
            if (!known.IncludedLocaleTextAssets.Contains(texts))
                known.AddTextAsset(texts);
        }
    }
}
