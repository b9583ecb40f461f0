using System.Numerics;
using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>A corner of a mesh: its place seen from the pivot, y upward; its colour; its place in the picture, from 0 to 1, y upward.</summary>
public readonly record struct Vertex(Vector2 Place, Color Color, Vector2 Texture = default);

/// <summary>What a <see cref="MeshGraphic"/> is made of. Triangles may wind either way.</summary>
public sealed class Mesh
{
    public List<Vertex> Vertices { get; } = [];

    /// <summary>The numbers of the vertices, three for each triangle.</summary>
    public List<ushort> Triangles { get; } = [];

    public void Add(Vertex vertex) => Vertices.Add(vertex);

    public void AddTriangle(int a, int b, int c) => Triangles.AddRange([(ushort)a, (ushort)b, (ushort)c]);
}

/// <summary>An element of any shape. It is asked for its mesh again when its size, colour or picture has changed.</summary>
public abstract class MeshGraphic : Graphic
{
    private SKVertices? vertices;
    private SKShader? texture;
    private (Vector2 Size, Color Color, Picture? Picture) drawnFor;

    public Picture? Picture { get; set => Set(ref field, value); }

    /// <summary>Builds the mesh for the current size, colour and picture.</summary>
    public Mesh BuildMesh()
    {
        var mesh = new Mesh();
        Fill(mesh);
        return mesh;
    }

    protected abstract void Fill(Mesh mesh);

    /// <summary>Sets a field that the shape depends on.</summary>
    protected void Reshape<T>(ref T field, T value)
    {
        drawnFor = default;
        Set(ref field, value);
    }

    protected internal override void Draw(Painter painter, SKRect box)
    {
        var now = (Object.Size, Color, Picture);
        if (vertices is null || drawnFor != now)
        {
            Forget();
            Prepare(BuildMesh());
            drawnFor = now;
        }
        var paint = painter.Fill(Color.White);
        paint.Shader = texture;
        painter.Canvas.DrawVertices(vertices!, SKBlendMode.Modulate, paint);
    }

    protected override void Destroyed() => Forget();

    private void Prepare(Mesh mesh)
    {
        var size = new Vector2(Picture?.Width ?? 0, Picture?.Height ?? 0);
        vertices = SKVertices.CreateCopy(
            SKVertexMode.Triangles,
            [.. mesh.Vertices.Select(vertex => new SKPoint(vertex.Place.X, -vertex.Place.Y))],
            [.. mesh.Vertices.Select(vertex => new SKPoint(vertex.Texture.X * size.X, (1 - vertex.Texture.Y) * size.Y))],
            [.. mesh.Vertices.Select(vertex => (SKColor)new SKColorF(vertex.Color.R, vertex.Color.G, vertex.Color.B, vertex.Color.A))],
            [.. mesh.Triangles]);
        texture = Picture?.Image.ToShader(SKShaderTileMode.Clamp, SKShaderTileMode.Clamp, new SKSamplingOptions(SKFilterMode.Linear));
    }

    private void Forget()
    {
        vertices?.Dispose();
        texture?.Dispose();
        (vertices, texture) = (null, null);
    }
}
