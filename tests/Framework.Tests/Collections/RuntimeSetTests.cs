/*
 * Checks that a RuntimeSet reports each real change with the item's place, with and without
 * duplicates.
 */
using Tavorin.Nimbrel.Collections;

namespace Tavorin.Nimbrel.Tests.Collections;

public sealed class RuntimeSetTests
{
    [Theory]
    [InlineData(false, "+a0 +b1 -a0 -b0 clear")]
    [InlineData(true, "+a0 +b1 +a2 -a0 -a1 -b0 clear")]
    public void A_set_reports_added_and_removed_items_with_their_places(bool allowDuplicates, string told)
    {
        var set = new RuntimeSet<string> { AllowDuplicates = allowDuplicates };
        var events = new List<string>();
        set.OnAdd += (item, index) => events.Add($"+{item}{index}");
        set.OnRemove += (item, index) => events.Add($"-{item}{index}");
        set.OnClear += () => events.Add("clear");

        // With duplicates, a b a loses its first a and becomes b a, so place 2 is out of range and
        // reports nothing. Removing from the empty set is silent too, yet Clear still reports.
        set.Add("a");
        set.Add("b");
        set.Add("a");
        set.Remove("a");
        set.Remove("nobody");
        set.RemoveAt(2);
        set.RemoveLast();
        set.RemoveFirst();
        set.RemoveFirst();
        set.Clear();
        Assert.Equal(told, string.Join(' ', events));
    }
}
