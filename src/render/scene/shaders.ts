/*
 * Builds the GLSL text of the mesh programs and of the sheet program, and starts their linking. A
 * mesh kind becomes a few defines, which stand before one vertex body and one fragment body shared
 * by all kinds, so the preprocessor cuts each program out of the same text. startLink hands a pair
 * of texts to the driver and returns without asking how it went; Programs looks at the result
 * later and fills in the uniforms. commonSources gives the same heads and bodies unjoined, and a
 * head has to come before its body there too.
 */
import { MAX_DASHES } from '../lines/dashes.ts'
import type { MeshKind } from '../meshes/mesh.ts'
import { PIECES_PER_ROW } from '../meshes/pieces.ts'

/**
 * GLSL takes the version line only as the very first thing, so the templates put this straight
 * after the opening backtick. Fragment shaders have no default precision for floats and a lower
 * one for integers, while the packed words below need all 32 bits.
 */
const VERSION = '#version 300 es\nprecision highp float;\nprecision highp int;\n'

/** One block for all programs, written once in a pass. */
const VIEW = `
layout(std140) uniform View {
  vec2 uPixel;    // clip space units a device pixel
  float uScale;   // device pixels a drawing unit
  float uWeight;  // device pixels a pixel of line width
  mat2 uTurn;     // rotation and mirroring of the view
  int uStep;      // zoom step
  int uPass;      // 0 opaque pieces, 1 translucent ones, 2 both
  int uCrisp;     // level lines are level on the screen too
  ivec2 uLevels;  // depth levels that are shown
  vec4 uFade;     // the background, and how much of it is mixed in
};
`

/**
 * Names tested by the bodies. An area and a line get the same program text. With VEIL a piece
 * shows while uStep is below its size, and without VEIL or WIDE from that step on: size 5 shows a
 * veil up to step 4 and an area from step 5. With WIDE the same bits are a line width in quarters.
 */
const features: Record<MeshKind, string[]> = {
  area: [],
  line: [],
  veil: ['VEIL'],
  wide: ['WIDE'],
  dash: ['DASH'],
  wideDash: ['WIDE', 'DASH'],
  gradient: ['SHADED'],
  picture: ['PICTURE'],
}
/**
 * A directive ends with its line, hence the newline after each: wideDash gives two lines, WIDE and
 * DASH, and line gives an empty text.
 */
const defines = (kind: MeshKind) => features[kind].map((name) => `#define ${name}\n`).join('')

/** Where the words of a vertex go; the same for all programs, so that a mesh needs no program to be set up. */
export const attributes = {
  position: 0,
  piece: 1,
  offset: 2,
  way: 3,
  pattern: 4,
  place: 5,
  colors: 6,
  fine: 7,
} as const

/**
 * The defines must precede the body that tests them. Both stages get the View block from here,
 * because linking fails if their declarations of it differ.
 */
const head = (kind: MeshKind) => `${VERSION}${defines(kind)}${VIEW}`

/**
 * The second word of a piece holds its level in bits 0 to 21, its size in 22 to 29, a hiding bit
 * in 30 and its pass in 31; the first is the colour, and must exceed 0xffffff, so alpha zero hides
 * too. Hidden vertices all go to one point outside clip space. Higher levels are nearer: level 0
 * has depth 1 - 2^-21, the last one -1. A crisp width of size 6 at weight 1 is 1.5, rounded to 2,
 * with its middle between pixels; size 4 gives 1, centred on a pixel. The locations must agree
 * with attributes.
 */
