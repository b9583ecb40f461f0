using System.Text.RegularExpressions;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Views;

namespace Tavorin.Nimbrel.Gallery;

/// <summary>Every view of every project in each of its test cases.</summary>
internal sealed partial class TestCasePages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
        from view in GalleryPages.Projects.SelectMany(project => project.GetTypes())
        where view.IsAssignableTo(typeof(ITestCases)) && view is { IsClass: true, IsAbstract: false }
        from testCase in (IReadOnlyList<TestCase>)view.GetProperty(nameof(ITestCases.TestCases))!.GetValue(null)!
        select ToolkitPages.Page($"{NameOf(view)}/{testCase.Name}", () => Shown(view, testCase));

    /// <summary>"ErrorDialogView" is "error-dialog".</summary>
    private static string NameOf(Type view) => Words().Replace(LastWord().Replace(view.Name, ""), "-").ToLowerInvariant();

    private static SceneObject Shown(Type view, TestCase testCase)
    {
        var made = Screen.TemplateOf(view) is { } template ? SceneObject.Make(template) : WithComponent(view);
        testCase.Show(made.Get<IDataView>()!);
        made.Get<View>()?.VisualShow();
        return made;
    }

    private static SceneObject WithComponent(Type view)
    {
        var part = new SceneObject(view.Name);
        part.Add((Component)Activator.CreateInstance(view)!);
        return part.Centred();
    }

    [GeneratedRegex("(?<=[a-z])(?=[A-Z])")]
    private static partial Regex Words();

    [GeneratedRegex("View$")]
    private static partial Regex LastWord();
}
