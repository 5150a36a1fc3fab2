import type { DbIcon } from '#database/core/icon.ts'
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
} from '#database/core/renderer.ts'
import { toRadian } from '#geometry/angle.ts'
import { Matrix } from '#geometry/matrix.ts'
import type { MatrixRecord, Point, PolylineItem } from '#geometry/types.ts'
import { rotateVector } from '#geometry/vec.ts'
import { bboxOfPoints, type Clip, makeClip } from './clip.ts'
import { colorRgb, rgbArrToString, transformColorByBackGround } from './color.ts'
import { GpuGeometry, LeafGeometry } from './geometry/gpuGeometry.ts'
import { HatchPatternGeometry } from './geometry/hatchPatternGeometry.ts'
import { IconGeometry } from './geometry/iconGeometry.ts'
import { ImageGeometry } from './geometry/imageGeometry.ts'
import { LineGeometry } from './geometry/lineGeometry.ts'
import { MeshGeometry } from './geometry/meshGeometry.ts'
import { NormalLineGeometry } from './geometry/normalLineGeometry.ts'
import { PointGeometry } from './geometry/pointGeometry.ts'
import { PolylineGeometry } from './geometry/polylineGeometry.ts'
import type { Look } from './geometry/target.ts'
import { TextGeometry } from './geometry/textGeometry.ts'
import { iconShape } from './icons.ts'
import { lineTypeLetters } from './lineTypeTexts.ts'
import { joinRuns } from './lines.ts'

const DEFAULT_COLOR = '7'

const lookOf = ({ color = DEFAULT_COLOR, opacity }: Pick<DrawStyle, 'color' | 'opacity'>): Look => ({ color, opacity })

const hasDashes = (lineType: LineTypeRecord | undefined) => Boolean(lineType?.shapeItems.length)

const isRect = (mask: MaskOptions): mask is Exclude<MaskOptions, Point[]> => !Array.isArray(mask)

const maskOutline = (mask: MaskOptions): Point[] => {
  if (!isRect(mask)) return mask
  const { x, y, width, height } = mask
  return [
    { x, y: y - height },
    { x: x + width, y: y - height },
    { x: x + width, y },
    { x, y },
  ]
}

const matrixOf = ({ scale, rotate, translate }: GroupTransform): Matrix =>
  new Matrix()
    .scale(scale?.x ?? 1, scale?.y ?? 1)
    .rotate(rotate ?? 0)
    .translate(translate?.x ?? 0, translate?.y ?? 0)

/** One insertion of a block definition: shows whatever the definition looks like when it is placed. */
export class BlockGeometry extends GpuGeometry {
  constructor(
    /** The name under which the content is kept. */
    readonly block: string,
    readonly content: () => readonly GpuGeometry[],
    readonly insertion: MatrixRecord,
    readonly annotations: readonly GpuGeometry[],
    boundary?: Clip,
  ) {
    super([], undefined, boundary)
  }

  override get geometries(): readonly GpuGeometry[] {
    return [new GpuGeometry(this.content(), this.insertion), ...this.annotations]
  }
}

/** What entities draw with. It writes down what is to be drawn; containers put it on the screen. */
export class GpuRenderer implements EntityRenderer {
  private readonly extracts = new Map<string, GpuGeometry[]>()
  private readonly mergedExtracts = new Map<string, GpuGeometry[]>()

  constructor(public backgroundColor: string) {}

  transformColor(color: string): string {
    return transformColorByBackGround(color, this.backgroundColor)
  }

  // ----- lines and points -----

  drawPoint(point: Point, color: string, size = 1, opacity?: number): RenderGeometry {
    return new PointGeometry({ color, opacity }, point, size)
  }

  drawPoints(points: Point[], style: DrawStyle): RenderGeometry {
    return this.runs([points], style)
  }

