namespace Tavorin.Nimbrel.Gallery;

/// <summary>
/// Registers what a project's views look up in the container, such as pictures of people. A project has one such
/// class at most. The gallery calls it before it shows one of the project's test cases.
/// </summary>
public interface IGalleryStage
{
    void Set();
}
