/*
 * Looks up title and body of each NetworkErrorType, so that a value added without texts fails
 * here, with the missing key as the message.
 */
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Table.Tests.Boards;

public sealed class NetworkErrorTextTests : LoopTest
{
    [Fact]
    public void Every_network_error_has_its_own_text()
    {
        GameContent.Register();
        var errors = new NetworkErrorMessageHelper();
        foreach (var error in Enum.GetValues<NetworkErrorType>().Select(errors.GetErrorData))
        {
            Assert.True(LanguageManager.Instance.HasLocalisedString(error.TitleLocalisationKey), error.TitleLocalisationKey);
            Assert.True(LanguageManager.Instance.HasLocalisedString(error.BodyLocalisationKey), error.BodyLocalisationKey);
        }
    }
}
