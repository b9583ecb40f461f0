/*
 * Checks the table that links network errors to codes, read from JSON, and the wording of log
 * lines about a match. Codes come from other programs, so lookups have to work in both directions
 * and cope with unknown numbers.
 */
using System.Text.Json;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Tests.Core;

public sealed class NetworkErrorTests : LoopTest
{
    [Fact]
    public void Every_error_has_a_code_of_its_own()
    {
        var errors = new NetworkErrorMessageHelper();
        // Going from type to code and back must give the same object. Two types that share a code
        // would fail here, since the lookup by code finds one of them.
        foreach (var type in Enum.GetValues<NetworkErrorType>())
        {
            var error = errors.GetErrorData(type);
            Assert.Equal(type, error.NetworkErrorType);
            Assert.Same(error, errors.GetErrorData(errors.GetErrorCode(type)));
        }
        // A full game server refuses devices with this number.
        Assert.Equal(3, errors.GetErrorCode(NetworkErrorType.ServerFull));
    }

    [Fact]
    public void An_unknown_error_is_undefined_and_of_two_with_one_code_the_first_counts()
    {
        // Code 99 is not in this file, and neither is an Undefined entry, so the helper has to
        // supply that itself.
        var errors = new NetworkErrorMessageHelper(
            """{ "networkErrors": [{ "code": 7, "networkErrorType": 0 }, { "code": 5, "networkErrorType": 1 }, { "code": 5, "networkErrorType": 2 }] }""");
        Assert.Equal(7, errors.GetErrorCode(NetworkErrorType.RoomFull));
        Assert.Equal(NetworkErrorType.Undefined, errors.GetErrorData(99).NetworkErrorType);
        Assert.Equal(NetworkErrorType.Unexpected, errors.GetErrorData(5).NetworkErrorType);
    }

    /// <summary>
    /// Valid JSON without the list of errors is refused in the constructor too, not at the first
    /// lookup.
    /// </summary>
    [Theory]
    [InlineData("not json")]
    [InlineData("{}")]
    public void A_damaged_file_is_an_error_at_once(string file) =>
        Assert.Throws<JsonException>(() => new NetworkErrorMessageHelper(file));

    [Fact]
    public void Lines_about_a_match_name_it()
    {
        var match = Guid.Parse("0123456789abcdef0123456789abcdef");
        NetworkLogger.Log(match, "begins");
        NetworkLogger.LogError(match, "burns", "42");
        Assert.Equal(
            [
                "For matchID 01234567-89ab-cdef-0123-456789abcdef: begins",
                "For matchID 01234567-89ab-cdef-0123-456789abcdef with roomID 42: burns",
            ],
            Logged);
    }
}
