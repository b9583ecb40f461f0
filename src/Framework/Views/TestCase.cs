namespace Tavorin.Nimbrel.Views;

/// <summary>A screen or widget that shows the data it is given.</summary>
public interface IDataView;

public interface IDataView<in T> : IDataView
{
    /// <summary>Sets the data, in place of all that was shown before.</summary>
    void SetData(T data);
}

public static class DataViewExtensions
{
    /// <summary>Sets the data, and returns the view: <c>screens.Open(() => new NewsView().Showing(news), ct)</c></summary>
    public static TView Showing<TView, T>(this TView view, T data)
        where TView : IDataView<T>
    {
        view.SetData(data);
        return view;
    }
}

/// <summary>Implemented by views that bring sample data: the gallery lists and draws each of them in all its test cases.</summary>
public interface ITestCases : IDataView
{
    static abstract IReadOnlyList<TestCase> TestCases { get; }

    /// <summary>Makes the view, if that takes more than its constructor. By default null.</summary>
    static virtual IScenePart? MakeSample() => null;
}

/// <summary>Sample data for one state of a view, named in lower case.</summary>
public abstract record TestCase(string Name)
{
    internal abstract void Show(IDataView view);
}

public sealed record TestCase<T>(string Name, T Data) : TestCase(Name)
{
    internal override void Show(IDataView view) => ((IDataView<T>)view).SetData(Data);
}

/// <summary>A test case whose data contains texts, or times. It is made later, when there is a language and a clock.</summary>
public sealed record TextTestCase<T>(string Name, Func<T> Make) : TestCase(Name)
{
    internal override void Show(IDataView view) => ((IDataView<T>)view).SetData(Make());
}
