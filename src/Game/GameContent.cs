using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Localisation;

namespace Tavorin.Zorvik.Game;

public static class GameContent
{
    /// <summary>Makes the texts of the games known; start-up calls this once.</summary>
    public static void Register()
    {
        Packaged.Register(typeof(GameContent).Assembly);
        LanguageManagerSettings.Instance.AddTextAsset("texts/game/en_US.json");
    }
}
