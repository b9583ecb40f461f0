namespace Tavorin.Nimbrel.Engine.Gallery;

/// <summary>
/// Implemented by classes that show a project's own screens and widgets in their named states.
/// The gallery finds each of them by itself and makes one instance, so they need a constructor without parameters.
/// </summary>
public interface IGalleryPages
{
    IEnumerable<GalleryPage> Pages { get; }
}
