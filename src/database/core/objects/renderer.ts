import type { Bbox, MatrixRecord, Point, PolylineItem } from '#geometry/base/types.ts'
import type { PrecisionLevel } from './enums.ts'
import type { DbIcon } from './icon.ts'

/** One element of a line type: a dash, a gap (negative) or a dot (0), possibly with a text. */
export interface ShapeItem {
  dashLength: number
  text?: string
  styleId?: string
  style?: string
  scale?: number
  offset?: Point
  fontSize?: number
}

export interface LineTypeRecord {
  name: string
  patternLength: number
  /** Empty for a continuous line. */
  shapeItems: ShapeItem[]
  notExtend?: boolean
}

/** What an entity resolves once before it draws. */
export interface DrawStyle {
  /** As stored: palette index, name or "#rrggbb"; the renderer fits it to the background. */
  color?: string
  lineType?: LineTypeRecord
  /** Stroke width in screen pixels; 0 when line weights are not shown. */
  lineWeightValue?: number
  /** In hundredths of a millimetre of paper, for what is printed; -3 stands for the usual weight. */
  lineWeight?: number
  /** Transparency in percent: 0 opaque, 100 invisible. */
  opacity?: number
  lineTypeScale?: number
}

/** What the view tells an entity that draws. */
export interface RenderOptions {
  /** The canvas in pixels. */
  width: number
  height: number
  /** Pixels per drawing unit. */
  scale: number
  precisionLevel: PrecisionLevel
  gridIsShow?: boolean
  backgroundColor?: string
  viewBbox?: Bbox
  /** Leaves out what blocks have on layers that don't print. */
  isPrint?: boolean
}

/** What a drawing operation answers. Entities only hand it on. */
export interface RenderGeometry {
  readonly id: string | number
  /** How pale it is as a whole, in percent. */
  fade?: number
}

/** Scale, then rotation (radians), then translation. */
export interface GroupTransform {
  scale?: Point
  rotate?: number
  translate?: Point
}

/** A polygon, or a rectangle whose upper edge is at `y`. */
export type MaskOptions = Point[] | { x: number; y: number; width: number; height: number }

export interface GradientRecord {
  /** Its name, such as "LINEAR". */
  type: string
  colors: string[]
}

export interface MeshOptions {
  /** The colour is shown as it is, whatever the background. */
  fixColor?: boolean
  /** Something else is to be read on it, so the pens of a plot style leave it its colour. */
  isBackdrop?: boolean
  displayInTopLevel?: boolean
  /** Numbers of the points at which the hole rings start. */
  holes?: number[]
  opacity?: number
  lineType?: LineTypeRecord
  bbox?: Bbox
}

export interface ImageOptions {
  /** Corner of the first row and column; the picture runs from it to the right and down. */
  position: Point
  angle?: number
  width: number
  height: number
  sourceHref?: string
  sourceImg?: unknown
  displayInTopLevel?: boolean
  opacity?: number
}

/** The lines of a pattern hatch: each family runs along `angle` (radians) at `spacing`. */
export interface PatternLine {
  angle: number
  base: Point
  offset: Point
  dashes: number[]
}

export interface HatchPatternOptions {
  patterns: PatternLine[]
  /** Outer rings and holes as closed point lists, even-odd. */
  loops: Point[][]
  bbox: Bbox
}

export interface LetterRun {
  text: string
  fontFamily: string
  /** Height of the letters in drawing units. */
  size: number
  /** From letter space (origin at the base line, y up) to the drawing. */
  matrix: MatrixRecord
  italic?: boolean
  bold?: boolean
  tracking?: number
}

export interface BlockTransform {
  sx: number
  sy: number
  position: Point
  /** Degrees. */
  rotate: number
}

/** What a ray or a construction line is drawn by. */
export type EndlessLine = [
  base: Point,
  unitDir: Point,
  color: string,
  screenWidth: number,
  lineType?: LineTypeRecord,
  lineWeight?: number,
  opacity?: number,
  lineTypeScale?: number,
]

/**
 * The drawing operations that entity classes call. The canvas implements it for the GPU; tests hand in a recorder.
 * Points are drawing units, y up. Nothing is shown by a call itself: the view places the answered geometry.
 */
export interface EntityRenderer {
  readonly backgroundColor: string
  drawPoint(point: Point, color: string, size?: number, opacity?: number): RenderGeometry
  /** One connected run. */
  drawPoints(points: Point[], style: DrawStyle, backgroundColor?: string): RenderGeometry
  /** Runs that meet are joined unless the line type is patterned. */
  drawLines(runs: Point[][], style: DrawStyle, backgroundColor?: string): RenderGeometry[]
  /** A band along items that have widths; its arcs look round at `scale` pixels a drawing unit. */
  drawPolyline(items: PolylineItem[], style: DrawStyle, closed?: boolean, scale?: number): RenderGeometry
  /** A filled polygon: the outer ring, then the rings of holes. */
  drawMeshPoints(points: Point[], color: string | GradientRecord, options?: MeshOptions): RenderGeometry
  drawHatchPattern(options: HatchPatternOptions, style: DrawStyle): RenderGeometry
  drawLetters(runs: LetterRun[], style: DrawStyle): RenderGeometry
  drawImage(
    sourceId: string,
    options: ImageOptions,
    clip?: { x: number; y: number; width: number; height: number; angle?: number },
  ): RenderGeometry
  drawRay(...line: EndlessLine): RenderGeometry
  drawXLine(...line: EndlessLine): RenderGeometry
  drawIconGeometry(icon: DbIcon): RenderGeometry

  drawSubGeometries(
    geometries: RenderGeometry[],
    transform?: GroupTransform | null,
    mask?: MaskOptions | null,
    holes?: Point[] | null,
  ): RenderGeometry
  setGeometryMask(
    geometry: RenderGeometry,
    transform?: GroupTransform | null,
    mask?: MaskOptions | null,
    holes?: Point[] | null,
  ): RenderGeometry
  transformGeometry(
    geometry: RenderGeometry,
    position: MatrixRecord,
    normal: MatrixRecord,
    owned?: boolean,
  ): RenderGeometry
  useGeometry(geometry: RenderGeometry, position: MatrixRecord, normal?: MatrixRecord): RenderGeometry

  /** Drawn content of block definitions, built once however often they are inserted. */
  getExtract(id: string): RenderGeometry[]
  setExtract(id: string, geometries: RenderGeometry[]): void
  getMergedExtract(id: string): RenderGeometry[] | undefined
  setMergedGeosExtract(id: string, geometries: RenderGeometry[]): void
  destroyExtract(id: string): void
  clearAllExtract(): void
  newBlockGeometry(
    extractId: string,
    transform: BlockTransform,
    annotations: RenderGeometry[],
    boundary?: Point[],
  ): RenderGeometry

  /** The colour as it is shown on the background. */
  transformColor(color: string): string
}
