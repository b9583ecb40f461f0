using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.UI.RichText;

namespace Tavorin.Zorvik.App.Accounts;

/// <summary>The app's legal texts, in the markup of labels.</summary>
public interface ILegalProvider
{
    string GetEula();

    string GetPrivacy();

    string GetCaoo();

    /// <summary>Frees the memory of the legal texts. They are loaded again when they are needed.</summary>
    void Release();
}

/// <summary>The legal texts in Markdown.</summary>
public sealed record LegalStore(string Eula, string PrivacyPolicy, string Caoo)
{
    /// <summary>Reads the texts that come with the app.</summary>
    public static LegalStore Load() => new(Read("eula"), Read("privacy_policy"), Read("caoo"));

    private static string Read(string name) => Packaged.Text($"legal/{name}.md");
}

/// <summary>Keeps the legal texts in memory until they are released.</summary>
public sealed class LocalLegalProvider(Func<LegalStore> load) : ILegalProvider
{
    private LegalStore? store;

    private LegalStore Store => store ??= load();

    public string GetEula() => MarkdownRenderer.RenderToRichText(Store.Eula);

    public string GetPrivacy() => MarkdownRenderer.RenderToRichText(Store.PrivacyPolicy);

    public string GetCaoo() => MarkdownRenderer.RenderToRichText(Store.Caoo);

    public void Release() => store = null;
}
