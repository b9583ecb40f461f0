using SkiaSharp;
using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>
/// A small program in Skia's shading language that gives each place of an element its colour. It declares its values as <c>uniform float</c> or,
/// for colours, as <c>uniform half4</c>. If it declares <c>uniform float2 size</c>, that is the element's size.
/// </summary>
public sealed class Material : IDisposable
{
    private readonly SKRuntimeEffect effect;

    /// <exception cref="ArgumentException">The program has a mistake, which the message names.</exception>
    public Material(string program) =>
        effect = SKRuntimeEffect.CreateShader(program, out var mistake) ?? throw new ArgumentException(mistake, nameof(program));

    public void Dispose() => effect.Dispose();

    internal SKShader MakeShader(SKRect box, IReadOnlyDictionary<string, float> numbers, IReadOnlyDictionary<string, Color> colors)
    {
        using var uniforms = new SKRuntimeEffectUniforms(effect);
        if (uniforms.Contains("size"))
            uniforms["size"] = box.Size;
        foreach (var (name, value) in numbers)
            uniforms[name] = value;
        // Skia mixes colours whose parts are multiplied with their opacity.
        foreach (var (name, value) in colors)
            uniforms[name] = new[] { value.R * value.A, value.G * value.A, value.B * value.A, value.A };
        using var children = new SKRuntimeEffectChildren(effect);
        return effect.ToShader(uniforms, children, SKMatrix.CreateTranslation(box.Left, box.Top));
    }
}

/// <summary>Fills its rectangle with a material. Each element has values of its own, also if several share the material.</summary>
public sealed class MaterialPicture(Material material) : Graphic
{
    private readonly Dictionary<string, float> numbers = [];
    private readonly Dictionary<string, Color> colors = [];
    private SKShader? shader;
    private (int Version, SKRect Box) shaderFor;

    /// <summary>A value of the material as a property that a tween can change.</summary>
    public static Property<MaterialPicture, float> NumberNamed(string name) =>
        new(picture => picture.numbers.GetValueOrDefault(name), (picture, to) => picture.Set(picture.numbers, name, to));

    /// <inheritdoc cref="NumberNamed"/>
    public static Property<MaterialPicture, Color> ColorNamed(string name) =>
        new(picture => picture.colors.GetValueOrDefault(name), (picture, to) => picture.Set(picture.colors, name, to));

    protected internal override SKRect Reach(SKRect box) => box;

    protected internal override void Draw(Painter painter, SKRect box)
    {
        if (shaderFor != (Version, box) || shader is null)
        {
            shader?.Dispose();
            shader = material.MakeShader(box, numbers, colors);
            shaderFor = (Version, box);
        }
        var paint = painter.Tinted(Color);
        paint.Shader = shader;
        painter.Canvas.DrawRect(box, paint);
    }

    protected override void Destroyed() => shader?.Dispose();

    private void Set<T>(Dictionary<string, T> values, string name, T value)
    {
        values[name] = value;
        Redraw();
    }
}
