/*
 * Turns each concrete class with ITestCases in the gallery's projects into one page for each of
 * its test cases. Pages finds the classes by reflection and closes the generic PagesOf over each,
 * because static interface members such as TestCases can be reached only through a type parameter.
 * Shown runs later, when a page asks for its content, and makes a new view each time.
 */
using System.Reflection;
using System.Text.RegularExpressions;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Views;

namespace Tavorin.Nimbrel.Gallery;

/// <summary>Every view of every project in each of its test cases.</summary>
internal sealed partial class TestCasePages : IGalleryPages
{
    private static readonly MethodInfo PagesOfView = typeof(TestCasePages).GetMethod(nameof(PagesOf), BindingFlags.NonPublic | BindingFlags.Static)!;

    public IEnumerable<GalleryPage> Pages =>
        from view in GalleryPages.Projects.SelectMany(project => project.GetTypes())
        where view.IsAssignableTo(typeof(ITestCases)) && view is { IsClass: true, IsAbstract: false }
        from page in (IEnumerable<GalleryPage>)PagesOfView.MakeGenericMethod(view).Invoke(null, null)!
        select page;

    private static IEnumerable<GalleryPage> PagesOf<TView>()
        where TView : ITestCases =>
        TView.TestCases.Select(testCase => ToolkitPages.Page($"{NameOf(typeof(TView))}/{testCase.Name}", () => Shown<TView>(testCase)));

    /// <summary>"ErrorDialogView" is "error-dialog".</summary>
    private static string NameOf(Type view) => Words().Replace(LastWord().Replace(view.Name, ""), "-").ToLowerInvariant();

    private static SceneObject Shown<TView>(TestCase testCase)
        where TView : ITestCases
    {
        // The stage is set before the view is made, so that the view can already rely on it. One
        // stage serves a whole assembly: the first class found counts, and without any the view is
        // made straight away.
        if (Array.Find(typeof(TView).Assembly.GetTypes(), type => type.IsClass && type.IsAssignableTo(typeof(IGalleryStage))) is { } stage)
            ((IGalleryStage)Activator.CreateInstance(stage)!).Set();
        // Without a sample from MakeSample the view is created by reflection, so it then needs a
        // public constructor without parameters.
        var made = TView.MakeSample()?.Object.Centred() ?? Made((Component)Activator.CreateInstance(typeof(TView))!);
        testCase.Show(made.Get<IDataView>()!);
        made.Get<View>()?.VisualShow();
        return made;
    }

    private static SceneObject Made(Component view) =>
        view is Screen screen ? screen.MakeObject() : new SceneObject(view.GetType().Name).Centred().Add(view).Object;

    /// <summary>
    /// Matches the empty place between a small and a capital letter, so nothing is lost:
    /// "ErrorDialog" becomes "Error-Dialog". Capitals in a row stay together, as in "HUDPanel",
    /// which ends as "hudpanel".
    /// </summary>
    [GeneratedRegex("(?<=[a-z])(?=[A-Z])")]
    private static partial Regex Words();

    [GeneratedRegex("View$")]
    private static partial Regex LastWord();
}
