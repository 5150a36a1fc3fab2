import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import { LINE_TYPE } from '#database/core/tables/lineTypes.ts'
import { normalizeDegrees, toDegree, toRadian } from '#geometry/base/angle.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'
import type { MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, rotateVector, transform, unit } from '#geometry/base/vec.ts'
import { BY_BLOCK_WEIGHT, type StyleWeight } from '../dimension/style.ts'
import type { DbDimensionStyleInfo } from '../dimension/styleInfo.ts'
import { mirroring, turning } from '../base/motions.ts'
import type { DbMultiText } from '../multiText/multiText.ts'
import type { TextRun } from '../text/delta.ts'
import { VerticalMode } from '../text/layoutTypes.ts'
import { GeoText } from '../text/readableAngle.ts'
import { getDeltaRows } from './content.ts'

export interface FcfAttrs extends EntityAttrs {
  /** Rows between line breaks, cells between "%%v", signs as "{\Fgdt;j}". */
  text: string
  /** The upper left corner. */
  location: Point
  /** Of length 1; absent means to the right. */
  direction?: Point
  fontSize?: number
  /** By which the height of the text and the gap are multiplied; none takes that of the dimension style. */
  dimScale?: number
  /** Between the text and the frame. */
  textOffset?: number
  styleId?: string
  textStyleId?: string
  lineColor?: string
  textColor?: string
}

export const RIGHT: Point = { x: 1, y: 0 }

/** Where a frame stands and how it runs after a transform. */
export const carriedFrame = <A extends FcfAttrs>(fcf: A, tf: MatrixRecord): A => ({
  ...fcf,
  location: transform(fcf.location, tf),
  direction: unit(transform(fcf.direction ?? RIGHT, { ...tf, tx: 0, ty: 0 })),
})

/** A place given by the way along a frame and down from its upper edge. */
const placeIn = (corner: Point, angle: number, x: number, down: number): Point =>
  add(corner, rotateVector({ x, y: -down }, angle))

interface Cell {
  text: DbMultiText
  width: number
}

/** Lines by block are thin here. */
function weightOf(styled: StyleWeight): number {
  if (styled === LINE_TYPE.byBlock || Number(styled) === BY_BLOCK_WEIGHT) return 0
  return styled === LINE_TYPE.byLayer ? -1 : Number(styled)
}

const isOwnLineType = (name: string | undefined) =>
  Boolean(name) && name !== LINE_TYPE.byBlock && name !== LINE_TYPE.default

/** Makes the picture of a tolerance frame: a rectangle round each row, lines between its cells, and the texts. */
export class GeoFcf {
  /** For objects that hold the record of a frame. The angle is in radians, about the origin. */
  static rotate<A extends FcfAttrs>(fcf: A, angle: number): A {
    return carriedFrame(fcf, turning(angle))
  }
  static getMirror<A extends FcfAttrs>(fcf: A, p1: Point, p2: Point): A {
    return carriedFrame(fcf, mirroring(p1, p2))
  }

  /** What is drawn: the record with what it lacks from its style. */
  readonly attrs: FcfAttrs
  readonly scale: number
  private readonly textHeight: number
  private readonly gap: number
  private readonly rows: Cell[][]
  private readonly rowHeight: number
  readonly rects: Required<Rect>[]
  readonly entities: DbEntity[]

  constructor(
    own: FcfAttrs,
    private readonly drawing: DbDrawing,
    private readonly style: DbDimensionStyleInfo,
  ) {
    const { height, offsetToLine } = style.getText()
    const { color, style: lineType, weight } = style.getLine().dimensionLine
    const attrs = this.setAttrsStyle(own, color, lineType, weight, style.getFit().dimScale)
    this.attrs = attrs
    this.scale = attrs.dimScale || 1
    this.textHeight = (attrs.fontSize || height) * this.scale
    this.gap = (attrs.textOffset ?? offsetToLine) * this.scale
    const texts = this.getDeltaRows(attrs.text).map((row) =>
      row.flatMap((runs) => (runs.length ? [this.newText(runs)] : [])),
    )
    const tallest = Math.max(this.textHeight, ...texts.flat().map((text) => text.height))
    this.rowHeight = tallest + 2 * this.gap
    this.rows = texts.map((row) =>
      row.map((text) => ({ text, width: Math.max(text.width + 2 * this.gap, this.rowHeight) })),
    )
    const { rects, entities } = this.build()
    this.rects = rects
    this.entities = entities
  }

  // ----- record -----

