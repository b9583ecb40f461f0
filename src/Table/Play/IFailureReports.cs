namespace Tavorin.Zorvik.Table.Play;

/// <summary>Tells the developers of games that broke on a device. They never see its log.</summary>
public interface IFailureReports
{
    void SendClientException(Exception e);
}
