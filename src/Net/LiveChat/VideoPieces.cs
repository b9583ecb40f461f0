using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>
/// Cuts the pictures of a camera into pieces, and joins those of another user. Nothing waits for a lost piece: with the first piece of a newer
/// picture, an incomplete one is thrown away.
/// </summary>
internal sealed class VideoPieces
{
    private byte[]?[] pieces = [];
    private int number;
    private int missing;

    public static IEnumerable<VideoPieceMessage> Cut(int number, byte[] picture)
    {
        var pieces = picture.Chunk(VideoPieceMessage.LargestData).ToList();
        return pieces.Select((data, i) => new VideoPieceMessage(0, number, (byte)i, (byte)pieces.Count, data));
    }

    /// <summary>Takes a piece, and answers with the picture if it was the last one that was missing.</summary>
    public byte[]? Add(VideoPieceMessage piece)
    {
        // The difference stays right when the numbers begin anew.
        if (pieces.Length == 0 || unchecked(piece.Number - number) > 0)
            (number, pieces, missing) = (piece.Number, new byte[piece.Pieces][], piece.Pieces);
        if (piece.Number != number || piece.Piece >= pieces.Length || pieces[piece.Piece] is not null || piece.Data is null)
            return null;
        pieces[piece.Piece] = piece.Data;
        return --missing > 0 ? null : [.. pieces.SelectMany(data => data!)];
    }
}
