using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.Table;

public static class GameContent
{
    /// <summary>Makes the texts of the games known. Start-up does this, and whoever shows a part of a game by itself.</summary>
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
