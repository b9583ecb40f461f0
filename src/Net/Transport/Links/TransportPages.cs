/*
 * Offers the gallery one page that opens the debug panel over a table with made-up figures, so
 * that it can be viewed without any connection.
 */
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Zorvik.Net.Transport.Links;

internal sealed class TransportPages : IGalleryPages
{
    /// <summary>
    /// Shared by the sample lines of server and client.
    /// </summary>
    private const string Queues = "  SendQueue: 3\n  ReceiveQueue: 0\n  SendBuffer: 12\n  ReceiveBuffer: 1";

    public IEnumerable<GalleryPage> Pages =>
    [
        new("network/debug-panel", root =>
        {
            new SceneObject("table", root).Fill().Add(new Box { Fill = Theme.Felt });
            KcpDebugPanel.Open(
                root, () => [("SERVER", $"  connections: 4\n{Queues}"), ("CLIENT", $"{Queues}\n  Ping: 48\n  Health: 9.3/10")]);
        }),
    ];
}