const vertexBody = `
layout(location = 0) in ivec2 aPosition;
layout(location = 1) in uint aPiece;
layout(location = 7) in uvec2 aFine;
uniform highp usampler2D uPieces;
uniform ivec4 uNear;   // a point of the mesh close to the middle of the view, and its fine part
uniform vec2 uAt;      // where it is shown
uniform mat2 uLinear;  // from units of the mesh to device pixels
uniform vec2 uShift;   // device pixels
flat out vec4 vColor;
#ifdef WIDE
layout(location = 2) in ivec2 aOffset;
#endif
#ifdef DASH
layout(location = 3) in float aWay;
layout(location = 4) in uint aPattern;
out float vWay;
flat out uint vPattern;
flat out float vDot;
#endif
#if defined(SHADED) || defined(PICTURE)
layout(location = 5) in vec2 aPlace;
out vec2 vPlace;
#endif
#ifdef SHADED
layout(location = 6) in uint aColors;
flat out uint vColors;
#endif

vec4 colorOf(uint bytes) {
  return vec4((uvec4(bytes) >> uvec4(0, 8, 16, 24)) & 255u) / 255.0;
}

/** From a line at 45° to the next one through the middles of pixels. Halves are common, and both ends must agree. */
vec2 toMiddles(vec2 pixel, vec2 across) {
  vec2 normal = round(uTurn * across);
  float place = dot(pixel, normal);
  return 0.5 * (floor(place + 0.497) - place) * normal;
}

void main() {
  uint piece = aPiece & 0xffffffu;
  uvec2 look = texelFetch(uPieces, ivec2(piece % ${PIECES_PER_ROW}u, piece / ${PIECES_PER_ROW}u), 0).xy;
  int size = int((look.y >> 22) & 255u);
  int level = int(look.y & 0x3fffffu);
  bool shown = (look.y & 0x40000000u) == 0u && look.x > 0xffffffu && (uPass == 2 || int(look.y >> 31) == uPass)
    && level >= uLevels.x && level < uLevels.y;
#if defined(VEIL)
  shown = shown && uStep < size;
#elif !defined(WIDE)
  shown = shown && uStep >= size;
#endif
  if (!shown) {
    gl_Position = vec4(2.0, 2.0, 2.0, 1.0);
    return;
  }
  // The difference of whole numbers is exact, however far from the origin the drawing lies.
  vec2 pixel = uLinear * (vec2(aPosition - uNear.xy) * 65536.0 + vec2(ivec2(aFine) - uNear.zw)) + uAt;
  bool crisp = uCrisp == 1 && (aPiece & 0x1000000u) != 0u;
#ifdef WIDE
  float width = float(size) * 0.25 * uWeight;
  if (crisp) {
    width = max(1.0, floor(width + 0.5));
    float middle = mod(width, 2.0) * 0.5;
    pixel = floor(pixel - middle + 0.5) + middle;
  }
  pixel += uTurn * vec2(aOffset) * (width * 0.5 / 8192.0);
#else
  if (crisp) pixel = floor(pixel) + 0.5;
  else if (uCrisp == 1 && (aPiece & 0x6000000u) != 0u) {
    if ((aPiece & 0x2000000u) != 0u) pixel += toMiddles(pixel, vec2(-1.0, 1.0));
    if ((aPiece & 0x4000000u) != 0u) pixel += toMiddles(pixel, vec2(1.0, 1.0));
    // Places that the rasteriser knows exactly.
    pixel = round(pixel * 8.0) * 0.125 + 0.01;
  }
  pixel += uShift;
#endif
  vColor = colorOf(look.x);
#ifdef DASH
  vWay = aWay;
  vPattern = aPattern;
#ifdef WIDE
  vDot = max(1.0, 0.5 * width);
#else
  vDot = 1.0;
#endif
#endif
#if defined(SHADED) || defined(PICTURE)
  vPlace = aPlace;
#endif
#ifdef SHADED
  vColors = aColors;
#endif
  // Two of 2^22 levels differ by four steps of a 24-bit depth buffer.
  float depth = 1.0 - float(level + 1) * exp2(-21.0);
  gl_Position = vec4(pixel * uPixel + vec2(-1.0, 1.0), depth, 1.0);
}
`

/**
 * Colours leave here multiplied by their alpha. In dashed, fwidth comes before any return, since
 * derivatives need all pixels on the same path. Row 0 is a solid line, and so is a period under 4
 * device pixels. A dash from 0 to 0.1 with a period of 10 is widened to a reach of 1 pixel, so it
 * spans -0.05 to 0.15; at t = 0.98 the turn of -1 finds it, 0.03 inside. A gradient runs from the
 * centre of the first texel to that of the last, so its ends aren't blended with anything.
 */