  setAttrsStyle(
    attrs: FcfAttrs,
    color: string,
    dimensionLineType?: string,
    dimensionLineWeight?: StyleWeight,
    dimScale?: number,
  ): FcfAttrs {
    const { lineColor, lineType, lineWeight } = attrs
    const hasWeight = lineWeight !== undefined && lineWeight >= 0
    return {
      ...attrs,
      lineColor: lineColor || color,
      lineType: isOwnLineType(lineType) ? lineType : (dimensionLineType ?? lineType),
      lineWeight: hasWeight || dimensionLineWeight === undefined ? lineWeight : weightOf(dimensionLineWeight),
      dimScale: attrs.dimScale || dimScale,
    }
  }
  getDeltaRows(text: string): TextRun[][][] {
    return getDeltaRows(text, this.textHeight)
  }

  // ----- pieces -----

  private newText(runs: TextRun[]): DbMultiText {
    const { textStyleId, textColor } = this.attrs
    return this.drawing.createTempEntity<DbMultiText>(ObjectNameEnum.MultiText, {
      ...this.common,
      color: textColor || this.style.getText().textColor,
      textStyleId: textStyleId ?? '',
      delta: JSON.stringify(runs),
      position: { x: 0, y: 0 },
      fontSize: this.textHeight,
      alignment: 'middle',
      verticalMode: VerticalMode.middle,
      width: 0,
    })
  }

  private get common(): EntityAttrs {
    const { layerId, opacity } = this.attrs
    return { ...(layerId && { layerId }), ...(opacity !== undefined && { opacity }) }
  }
  private lineStyle(): EntityAttrs {
    const { lineColor, lineType, lineTypeScale, lineWeight } = this.attrs
    return { ...this.common, color: lineColor, lineType, lineWeight, ...(lineTypeScale && { lineTypeScale }) }
  }

  // ----- places -----

  private get angle(): number {
    const { x, y } = this.attrs.direction ?? RIGHT
    return Math.atan2(y, x)
  }
  private get size(): { width: number; height: number } {
    const widths = this.rows.map((row) => row.reduce((sum, { width }) => sum + width, 0))
    return { width: Math.max(0, ...widths), height: this.rowHeight * this.rows.length }
  }
  get lowerLeft(): Point {
    return placeIn(this.attrs.location, this.angle, 0, this.size.height)
  }

  /** A frame that runs to the left fills the same place, and its content is turned to be read. */
  private get reading(): { corner: Point; degrees: number } {
    const { location } = this.attrs
    const degrees = normalizeDegrees(toDegree(this.angle))
    const readable = GeoText.handleReversal(degrees)
    const { width, height } = this.size
    return { corner: readable === degrees ? location : placeIn(location, this.angle, width, height), degrees: readable }
  }

  private build(): { rects: Required<Rect>[]; entities: DbEntity[] } {
    const { corner, degrees } = this.reading
    const angle = toRadian(degrees)
    const at = (x: number, down: number) => placeIn(corner, angle, x, down)
    const style = this.lineStyle()
    const height = this.rowHeight
    const rects: Required<Rect>[] = []
    const lines: DbEntity[] = []
    const texts: DbEntity[] = []
    this.rows.forEach((row, i) => {
      const [top, bottom] = [i * height, (i + 1) * height]
      let x = 0
      for (const { text, width } of row) {
        if (x) {
          const [p, q] = [at(x, top), at(x, bottom)]
          const ends = { x1: p.x, y1: p.y, x2: q.x, y2: q.y }
          lines.push(this.drawing.createTempEntity(ObjectNameEnum.Line, { ...style, ...ends }))
        }
        text.replaceAttrs({ ...text.attrs, position: at(x + width / 2, (top + bottom) / 2), rotate: degrees }, true)
        texts.push(text)
        x += width
      }
      rects.push({ ...at(0, top), width: x, height, angle })
    })
    const borders = rects.map((rect) => this.drawing.createTempEntity(ObjectNameEnum.Rect, { ...style, ...rect }))
    return { rects, entities: [...borders, ...lines, ...texts] }
  }

  /** The outline round all rows, which may differ in length. */
  get outline(): Point[] {
    return this.rects.flatMap((rect, i) => {
      const [topLeft, bottomLeft, bottomRight, topRight] = rectCorners(rect)
      const isLast = i === this.rects.length - 1
      return [...(i ? [] : [topLeft]), topRight, bottomRight, ...(isLast ? [bottomLeft] : [])]
    })
  }
}
