namespace Tavorin.Nimbrel.Gallery;

/// <summary>
/// Implemented once in a project whose views find something in the container, such as pictures of people. The gallery calls it before it
/// shows one of that project's test cases.
/// </summary>
public interface IGalleryStage
{
    void Set();
}
