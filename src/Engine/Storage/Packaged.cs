using System.Collections.Immutable;
using System.Reflection;

namespace Tavorin.Nimbrel.Engine.Storage;

/// <summary>
/// Files that are part of the program. Each project packages all files of its folder "Packaged", and registers itself.
/// If two projects have a file of the same name, the one registered last wins.
/// </summary>
public static class Packaged
{
    private static ImmutableList<Assembly> assemblies = [];

    public static void Register(Assembly assembly) =>
        ImmutableInterlocked.Update(ref assemblies, known => known.Remove(assembly).Insert(0, assembly));

    public static bool Has(string name) => Find(name) is not null;

    public static Stream Open(string name) => Find(name)?.GetManifestResourceStream(name)
        ?? throw new FileNotFoundException($"The program has no packaged file \"{name}\".", name);

    public static byte[] Bytes(string name)
    {
        using var file = Open(name);
        var bytes = new byte[file.Length];
        file.ReadExactly(bytes);
        return bytes;
    }

    public static string Text(string name)
    {
        using var reader = new StreamReader(Open(name));
        return reader.ReadToEnd();
    }

    private static Assembly? Find(string name) => assemblies.Find(assembly => assembly.GetManifestResourceInfo(name) is not null);
}
