using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.Table;

public static class GameContent
{
    private const string Texts = "texts/game/en_US.json";

    /// <summary>Makes the texts of the games known. Start-up does this, and whoever shows a part of a game by itself.</summary>
    public static void Register()
    {
        Packaged.Register(typeof(GameContent).Assembly);
        if (!LanguageManagerSettings.Instance.IncludedLocaleTextAssets.Contains(Texts))
            LanguageManagerSettings.Instance.AddTextAsset(Texts);
    }
}
