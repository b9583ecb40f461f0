/*
 * Checks that references made from a variable share its value, while one made from a plain value,
 * or without a variable, keeps its own.
 */
using Tavorin.Nimbrel.Variables;

namespace Tavorin.Nimbrel.Tests.Variables;

public sealed class ReferenceTests
{
    [Fact]
    public void All_references_to_a_variable_see_its_changes_and_a_constant_does_not()
    {
        var size = new BaseVariable<int>(3);
        // The variable converts to references that share it; the 4 becomes a constant of its own.
        BaseReference<int> one = size, other = size, own = 4;
        one.Value = 5;
        own.Value++;
        Assert.Equal([5, 5, 5, 5], new int[] { one, other, own, size.CurrentValue });
        own.Value = 6;
        Assert.Equal(5, other.Value);
        Assert.Equal("[Reference: Value=5]", other.ToString());
    }

    [Fact]
    public void Without_a_variable_the_constant_is_read_and_written()
    {
        var tint = new BaseReference<Color>();
        Assert.Equal(new Color(0, 0, 0, 0), tint.Value);
        // Even with the constant switched off, reads and writes fall back on it, since there is no
        // variable.
        tint.UseConstant = false;
        tint.Value = Color.White;
        Assert.Equal(Color.White, tint.Value);
        Assert.Equal(Color.White, tint.ConstantValue);
    }
}
