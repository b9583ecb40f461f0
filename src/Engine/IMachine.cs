namespace Tavorin.Nimbrel.Engine;

/// <summary>What the person's machine offers beside the picture, the pointer, the keys and the sound.</summary>
public interface IMachine
{
    string Clipboard { get; set; }

    /// <summary>Opens a web page or a letter in the program the person uses for it. Answers whether that went well.</summary>
    bool OpenLink(string link);

    /// <summary>Lets the person choose a file with one of the given endings ("png"); null when they did not.</summary>
    Task<string?> ChooseFile(string kind, params string[] endings);
}

/// <summary>A machine that only notes what it was asked for: that of tests, pictures and the game server.</summary>
public sealed class ManualMachine : IMachine
{
    public string Clipboard { get; set; } = "";

    public List<string> OpenedLinks { get; } = [];

    /// <summary>The file that will be chosen.</summary>
    public string? File { get; set; }

    public bool OpenLink(string link)
    {
        OpenedLinks.Add(link);
        return true;
    }

    public Task<string?> ChooseFile(string kind, params string[] endings) => Task.FromResult(File);
}
