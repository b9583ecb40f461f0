/*
 * Checks the rules for e-mail addresses, display names and passwords with plain tables of input
 * and verdict. The rows sit close to the limits, so a small change to a rule turns one of them
 * over.
 */
using Tavorin.Nimbrel.Security;

namespace Tavorin.Nimbrel.Tests.Security;

public sealed class ValidationTests
{
    /// <summary>
    /// A one-letter ending and a host without a dot are refused. The row with a line break at its
    /// end matters because $ in a .NET pattern also matches before such a break.
    /// </summary>
    [Theory]
    [InlineData("anna.maria+cards@mail.example.nl", true)]
    [InlineData("a@[10.0.0.1]", true)]
    [InlineData("bob@cards.email", true)]
    [InlineData("a@b.c", false)]
    [InlineData("a@localhost", false)]
    [InlineData("a b@c.nl", false)]
    [InlineData("a@b.nl\n", false)]
    [InlineData("zoë@b.nl", false)]
    [InlineData("", false)]
    public void Addresses(string email, bool valid) => Assert.Equal(valid, ValidationUtil.IsValidEmail(email));

    /// <summary>
    /// Names have four to fourteen characters: "Zoë" is one short and "Fifteen.charact" one too
    /// long. Letters beyond ASCII are allowed.
    /// </summary>
    [Theory]
    [InlineData("Zoë", false)]
    [InlineData("Zoë7", true)]
    [InlineData("a.b-c_d", true)]
    [InlineData("Fourteen.chars", true)]
    [InlineData("Fifteen.charact", false)]
    [InlineData("two words", false)]
    [InlineData("what?", false)]
    // Letters that nobody sees: the fillers of Korean syllables.
    [InlineData("\u3164\u3164\u3164\u3164", false)]
    [InlineData("Anna\u115F", false)]
    [InlineData("Anna\u1160", false)]
    [InlineData("Anna\uFFA0", false)]
    public void Display_names(string name, bool valid) => Assert.Equal(valid, DisplayNameChecker.IsNameValid(name));

    /// <summary>
    /// A password only has to be present; a single blank counts.
    /// </summary>
    [Theory]
    [InlineData(null, false)]
    [InlineData("", false)]
    [InlineData(" ", true)]
    public void Passwords(string? password, bool valid) => Assert.Equal(valid, ValidationUtil.IsPasswordValid(password));
}
