using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.UI.Layouts;
using Tavorin.Nimbrel.UI.RichText;
using Tavorin.Nimbrel.Util;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.App.Content;

/// <summary>A part of a screen that shows a picture or a text from the backend. It is loaded only when <see cref="Load"/> is called.</summary>
public interface IMediaAsset
{
    void SetData(string? url, long size);

    Task Load();

    void Cleanup();
}

/// <summary>Shows a picture from the backend in the <see cref="Image"/> of its scene object.</summary>
public sealed class SpriteMediaAsset : Component, IMediaAsset
{
    private AssetData? asset;

    /// <summary>The picture that <see cref="Load"/> has fetched. Any other picture in the image belongs to the screen.</summary>
    private Picture? loaded;

    private Image Image => Object.Get<Image>()!;

    public void SetData(AssetData? newAsset) => asset = newAsset;

    public void SetData(string? url, long size) => SetData(new AssetData(0, url, size));

    public async Task Load()
    {
        var wanted = asset;
        if (string.IsNullOrEmpty(wanted?.Url))
            return;
        var picture = await DI.Get<MediaAssetManager>().GetMediaAssetSprite(wanted);
        // The screen may have set another picture while this one was fetched.
        if (!IsAlive || wanted != asset)
        {
            picture?.Dispose();
            return;
        }
        Cleanup();
        Image.Picture = loaded = picture;
        if (picture is not null)
            Object.Get<VideoFrameAspectRatio>()?.AspectRatio = picture.AspectRatio();
    }

    public void Cleanup()
    {
        if (loaded is null)
            return;
        if (Image.Picture == loaded)
            Image.Picture = null;
        loaded.Dispose();
        loaded = null;
    }

    protected override void Destroyed() => loaded?.Dispose();
}

/// <summary>Shows a text from the backend, which may be Markdown, in the <see cref="Label"/> of its scene object.</summary>
public sealed class TextMediaAsset : Component, IMediaAsset
{
    private AssetData? asset;

    public void SetData(AssetData? newAsset) => asset = newAsset;

    public void SetData(string? url, long size) => SetData(new AssetData(0, url, size));

    /// <summary>Fails if the text can't be fetched. The label then keeps its last one.</summary>
    public async Task Load()
    {
        var wanted = asset;
        if (string.IsNullOrEmpty(wanted?.Url))
            return;
        var text = await DI.Get<MediaAssetManager>().GetMediaAssetTextAsset(wanted)
            ?? throw new InvalidOperationException($"There is no text at {wanted.Url}.");
        if (IsAlive && wanted == asset)
            Object.Get<Label>()!.Text = MarkdownRenderer.RenderToRichText(text[..Math.Min(text.Length, Label.LongestText)]);
    }

    public void Cleanup()
    {
    }
}