const fragmentBody = `
flat in vec4 vColor;
out vec4 outColor;
#ifdef DASH
in float vWay;
flat in uint vPattern;
flat in float vDot;  // half the length of a dot in device pixels
uniform highp sampler2D uDashes;

/** How much of the pixel lies within a dash. */
float dashed() {
  float pixel = max(fwidth(vWay), 1e-9);
  int row = int(vPattern >> 16);
  if (row == 0) return 1.0;
  float period = exp2(float(vPattern & 0xffffu) / 256.0 - 128.0) * uScale;
  if (period < 4.0) return 1.0;
  float t = fract(vWay);
  float inside = -1.0;
  for (int i = 0; i < ${MAX_DASHES}; i++) {
    vec2 dash = texelFetch(uDashes, ivec2(i, row), 0).xy;
    if (dash.x > 1.5) break;
    // Dots are as long as the line is wide, unless they would fill their gap; all have two pixels at least.
    float longest = 0.5 * abs(dash.y - dash.x) * period;
    float reach = dash.y > dash.x ? max(1.0, longest) : min(clamp(longest, 1.0, vDot), 0.25 * period);
    vec2 span = 0.5 * (dash.x + dash.y) + vec2(-reach, reach) / period;
    // The first dash of the next pattern and the last one of the pattern before may reach into this one.
    for (float turn = -1.0; turn <= 1.0; turn++) inside = max(inside, min(t + turn - span.x, span.y - t - turn));
  }
  return clamp(inside / pixel + 0.5, 0.0, 1.0);
}
#endif
#if defined(SHADED) || defined(PICTURE)
in vec2 vPlace;
#endif
#ifdef SHADED
flat in uint vColors;  // which row of colours; how they lie
uniform sampler2D uGradients;

/** 0 where the first colour is, 1 where the last is. */
float shade(int kind) {
  float r = length(vPlace) / 1.41421356;
  if (kind == 0) return vPlace.x * 0.5 + 0.5;
  if (kind == 1) return 1.0 - abs(vPlace.x);
  if (kind == 2) return abs(vPlace.x);
  if (kind == 3) return 1.0 - r;
  if (kind == 4) return r;
  float low = length(vPlace + vec2(0.0, 1.0)) / 2.23606798;
  if (kind == 5) return 1.0 - low;
  if (kind == 6) return low;
  float bow = clamp((vPlace.y + 1.0) * 0.5 + vPlace.x * vPlace.x * 0.25, 0.0, 1.0);
  return kind == 7 ? 1.0 - bow : bow;
}
#endif
#ifdef PICTURE
uniform sampler2D uPicture;
#endif

void main() {
#ifdef DASH
  float part = dashed();
#ifndef WIDE
  // Thin lines keep to whole pixels.
  part = step(0.5, part);
#endif
  if (part == 0.0) discard;
#endif
  vec4 color = vColor;
#ifdef SHADED
  vec2 size = vec2(textureSize(uGradients, 0));
  float along = clamp(shade(int(vColors >> 24)), 0.0, 1.0) * (size.x - 1.0) + 0.5;
  vec4 others = texture(uGradients, vec2(along, float(vColors & 0xffffffu) + 0.5) / size);
  color.rgb = color.rgb * others.a + others.rgb;
#endif
  outColor = vec4(mix(color.rgb, uFade.rgb, uFade.a) * color.a, color.a);
#if defined(WIDE) && defined(DASH)
  // Opaque pieces are mixed sample by sample, by what stands as their alpha.
  if (uPass == 0) outColor.a = part;
  else outColor *= part;
#endif
#ifdef PICTURE
  vec4 texel = texture(uPicture, vPlace);
  if (texel.a == 0.0) discard;
  // Pictures are white by themselves; another colour highlights them.
  float share = color.rgb == vec3(1.0) ? 0.0 : 0.4;
  vec3 seen = mix(texel.rgb, color.rgb * texel.a, share);
  outColor = vec4(mix(seen, uFade.rgb * texel.a, uFade.a), texel.a) * color.a;
#endif
}
`

/** A texture laid over the canvas; two columns and an offset take its unit square, y up, to clip space. */
export const sheetVertexShader = `${VERSION}
uniform mat2 uAcross;
uniform vec2 uCorner;
out vec2 vPlace;
void main() {
  vPlace = vec2(gl_VertexID & 1, gl_VertexID >> 1);
  gl_Position = vec4(uAcross * vPlace + uCorner, 0.0, 1.0);
}
`
/**
 * Passes the texel on unchanged, without the View block or its fade. vPlace comes from the vertex
 * number alone: 0 to 3 give (0,0), (1,0), (0,1) and (1,1), so no vertex buffer is read.
 */
export const sheetFragmentShader = `${VERSION}
uniform sampler2D uPicture;
in vec2 vPlace;
out vec4 outColor;
void main() {
  outColor = texture(uPicture, vPlace);
}
`

/**
 * Link both stages from the same kind: an input such as vWay exists in the fragment shader only
 * under DASH, and needs the output that the vertex shader declares under the same name.
 */
export const vertexShader = (kind: MeshKind) => head(kind) + vertexBody
export const fragmentShader = (kind: MeshKind) => head(kind) + fragmentBody

/** Built from the start, side by side, so that the first stroke of the pen doesn't wait for its shader. */
export const COMMON_KINDS = ['line', 'area', 'wide', 'dash', 'veil', 'wideDash'] as const satisfies MeshKind[]

/** The same in pieces, for a page that builds its programs before it has anything else. */
export const commonSources = {
  heads: COMMON_KINDS.map((kind) => ({ kind, head: head(kind) })),
  vertex: vertexBody,
  fragment: fragmentBody,
  sheet: [sheetVertexShader, sheetFragmentShader],
} as const

/** Begins to build a program; asking for its state at once would make the page wait. The head of a page has it as text. */
export function startLink(gl: WebGL2RenderingContext, vertex: string, fragment: string): WebGLProgram {
  const program = gl.createProgram()
  // The shaders stay attached because Programs reads their logs through the program when linking
  // has failed.
  const add = (type: number, source: string) => {
    const shader = gl.createShader(type) as WebGLShader
    gl.shaderSource(shader, source)
    gl.compileShader(shader)
    gl.attachShader(program, shader)
  }
  add(gl.VERTEX_SHADER, vertex)
  add(gl.FRAGMENT_SHADER, fragment)
  // Linking is requested without a look at the compile status. A shader that didn't compile makes
  // the link fail, so the one check in Programs covers all three steps.
  gl.linkProgram(program)
  return program
}