  private runs(runs: Point[][], style: DrawStyle): GpuGeometry {
    const { lineType, lineTypeScale, lineWeightValue: width = 1 } = style
    const lines = new NormalLineGeometry(lookOf(style), runs, { lineType, lineTypeScale, width })
    const letters = hasDashes(lineType) ? lineTypeLetters(runs, lineType as LineTypeRecord, lineTypeScale) : []
    if (!letters.length) return lines
    return new GpuGeometry([lines, new TextGeometry(lookOf(style), letters)])
  }

  drawLines(runs: Point[][], style: DrawStyle): RenderGeometry[] {
    const chains = hasDashes(style.lineType) ? runs : joinRuns(runs)
    return chains.map((chain) => this.runs([chain], style))
  }

  drawPolyline(items: PolylineItem[], style: DrawStyle, closed = false, scale = 0): RenderGeometry {
    const { lineType, lineTypeScale, lineWeightValue: width = 1 } = style
    return new PolylineGeometry(lookOf(style), items, closed, { lineType, lineTypeScale, width }, scale)
  }

  drawRay(...line: EndlessLine): RenderGeometry {
    return this.unbounded(false, line)
  }

  drawXLine(...line: EndlessLine): RenderGeometry {
    return this.unbounded(true, line)
  }

  private unbounded(both: boolean, line: EndlessLine): RenderGeometry {
    const [base, unitDir, color, , lineType, width = 1, opacity, lineTypeScale] = line
    return new LineGeometry({ color, opacity }, base, unitDir, both, { width, lineType, lineTypeScale })
  }

  // ----- areas, hatches, letters, pictures -----

  drawMeshPoints(points: Point[], color: string | GradientRecord, options: MeshOptions = {}): RenderGeometry {
    const { holes = [], opacity, fixColor, displayInTopLevel, bbox } = options
    // Gradients show their colours as they are.
    const colors = typeof color === 'string' ? [color] : color.colors.map((text) => rgbArrToString(colorRgb(text)))
    const look = { color: colors[0] ?? '#ffffff', opacity, fixed: fixColor }
    const gradient =
      typeof color !== 'string' && colors.length > 1 ? { record: color, bbox: bbox ?? bboxOfPoints(points) } : undefined
    const mesh = new MeshGeometry(look, { points, holes }, gradient)
    mesh.displayInTopLevel = displayInTopLevel ?? false
    return mesh
  }

  drawHatchPattern({ patterns, loops }: HatchPatternOptions, style: DrawStyle): RenderGeometry {
    return new HatchPatternGeometry(lookOf(style), patterns, loops)
  }

  drawLetters(runs: LetterRun[], style: DrawStyle): RenderGeometry {
    return new TextGeometry(lookOf(style), runs)
  }

  drawImage(
    sourceId: string,
    options: ImageOptions,
    clip?: { x: number; y: number; width: number; height: number; angle?: number },
  ): RenderGeometry {
    const { position, angle = 0, width, height, sourceHref, sourceImg, opacity, displayInTopLevel } = options
    const frame = new Matrix().translate(0, -1).scale(width, height).rotate(angle).translate(position)
    const corners = (r: NonNullable<typeof clip>) =>
      [
        { x: 0, y: 0 },
        { x: r.width, y: 0 },
        { x: r.width, y: -r.height },
        { x: 0, y: -r.height },
      ].map((p) => {
        const turned = rotateVector(p, r.angle ?? 0)
        return { x: r.x + turned.x, y: r.y + turned.y }
      })
    const image = new ImageGeometry(
      { color: '#ffffff', opacity },
      frame,
      { sourceId, sourceHref, sourceImg },
      clip && makeClip(corners(clip)),
    )
    image.displayInTopLevel = displayInTopLevel ?? false
    return image
  }

