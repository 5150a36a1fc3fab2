/*
 * Turns what entities ask to have drawn into geometry objects, and keeps block definitions and cut
 * letters for reuse. The draw methods translate a style into a look, pick a geometry class and set
 * colours, masks or flags on the result. Grouping and masking lean on each other: a group is built
 * first and then masked, and masking wraps its geometry in a further group where it needs one.
 * Block definitions are stored under an id, merged when first asked for in that form, and found by
 * the id when an insertion is drawn.
 */
import type { DbIcon } from '#database/core/objects/icon.ts'
import type {
  BlockTransform,
  DrawStyle,
  EndlessLine,
  EntityRenderer,
  GradientRecord,
  GroupTransform,
  HatchPatternOptions,
  ImageOptions,
  LetterRun,
  LineTypeRecord,
  MaskOptions,
  MeshOptions,
  RenderGeometry,
} from '#database/core/objects/renderer.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point, PolylineItem } from '#geometry/base/types.ts'
import { add, rotateVector, transform } from '#geometry/base/vec.ts'
import { BlockGeometry } from './blockGeometry.ts'
import type { GlyphSource } from './canvas.ts'
import { makeClip } from './clip.ts'
import { colorRgb, rgbArrToString, transformColorByBackGround } from './color.ts'
import { patternPeriod } from './lines/dashes.ts'
import { DashPolylineGeometry } from './geometry/dashPolylineGeometry.ts'
import { GpuGeometry } from './geometry/gpuGeometry.ts'
import { HatchPatternGeometry } from './geometry/hatchPatternGeometry.ts'
import { ImageGeometry } from './geometry/imageGeometry.ts'
import { LineGeometry, SolidLineGeometry } from './geometry/lineGeometry.ts'
import { MeshGeometry } from './geometry/meshGeometry.ts'
import { NormalLineGeometry } from './geometry/normalLineGeometry.ts'
import { PointGeometry } from './geometry/pointGeometry.ts'
import { PolylineGeometry } from './geometry/polylineGeometry.ts'
import type { LineLook, Look } from './geometry/target.ts'
import { TextGeometry } from './geometry/textGeometry.ts'
import { getIconGeometry, type IconTriangles } from './icons.ts'
import type { PolygonTextExtract } from './letters/letters.ts'
import { joinRuns } from './lines/lines.ts'
import { mergeSameTypeGeometry } from './meshes/mergeGeometries.ts'

/**
 * Replaces only an undefined colour: default values let null and an empty string through. Rays and
 * endless lines don't use it, their colour is passed on as given.
 */
const DEFAULT_COLOR = '7'

const lookOf = ({ color = DEFAULT_COLOR, opacity }: Pick<DrawStyle, 'color' | 'opacity'>): Look => ({ color, opacity })
const lineLookOf = ({
  color = DEFAULT_COLOR,
  opacity,
  lineType,
  lineTypeScale,
  lineWeightValue: lineWeight = 1,
}: DrawStyle): LineLook => ({ color, opacity, lineType, lineTypeScale, lineWeight })

/**
 * Polygons come as arrays and rectangles as records, so this test alone tells the two kinds of
 * mask apart.
 */
const isRect = (mask: MaskOptions): mask is Exclude<MaskOptions, Point[]> => !Array.isArray(mask)

/**
 * With y upwards, a rectangle's `y` is its upper side: x 10, y 20, width 5, height 8 gives (10,
 * 12), (15, 12), (15, 20), (10, 20). A polygon comes back as the same array, not as a copy.
 */
export const maskOutline = (mask: MaskOptions): Point[] => {
  if (!isRect(mask)) return mask
  const { x, y, width, height } = mask
  return [
    { x, y: y - height },
    { x: x + width, y: y - height },
    { x: x + width, y },
    { x, y },
  ]
}

/**
 * A part that isn't given changes nothing: factor 1, angle 0, shift 0. Scaling, turning and moving
 * can't be swapped freely, so the order of the calls matters.
 */
export const matrixOf = ({ scale, rotate, translate }: GroupTransform): Matrix =>
  new Matrix()
    .scale(scale?.x ?? 1, scale?.y ?? 1)
    .rotate(rotate ?? 0)
    .translate(translate?.x ?? 0, translate?.y ?? 0)

/** The corners of what is left of a picture; `angle` turns it about the first. */
export const pictureBorder = (clip: { x: number; y: number; width: number; height: number; angle?: number }) =>
  [
    { x: 0, y: 0 },
    { x: clip.width, y: 0 },
    { x: clip.width, y: -clip.height },
    { x: 0, y: -clip.height },
  ].map((p) => add(clip, rotateVector(p, clip.angle ?? 0)))

/** What entities draw with. It writes down what is to be drawn; containers put it on the screen. */
export class GpuRenderer implements EntityRenderer {
  /** Letters as they were cut, by `getTextExtractKey`. */
  readonly textExtractMap = new Map<string, PolygonTextExtract>()
  private outlines?: GlyphSource
  private readonly extracts = new Map<string, GpuGeometry[]>()
  /**
   * Derived from `extracts` and filled on demand. Whatever replaces or removes an entry there has
   * to delete it here too.
   */
  private readonly mergedExtracts = new Map<string, GpuGeometry[]>()
  private readonly iconTriangles: IconTriangles = new Map()

