namespace Tavorin.Nimbrel.Engine.Storage;

/// <summary>Writes files in one step: a reader finds the old content or the new one, never a part of it.</summary>
public static class WholeFile
{
    public static void Write(string path, ReadOnlySpan<byte> content)
    {
        var beside = path + ".new";
        try
        {
            File.WriteAllBytes(beside, content);
            File.Move(beside, path, overwrite: true);
        }
        finally
        {
            File.Delete(beside);
        }
    }
}