  drawIconGeometry(icon: DbIcon): RenderGeometry {
    const { triangles, color } = iconShape(icon.type)
    const shape = new Matrix().scale(icon.scaleX, icon.scaleY).rotate(toRadian(icon.rotate))
    const look = { color: icon.color ?? color }
    // Borders belong to what they surround and grow with it.
    if (icon.type === 'border') {
      const corners = [
        { x: -0.5, y: -0.5 },
        { x: 0.5, y: -0.5 },
        { x: 0.5, y: 0.5 },
        { x: -0.5, y: 0.5 },
        { x: -0.5, y: -0.5 },
      ].map((p) => shape.clone().translate(icon.position).apply(p))
      return new NormalLineGeometry(look, [corners], { width: 1 })
    }
    return new IconGeometry(
      look,
      icon.position,
      triangles.map((p) => shape.apply(p)),
    )
  }

  // ----- groups -----

  drawSubGeometries(
    geometries: RenderGeometry[],
    transform?: GroupTransform | null,
    mask?: MaskOptions | null,
    holes?: Point[] | null,
  ): RenderGeometry {
    const clip = mask ? makeClip(maskOutline(mask), holes) : undefined
    const matrix = transform ? matrixOf(transform) : undefined
    return new GpuGeometry(geometries as GpuGeometry[], matrix, clip)
  }

  setGeometryMask(
    geometry: RenderGeometry,
    transform?: GroupTransform | null,
    mask?: MaskOptions | null,
    holes?: Point[] | null,
  ): RenderGeometry {
    if (!mask || (!isRect(mask) && !mask.length)) return geometry
    return this.drawSubGeometries([geometry], transform, mask, holes)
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
    return this.extracts.get(id) ?? []
  }

  setExtract(id: string, geometries: RenderGeometry[]): void {
    for (const geometry of geometries as GpuGeometry[]) geometry.isEntity = true
    this.extracts.set(id, geometries as GpuGeometry[])
  }

  getMergedExtract(id: string): RenderGeometry[] | undefined {
    return this.mergedExtracts.get(id)
  }

  setMergedGeosExtract(id: string, geometries: RenderGeometry[]): void {
    for (const geometry of geometries as GpuGeometry[]) geometry.isEntity = true
    this.mergedExtracts.set(id, this.mergeSameTypeGeometry(geometries) as GpuGeometry[])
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
    { sx, sy, position, rotate }: BlockTransform,
    annotations: RenderGeometry[],
    boundary?: Point[],
  ): RenderGeometry {
    const content = () => {
      const merged = this.mergedExtracts.get(extractId)
      return merged?.length ? merged : (this.extracts.get(extractId) ?? [])
    }
    const matrix = Matrix.fromScaleRotationTranslation(sx, sy, rotate, position.x, position.y)
    const clip = boundary && makeClip(boundary)
    return new BlockGeometry(extractId, content, matrix, annotations as GpuGeometry[], clip)
  }

  /** Lines that follow one another and look alike become one; the draw order stays as it is. */
  mergeSameTypeGeometry(geometries: RenderGeometry[]): RenderGeometry[] {
    const merged: GpuGeometry[] = []
    const visit = (geometry: GpuGeometry) => {
      const isPlain = !geometry.transform && !geometry.mask
      if (isPlain && !(geometry instanceof LeafGeometry) && !(geometry instanceof BlockGeometry)) {
        leavesByRank(geometry.geometries).forEach(visit)
        return
      }
      const last = merged.at(-1)
      if (!(last instanceof NormalLineGeometry) || !last.goesWith(geometry)) {
        geometry.isEntity = true
        merged.push(geometry)
        return
      }
      const both = new NormalLineGeometry(last.look, [...last.runs, ...geometry.runs], last.stroke)
      both.isEntity = true
      merged[merged.length - 1] = both
    }
    ;(geometries as GpuGeometry[]).forEach(visit)
    return merged
  }
}

/** The parts of one entity from bottom to top, as far as they are no groups themselves. */
function leavesByRank(parts: readonly GpuGeometry[]): GpuGeometry[] {
  if (!parts.every((part) => part instanceof LeafGeometry)) return [...parts]
  return [...parts].sort((a, b) => a.rank - b.rank)
}
