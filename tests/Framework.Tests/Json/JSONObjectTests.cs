/*
 * Checks JSONObject mainly by reading a text and printing it again, so that the printed form shows
 * what was understood. The lenient reader does not throw on broken input: it keeps what it could
 * read, so "[1,2" becomes "[1]" because nothing closes the 2, and an unknown word becomes null.
 * Further tests cover the depth limit, the strict mode, adding fields and independence from the
 * device's culture.
 */
using System.Globalization;
using Tavorin.Nimbrel.Json;

namespace Tavorin.Nimbrel.Tests.Json;

public sealed class JSONObjectTests : LoopTest
{
    [Fact]
    public void Members_print_in_their_order_without_blanks()
    {
        var node = new JSONObject();
        node.AddField("a", "x");
        node.AddField("b", "y");
        Assert.Equal("""{"a":"x","b":"y"}""", node.ToString());
        Assert.Equal("{\n\t\"a\":\"x\",\n\t\"b\":\"y\"\n}", node.ToString(pretty: true));

        // A field with a known name is added, not replaced. Both are printed, the indexer finds
        // the first, and a null text prints as an empty one.
        node.AddField("a", (string?)null);
        Assert.Equal("""{"a":"x","b":"y","a":""}""", node.ToString());
        Assert.Equal("x", node["a"]?.Text);
        Assert.Null(node["c"]);
    }

    /// <summary>The text that is printed shows how the input was read.</summary>
    [Theory]
    [InlineData("""[1, "a", true, null, {"k": []}]""", """[1,"a",true,null,{"k":[]}]""")]
    [InlineData("""{ "a" : "b:c,[d]}" , "e" : { "f" : [ { } ] } }""", """{"a":"b:c,[d]}","e":{"f":[{}]}}""")]
    [InlineData(""" "a\"b" """, """ "a\"b" """)]
    [InlineData("""{"a":"\\","b":"\"c"}""", """{"a":"\\","b":"\"c"}""")]
    [InlineData("\"NEGINFINITY\"", "\"NEGINFINITY\"")]
    [InlineData("TRUE", "true")]
    [InlineData("-1.5e3", "-1500")]
    [InlineData("Null", "null")]
    [InlineData("rubbish", "null")]
    [InlineData("\"", "\"\"")]
    [InlineData("", "null")]
    [InlineData("[1,2", "[1]")]
    public void A_text_is_read_as_far_as_it_goes(string text, string understood) =>
        Assert.Equal(understood.Trim(), new JSONObject(text).ToString());

    /// <summary>
    /// The outermost object is level 0. With a limit of 1 its members are read, but the containers
    /// among them stay empty; with 2 the array keeps its 1 while the [3] inside it becomes [].
    /// </summary>
    [Theory]
    [InlineData(0, "{}")]
    [InlineData(1, """{"a":[],"b":{}}""")]
    [InlineData(2, """{"a":[1,[]],"b":{"c":2}}""")]
    public void Levels_below_the_limit_are_left_out(int maxDepth, string read) =>
        Assert.Equal(read, new JSONObject("""{"a": [1, [3]], "b": {"c": 2}}""", maxDepth).ToString());

    /// <summary>
    /// Blanks before the bracket are skipped, and an empty text gives null without a warning.
    /// Anything else that starts with another character gives null and is logged.
    /// </summary>
    [Theory]
    [InlineData(" [1]", "[1]", false)]
    [InlineData("", "null", false)]
    [InlineData("7", "null", true)]
    [InlineData("<html>[1]</html>", "null", true)]
    public void A_strict_reader_accepts_only_objects_and_arrays(string text, string read, bool warns)
    {
        Assert.Equal(read, new JSONObject(text, strict: true).ToString());
        Assert.Equal(warns, Logged.Contains("Improper (strict) JSON formatting.  First character must be [ or {"));
    }

    [Fact]
    public void An_array_that_gets_a_field_names_its_elements_by_their_places()
    {
        var node = new JSONObject("[5,6]");
        node.AddField("c", 7);
        Assert.Equal("""{"0":5,"1":6,"c":7}""", node.ToString());
    }

    [Fact]
    public void Numbers_are_the_same_on_every_device()
    {
        var culture = CultureInfo.CurrentCulture;
        // German writes a decimal comma. Printing with it would turn 1.5 into "1,5", which reads
        // as two elements.
        CultureInfo.CurrentCulture = new CultureInfo("de-DE");
        try
        {
            Assert.Equal("[1.5]", new JSONObject("[1.5]").ToString());
        }
        finally
        {
            CultureInfo.CurrentCulture = culture;
        }
    }

    [Fact]
    public void Text_that_nests_without_end_is_read_to_the_hundredth_level()
    {
        // Reading this deep by recursion without a limit could overflow the stack, which would end
        // the whole test process.
        var node = new JSONObject(new string('[', 200_000) + new string(']', 200_000));
        var levels = 0;
        // Counts the steps down to the first empty array, so the outermost array itself is not
        // among the hundred.
        for (var at = node; at.Elements.Count > 0; at = at.Elements[0])
            levels++;
        Assert.Equal(100, levels);
    }
}