  constructor(public backgroundColor: string) {}

  get glyphs(): GlyphSource | undefined {
    return this.outlines
  }

  /**
   * Letters already cut came from the previous source, so they are forgotten, even if the same
   * source is set again.
   */
  set glyphs(source: GlyphSource | undefined) {
    this.outlines = source
    this.textExtractMap.clear()
  }

  transformColor(color: string): string {
    return transformColorByBackGround(color, this.backgroundColor)
  }

  // ----- lines and points -----

  drawPoint(point: Point, color: string, size = 1, opacity?: number): RenderGeometry {
    return new PointGeometry({ color, opacity }, point, size)
  }

  drawPoints(points: Point[], style: DrawStyle, backgroundColor?: string): RenderGeometry {
    const line = new NormalLineGeometry(lineLookOf(style), [points])
    // The colour is worked out against the background passed in, not the renderer's own. Without
    // one the line keeps the colour of its style.
    if (backgroundColor) {
      const shown = transformColorByBackGround(line.color, backgroundColor)
      line.setColor(rgbArrToString(colorRgb(shown)), line.color)
    }
    return line.initGeometry()
  }

  drawLines(runs: Point[][], style: DrawStyle, backgroundColor?: string): RenderGeometry[] {
    // Runs are joined unless the line type has shape items, so the number of results may differ
    // from the number of runs.
    const chains = style.lineType?.shapeItems.length ? runs : joinRuns(runs)
    return chains.map((chain) => this.drawPoints(chain, style, backgroundColor))
  }

  drawPolyline(items: PolylineItem[], style: DrawStyle, closed = false, scale = 0): RenderGeometry {
    // Both classes take the same arguments; only the line type decides between them, not the
    // width.
    const Band = this.isSolidType(style.lineType) ? PolylineGeometry : DashPolylineGeometry
    return new Band(lineLookOf(style), items, closed, scale)
  }

  /** Whether a line shows no gaps. Dashes are drawn at every width. */
  isSolidType(lineType: LineTypeRecord | undefined): boolean {
    return !patternPeriod(lineType)
  }

  drawRay(...line: EndlessLine): RenderGeometry {
    const [base, unitDir] = line
    return this.endlessLine(line).setRay(base, unitDir)
  }

  drawXLine(...line: EndlessLine): RenderGeometry {
    const [base, unitDir] = line
    return this.endlessLine(line).setXLine(base, unitDir)
  }

  /**
   * The places in this tuple carry the meaning: 0 and 1 are the base and direction, which the
   * callers use themselves, and 3 is skipped. A missing weight counts as 1.
   */
  private endlessLine([, , color, , lineType, lineWeight = 1, opacity, lineTypeScale]: EndlessLine): LineGeometry {
    const Line = this.isSolidType(lineType) ? SolidLineGeometry : LineGeometry
    return new Line({ color, opacity, lineType, lineTypeScale, lineWeight })
  }

  // ----- areas, hatches, letters, pictures -----

  drawMeshPoints(points: Point[], color: string | GradientRecord, options: MeshOptions = {}): RenderGeometry {
    const { holes = [], opacity, fixColor, displayInTopLevel, bbox } = options
    const isPlain = typeof color === 'string'
    // The look takes its colour as a string, so a gradient is set on the finished mesh, together
    // with the box it may be given.
    const mesh = new MeshGeometry({ color: isPlain ? color : '', opacity, fixColor }, { points, holes })
    if (!isPlain) mesh.setGradientColor(color, bbox)
    mesh.displayInTopLevel = displayInTopLevel ?? false
    return mesh
  }

  drawHatchPattern({ patterns, loops }: HatchPatternOptions, style: DrawStyle): RenderGeometry {
    return new HatchPatternGeometry(lookOf(style), patterns, loops)
  }

  drawLetters(runs: LetterRun[], style: DrawStyle): RenderGeometry {
    // Unlike for lines, a missing weight isn't replaced by 1 here but stays undefined.
    return new TextGeometry({ ...lookOf(style), lineWeight: style.lineWeightValue }, runs)
  }

  drawImage(
    sourceId: string,
    options: ImageOptions,
    clip?: { x: number; y: number; width: number; height: number; angle?: number },
  ): RenderGeometry {
    const { position, angle = 0, width, height, sourceHref, sourceImg, opacity, displayInTopLevel } = options
    const look = { color: '#ffffff', opacity }
    const geometry = new ImageGeometry(look, new Matrix(), { sourceId, sourceHref, sourceImg })
    geometry.image = { position, width, height, rotation: angle }
    // The clip has an angle of its own, apart from that of the picture. Its border is turned about
    // the clip's first corner before it becomes a mask.
    if (clip) geometry.setMask(makeClip(pictureBorder(clip)))
    geometry.displayInTopLevel = displayInTopLevel ?? false
    return geometry
  }

