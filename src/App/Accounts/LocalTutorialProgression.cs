namespace Tavorin.Zorvik.App.Accounts;

/// <summary>The stages of the guided tour that the signed-in user has finished.</summary>
public interface ITutorialProgression
{
    bool GetTutorialFinished(IReadOnlyCollection<string> allStages);

    void CompleteStage(string stageId);

    void CompleteAll(IEnumerable<string> allStages);

    /// <summary>Deletes the saved progress. The tour starts again the next time that the progress is read.</summary>
    void Reset();

    bool HasCompleted(string stageId);

    void OverWrite(IEnumerable<string> allStages);
}

/// <summary>Keeps the progress on this device, in a file that all its users share.</summary>
/// <exception cref="IOException">The file can't be written.</exception>
public sealed class LocalTutorialProgression : ITutorialProgression
{
    private readonly Persistence<List<Progression>> file;
    private readonly string userHash;
    private readonly List<Progression> progressions;
    private readonly List<string> savedStages;

    public LocalTutorialProgression(string saveFilePath, string userHash)
    {
        this.userHash = userHash;
        file = new(saveFilePath, "1");
        progressions = file.Load() ?? [];
        progressions.RemoveAll(one => one is null);
        savedStages = progressions.Find(IsOwn)?.Stages ?? [];
        Save(savedStages);
    }

    public bool GetTutorialFinished(IReadOnlyCollection<string> allStages) => allStages.All(savedStages.Contains);

    public bool HasCompleted(string stageId) => savedStages.Contains(stageId);

    public void CompleteStage(string stageId) => CompleteAll([stageId]);

    public void CompleteAll(IEnumerable<string> allStages)
    {
        savedStages.AddRange(allStages.Except(savedStages).ToList());
        Save(savedStages);
    }

    public void OverWrite(IEnumerable<string> allStages)
    {
        List<string> stages = [.. allStages];
        savedStages.Clear();
        savedStages.AddRange(stages);
        Save(savedStages);
    }

    public void Reset() => Save(null);

    private bool IsOwn(Progression one) => one.UserHash == userHash;

    private void Save(List<string>? stages)
    {
        var own = new Progression(userHash, stages);
        var place = progressions.FindIndex(IsOwn);
        if (place < 0)
            progressions.Add(own);
        else
            progressions[place] = own;
        file.Save(progressions);
    }

    private sealed record Progression(string? UserHash, List<string>? Stages);
}
