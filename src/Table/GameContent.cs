using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.Table;

public static class GameContent
{
    /// <summary>Registers the texts of the games. Start-up calls this, and so do tests and pages that only show a part of a game.</summary>
    public static void Register()
    {
        Packaged.Register(typeof(GameContent).Assembly);
        var known = LanguageManagerSettings.Instance;
        foreach (var texts in Tables.All.Select(table => table.Texts).Prepend("texts/game/en_US.json"))
        {
            if (!known.IncludedLocaleTextAssets.Contains(texts))
                known.AddTextAsset(texts);
        }
    }
}