  drawIconGeometry(icon: DbIcon): RenderGeometry {
    // If there is no geometry for the icon, an empty group is returned, so callers needn't check
    // for undefined.
    return getIconGeometry(this, icon, this.iconTriangles) ?? new GpuGeometry()
  }

  // ----- groups -----

  drawSubGeometries(
    geometries: RenderGeometry[],
    transform?: GroupTransform | null,
    mask?: MaskOptions | null,
    holes?: Point[] | null,
  ): GpuGeometry {
    // The transform is already in the group, hence the null in the next call. Holes count only
    // along with a mask.
    const group = new GpuGeometry(geometries as GpuGeometry[], transform ? matrixOf(transform) : undefined)
    return this.setGeometryMask(group, null, mask, holes)
  }

  setGeometryMask(
    geometry: RenderGeometry,
    transform?: GroupTransform | null,
    mask?: MaskOptions | null,
    holes?: Point[] | null,
  ): GpuGeometry {
    // An empty polygon counts as no mask. This return also ends the mutual calls: the wrapping
    // group below is made without a mask and comes straight back from here.
    if (!mask || (!isRect(mask) && !mask.length)) return geometry as GpuGeometry
    const inner = geometry as GpuGeometry
    // What has a border already keeps it.
    const masked = transform || inner.mask ? this.drawSubGeometries([inner], transform) : inner
    // Where no wrapper was needed, this changes the geometry that was passed in, not a copy.
    masked.setMask(makeClip(maskOutline(mask), holes))
    return masked
  }

  /** Normals follow from positions here, so the second matrix isn't needed. */
  transformGeometry(geometry: RenderGeometry, position: MatrixRecord): RenderGeometry {
    return (geometry as GpuGeometry).useGeometry(position)
  }

  useGeometry(geometry: RenderGeometry, position: MatrixRecord): RenderGeometry {
    return this.transformGeometry(geometry, position)
  }

  // ----- block definitions -----

  getExtract(id: string): RenderGeometry[] {
    // An unknown id gives a new empty array that isn't stored, so adding to it defines nothing.
    return this.extracts.get(id) ?? []
  }

  setExtract(id: string, geometries: RenderGeometry[]): void {
    for (const geometry of geometries as GpuGeometry[]) geometry.isEntity = true
    this.extracts.set(id, geometries as GpuGeometry[])
    // Without this, insertions would go on showing the merged form of the former definition.
    this.mergedExtracts.delete(id)
  }

  getMergedExtract(id: string): RenderGeometry[] | undefined {
    const plain = this.extracts.get(id)
    // Merging waits for the first request and happens once per definition. The result is undefined
    // only if the id has neither a plain nor a merged form.
    if (plain && !this.mergedExtracts.has(id)) this.setMergedGeosExtract(id, plain)
    return this.mergedExtracts.get(id)
  }

  setMergedGeosExtract(id: string, geometries: RenderGeometry[]): void {
    // May also be called directly. What is set then takes precedence over merging the plain
    // geometries, until the definition is set anew or destroyed.
    this.mergedExtracts.set(id, this.mergeSameTypeGeometry(geometries))
  }

  destroyExtract(id: string): void {
    this.extracts.delete(id)
    this.mergedExtracts.delete(id)
  }

  clearAllExtract(): void {
    this.extracts.clear()
    this.mergedExtracts.clear()
  }

  newBlockGeometry(
    extractId: string,
    blockTransform: BlockTransform,
    annotations: RenderGeometry[],
    boundary?: Point[],
  ): BlockGeometry {
    // The block gets the renderer and an id rather than the definition's geometries; these are
    // looked up when it is drawn.
    return new BlockGeometry(this, extractId, blockTransform, annotations as GpuGeometry[], boundary)
  }

  /** What an insertion shows, in the coordinates in which it stands or in those to which the matrix leads from there. */
  drawWithBlockGeometry(block: BlockGeometry, position?: MatrixRecord): GpuGeometry[] {
    const { extractId, blockTransform, annotations, boundary } = block
    const { sx, sy, rotate, position: at } = blockTransform
    const insertion = Matrix.fromScaleRotationTranslation(sx, sy, rotate, at.x, at.y)
    // An unknown definition leaves an empty group, and the annotations are still shown. They stand
    // beside the content, outside the insertion matrix, so its scale and rotation don't reach
    // them.
    const content = new GpuGeometry((this.getMergedExtract(extractId) ?? []) as GpuGeometry[], insertion)
    const shown = [content, ...annotations]
    const placed = position ? shown.map((geometry) => geometry.useGeometry(position)) : shown
    if (!boundary) return placed
    // The parts have been moved by `position` by now, so the boundary must follow: with a shift of
    // (100, 0), its corner (2, 3) becomes (102, 3). With a boundary the result is a single masked
    // group.
    return [this.drawSubGeometries(placed, null, position ? boundary.map((p) => transform(p, position)) : boundary)]
  }

  mergeSameTypeGeometry(geometries: RenderGeometry[]): GpuGeometry[] {
    // This calls the imported function of the same name, not the method itself.
    return mergeSameTypeGeometry(geometries as GpuGeometry[])
  }
}
