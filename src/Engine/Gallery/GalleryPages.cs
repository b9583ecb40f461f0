using System.Reflection;

namespace Tavorin.Nimbrel.Engine.Gallery;

/// <summary>Finds the pages of all projects that lie beside the running program.</summary>
public static class GalleryPages
{
    public static IEnumerable<Assembly> Projects => Directory.EnumerateFiles(AppContext.BaseDirectory, "Tavorin.*.dll")
        .Select(file => Assembly.Load(Path.GetFileNameWithoutExtension(file)));

    public static IReadOnlyList<GalleryPage> FindAll() =>
        [.. Projects.SelectMany(Of).OrderBy(page => page.Name, StringComparer.Ordinal)];

    public static IEnumerable<GalleryPage> Of(Assembly assembly) => assembly.GetTypes()
        .Where(type => type is { IsClass: true, IsAbstract: false } && type.IsAssignableTo(typeof(IGalleryPages)))
        .SelectMany(type => ((IGalleryPages)Activator.CreateInstance(type, nonPublic: true)!).Pages);
}
