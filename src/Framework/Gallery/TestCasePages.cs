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
        if (Array.Find(view.Assembly.GetTypes(), type => type.IsClass && type.IsAssignableTo(typeof(IGalleryStage))) is { } stage)
            ((IGalleryStage)Activator.CreateInstance(stage)!).Set();
        var component = (Component)Activator.CreateInstance(view)!;
        var made = component is Screen screen ? screen.MakeObject() : new SceneObject(view.Name).Centred().Add(component).Object;
        testCase.Show(made.Get<IDataView>()!);
        made.Get<View>()?.VisualShow();
        return made;
    }

    [GeneratedRegex("(?<=[a-z])(?=[A-Z])")]
    private static partial Regex Words();

    [GeneratedRegex("View$")]
    private static partial Regex LastWord();
}
