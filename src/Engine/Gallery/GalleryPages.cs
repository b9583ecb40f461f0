using System.Reflection;

namespace Tavorin.Nimbrel.Engine.Gallery;

/// <summary>Finds the pages of all projects that lie beside the running program.</summary>
public static class GalleryPages
{
    /// <summary>The libraries' files begin with the name of their maker, the app's with that of the product.</summary>
    private static readonly string[] Names = ["Tavorin.*.dll", "zorvik.dll"];

    public static IEnumerable<Assembly> Projects => Names.SelectMany(name => Directory.EnumerateFiles(AppContext.BaseDirectory, name))
        .Select(file => Assembly.Load(Path.GetFileNameWithoutExtension(file)));

    public static IReadOnlyList<GalleryPage> FindAll() =>
        [.. Projects.SelectMany(Of).OrderBy(page => page.Name, StringComparer.Ordinal)];

    public static IEnumerable<GalleryPage> Of(Assembly assembly) => assembly.GetTypes()
        .Where(type => type is { IsClass: true, IsAbstract: false } && type.IsAssignableTo(typeof(IGalleryPages)))
        .SelectMany(type => ((IGalleryPages)Activator.CreateInstance(type, nonPublic: true)!).Pages);
}
