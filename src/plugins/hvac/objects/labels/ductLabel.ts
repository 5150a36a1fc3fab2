/*
 * Labels a duct with its size, its length or its distance from a wall. `tellOf` derives the text,
 * its offset and the measured points from the duct, and `buildTemplateEntitiesAttributes` draws
 * from such stored values without looking at the duct. They are kept in the label's own frame,
 * whose x axis runs along the duct for the two measuring types. A text that was put somewhere by
 * hand loses its `side` and keeps its offset from then on. Labels that measure to a wall are also
 * written anew when that wall changes.
 */
import { $intl } from '#common/program/messages.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import { arrowRecords } from '#database/entities/dimension/arrowModels.ts'
import { directionAngle, toDegree, toRadian, unitAt } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along as alongWay, cross, distance, leftNormal, midPoint, rotateVector } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { DbWall } from '#plugins/arch/objects/wall/wall.ts'
import { lineStroke } from '#plugins/shared/fittings/outline.ts'
import { DbLineLabel, type LineLabelParams, readable, writeAnew } from '#plugins/shared/labels/lineLabel.ts'
import { pointOn, positionOn, SAME_WAY, travelAt } from '#plugins/shared/joints/axis.ts'
import { entitiesOfType } from '#plugins/shared/lines/beside.ts'
import { type ConnectionLine, isNamed, linked } from '#plugins/shared/lines/contacts.ts'
import { lineRefs } from '#plugins/shared/lines/device.ts'
import { facesOf, placeAlongWall } from '#plugins/shared/placing/besideWalls.ts'
import { HvacType, hvacKeyToIntlId, LayerCategory, UnitShapeEnum } from '../../names.ts'
import type { DuctLabelSetting } from '../../settings/defaults.ts'
import { type DbAirDuct, isDbAirDuct } from '../ducts/airDuct.ts'
import { ductLayer } from '../ducts/look.ts'

/** A text beside the duct, one on a leader, its length, or its distance from a wall. */
export type DuctLabelType = 'text' | 'arrow' | 'length' | 'wall'

export interface DuctLabelParams extends LineLabelParams {
  airDuctId?: string
  type: DuctLabelType
  /**
   * Derived from the duct by `tellOf`.
   */
  text: string
  /** 1 above the duct, -1 below it, 0 on its axis; without it where it was put. */
  side?: -1 | 0 | 1
  /** From the duct, on paper. */
  gap: number
  arrowStyle: string
  /** On paper. */
  arrowSize: number
  showHeight: boolean
  showAirVolume: boolean
  showSystem: boolean
  /**
   * The wall to which a label of type `wall` measures.
   */
  wallId?: string
  /** Between which points of its own frame it measures. */
  measured?: [Point, Point]
  /** Degrees of a text that is read across the duct. */
  turn?: number
}

/**
 * Always with a sign and two decimals: 2.9 gives "+2.90", and zero gives "+0.00".
 */
const signed = (metres: number) => `${metres < 0 ? '-' : '+'}${Math.abs(metres).toFixed(2)}`

/** "400×200", and what else is wanted: "BL+2.90 1000m³/h". */
export function ductText(
  { width, height, crossSectionType, centerLineElevation, airVolume, airUnit, lineType }: DbAirDuct['customedProps'],
  { showHeight, showAirVolume, showSystem }: Pick<DuctLabelSetting, 'showHeight' | 'showAirVolume' | 'showSystem'>,
): string {
  const isRound = crossSectionType === UnitShapeEnum.circle
  // The elevation is in metres and the sizes are in millimetres, so dividing by 2000 takes half
  // the height in metres. A centre at 3.00 with a height of 200 has its lower side at 2.90.
  // Without a height it is the level of the centre line.
  const lower = centerLineElevation - (isRound ? width : (height ?? 0)) / 2000
  return [
    isRound ? `∅${width}` : height ? `${width}×${height}` : String(width),
    ...(showHeight ? [`BL${signed(lower)}`] : []),
    ...(showAirVolume ? [`${airVolume}${airUnit.replace('^3', '³').replace('Kg', 'kg')}`] : []),
    ...(showSystem ? [$intl.formatMessage(hvacKeyToIntlId(lineType))] : []),
  ].join(' ')
}

/** In place of a distance that there no longer is. */
const UNKNOWN = '—'
/** Farther than any building. */
const FAR = 1e7

const arrows: Record<string, string> = { arrow: 'closedFilled', dot: 'dot' }
/**
 * The two strokes of a cross as x1, y1, x2, y2, in halves of its size.
 */
const CROSS = [
  [-1, -1, 1, 1],
  [-1, 1, 1, -1],
]

/** Tells something of a duct, with which it goes. */
export class DbAirDuctDimension extends DbLineLabel<DuctLabelParams> {
  static override readonly typeName = HvacType.CUSTOM_AIR_DUCT_DIMENSION
  static override readonly lineField = 'airDuctId'
  static override readonly refs: readonly RefPath[] = [
    ...lineRefs('airDuctId'),
    { path: 'customedProps.wallId', lone: 'drop' },
    { path: 'customedProps.textStyleId', type: RefIdType.TextStyle },
  ]
  static override readonly defaultProps = {
    ...{ type: 'text', text: '', textHeight: 3, drawingRatio: 100, gap: 1, arrowStyle: 'arrow', arrowSize: 2 },
    ...{ showHeight: true, showAirVolume: false, showSystem: false },
  }

  override onInitialized(): void {
    super.onInitialized()
    // The wall isn't the line to which the label belongs, so its changes are followed separately.
    this._drawing.followers.add(followWalls, 'notes')
  }
  override getDefaultLayer(): LayerAttrs {
    const duct = this.line
    const system = isDbAirDuct(duct) ? duct.customedProps.lineType : ''
    return ductLayer(system, LayerCategory.dimension, this._drawing)
  }
  private get wall(): DbWall | undefined {
    // Nothing when the id is missing or leads to something other than a wall.
    const wall = linked(this, this.customedProps.wallId)
    return wall instanceof DbWall ? wall : undefined
  }

  tellOf(duct: unknown): Partial<DuctLabelParams> | undefined {
    if (!isDbAirDuct(duct)) return undefined
    const { type, side, gap, drawingRatio } = this.customedProps
    // From the axis to the middle of the text: half the duct, the gap at the scale of the drawing,
    // and half the text. A duct 400 wide, a gap of 1 at 1:100 and a font size of 300 give 200 +
    // 100 + 150 = 450.
    const away = duct.halfWidth + gap * drawingRatio + this.fontSize / 2
    // A label without a side was put by hand. No offset is returned for it, so the one it has
    // isn't overwritten.
    const offset = side === undefined ? {} : { offset: { x: 0, y: side * away } }
    if (type === 'text' || type === 'arrow')
      return { text: ductText(duct.customedProps, this.customedProps), ...offset }
    const measured = type === 'length' ? this.lengthOf(duct) : this.wayToWall(duct)
    // Happens only when measuring to a wall, as a duct always has a length.
    if (!measured) {
      const { x, y } = this.toOwnFrame(this.footOn(duct))
      const side = { x, y: y + duct.halfWidth }
      // With a wall that can't be reached, both points fall together at the side of the duct and a
      // dash replaces the number. When the wall itself is gone, the last text and points stay.
      return this.wall ? { ...offset, measured: [side, side], text: UNKNOWN } : offset
    }
    const [from, to] = measured
    const { rotate } = this.attrs
    // Kept relative to the label, which is turned as a whole: the readable angle in the drawing
    // less the label's own.
    const turn = type === 'wall' && { turn: readable(rotate + 90, this.customedProps.layout) - rotate }
    return { ...offset, ...turn, measured, text: String(Math.round(Math.hypot(to.x - from.x, to.y - from.y))) }
  }
  /** What is measured at the duct lies along it, also when somebody has turned the label alone. */
  override setLines(lines: readonly ConnectionLine[]): void {
    super.setLines(lines)
    const { type, layout } = this.customedProps
    const [duct] = lines
    // The other two types may stay turned as their user left them.
    if (!duct || (type !== 'length' && type !== 'wall')) return
    const rotate = readable(toDegree(directionAngle(duct.axis.start, duct.axis.end)), layout)
    // The sine is near zero for opposite directions too, so a label turned by 180 degrees counts
    // as lying along the duct and isn't flipped.
    if (Math.abs(Math.sin(toRadian(rotate - this.attrs.rotate))) > SAME_WAY)
      this.replaceAttrs({ ...this.attrs, rotate })
  }
  private footOn({ axis }: DbAirDuct): Point {
    // The place on the axis that belongs to the position of the label. Moving the label along the
    // duct thus moves where it measures.
    return pointOn(axis, positionOn(axis, this.position))
  }
  private lengthOf({ start, end }: DbAirDuct): [Point, Point] {
    // Sorted from left to right in the label's frame, whichever way the duct was drawn.
    return [start, end].map((point) => this.toOwnFrame(point)).sort((a, b) => a.x - b.x) as [Point, Point]
  }
  /**
   * From the side of the duct straight to the face of the wall, wherever the label was put; nothing where that no longer
   * stands before it.
   */
  private wayToWall(duct: DbAirDuct): [Point, Point] | undefined {
    const { wall } = this
    const foot = this.footOn(duct)
    const face = wall && this.faceBefore(wall, foot)
    if (!face) return undefined
    const [{ x, y }, to] = [foot, face].map((point) => this.toOwnFrame(point))
    // Both points share the x of the foot, so the line runs straight across the duct. The first is
    // shifted from the axis to the side that faces the wall: with half a width of 200 and a face
    // at y 1500 it runs from 200 to 1500 and measures 1300.
    return [
      { x, y: y + Math.sign(to.y - y) * duct.halfWidth },
      { x, y: to.y },
    ]
  }
  private faceBefore(wall: DbWall, foot: Point): Point | undefined {
    const along = unitAt(toRadian(this.attrs.rotate))
    // For a wall parallel to the label, within `SAME_WAY`, the place is found along the wall.
    if (Math.abs(cross(along, travelAt(wall.axis, wall.axis.start))) < SAME_WAY) return placeAlongWall(wall, foot, 0)
    // For a slanted wall a line is laid through the foot, across the label and far out to both
    // sides, and cut with the faces of the wall. The nearest crossing counts; without one there is
    // no face.
    const [from, to] = [-FAR, FAR].map((way) => alongWay(foot, leftNormal(along), way))
    const met = facesOf(wall).flatMap((face) => new GeoLine(from, to).intersectWith(face))
    return met.sort((a, b) => distance(a, foot) - distance(b, foot))[0]
  }

  // ----- what it shows -----

  override buildTemplateEntitiesAttributes(props: DuctLabelParams): TemplateRecord[] {
    const { type, text, offset = { x: 0, y: 0 }, measured, drawingRatio, arrowSize, arrowStyle } = props
    // Paper size at the scale of the drawing: an arrow of 2 at 1:100 is 200 long.
    const size = arrowSize * drawingRatio
    if (type === 'text') return [this.textRecord(text, offset)]
    if (type === 'arrow') {
      // Half the length of the text, estimated from its number of characters. "400×200" has 7, so
      // at a font size of 300 this is 0.38 × 7 × 300 = 798.
      const half = 0.38 * text.length * this.fontSize
      const shelf = offset.y - 0.75 * this.fontSize
      // The leader meets the shelf under the text at the end nearer to the duct: the left one when
      // the text stands to the right, otherwise the right one.
      const near = { x: offset.x + (offset.x > 0 ? -half : half), y: shelf }
      const far = { x: offset.x + (offset.x > 0 ? half : -half), y: shelf }
      const tip = { x: 0, y: 0 }
      // The sign sits at the origin of the label and points from the shelf to the duct.
      return [
        ...[lineStroke(tip, near), lineStroke(near, far), this.textRecord(text, offset)],
        ...signAt(tip, { arrowStyle, size, angle: directionAngle(near, tip) }),
      ]
    }
    // Before anything was measured there is only the text.
    if (!measured) return [this.textRecord(text, offset)]
    const [from, to] = measured
    if (type === 'wall') {
      // The text is turned by `turn` to read along the measured line, which runs across the label.
      const written = { ...this.textRecord(text, this.textAt(props)), rotate: props.turn ?? 0 }
      return [lineStroke(from, to), ...ticks([from, to], size / 2), written]
    }
    // Along the duct, at the height of its line.
    const line = [from, to].map(({ x }) => ({ x, y: offset.y }))
    const over = { x: (from.x + to.x) / 2, y: offset.y + 0.75 * this.fontSize }
    // The lines from the duct reach half a sign past the measuring line, on the side away from the
    // duct. Where both are at the same height the difference is 0, and `|| 1` sends them upwards.
    const beyond = Math.sign(offset.y - from.y || 1) * size
    return [
      lineStroke(line[0], line[1]),
      ...[from, to].map((end) => lineStroke(end, { x: end.x, y: offset.y + beyond / 2 })),
      ...ticks(line, size / 2),
      this.textRecord(text, over),
    ]
  }

  // ----- the centre line isn't drawn through its text -----

  get textPlace(): Point {
    return this.toDrawing(this.textAt())
  }
  override gapOn(): number {
    const { type, text } = this.customedProps
    // Only a plain text that covers the axis needs a gap. At a font size of 300 one at y 100 does,
    // one at y 150 doesn't.
    if (type !== 'text' || Math.abs(this.textAt().y) >= this.fontSize / 2) return 0
    const { typeName, ...record } = this.textRecord(text, this.textAt())
    // The real width is taken from a temporary text, not estimated. The half font size added below
    // leaves a quarter free at either end.
    const { leftBottom, rightBottom } = this._drawing
      .createTempEntity<DbMultiText>(typeName, record)
      .getTextAreaAroundPoints()
    return distance(leftBottom, rightBottom) + this.fontSize / 2
  }

  // ----- its text is where one puts it -----

  private textAt({ offset, type, measured, turn = 0 }: DuctLabelParams = this.customedProps): Point {
    // An offset goes before all else. Without one, the text of a wall distance stands beside the
    // middle of its line, by 0.75 of the font size in the direction of `turn`, and other texts
    // stand at the origin.
    if (offset || type !== 'wall' || !measured) return offset ?? { x: 0, y: 0 }
    return add(midPoint(...measured), rotateVector({ x: 0, y: 0.75 * this.fontSize }, toRadian(turn)))
  }
  override getRelativeGripPoints(): Point[] {
    return [this.textAt()]
  }
  override moveGripPointsAt(_index: number, newPos: Point): void {
    this.putText(newPos)
  }
  /** The duct doesn't move it any more. */
  putText(point: Point): void {
    const offset = this.toOwnFrame(point)
    this.updateCustomedProps((props) => {
      props.offset = offset
      // Without a side `tellOf` returns no offset any more, so the place chosen here outlasts
      // later changes of the duct.
      delete props.side
    })
  }
}

/** A wall that was moved is as far away as it is now. */
function followWalls(changes: PendingChanges): void {
  const walls = [...changes.updateItems.values()].filter((one) => one instanceof DbWall)
  // Spares going through the labels of the drawing when no wall was changed.
  if (!walls.length) return
  for (const label of entitiesOfType(changes.drawing, HvacType.CUSTOM_AIR_DUCT_DIMENSION)) {
    const { wallId } = (label as DbAirDuctDimension).customedProps
    // A label without a wall is passed over, as are those that name a wall which stayed as it was.
    if (wallId && walls.some((wall) => isNamed([wallId], wall))) writeAnew(label as DbAirDuctDimension, changes)
  }
}

/** Strokes across the ends of a measured line. */
const ticks = (points: readonly Point[], size: number): TemplateRecord[] =>
  points.map(({ x, y }) => lineStroke({ x: x - size, y: y - size }, { x: x + size, y: y + size }))

function signAt(tip: Point, { arrowStyle, size, angle }: { arrowStyle: string; size: number; angle: number }) {
  if (arrowStyle === 'cross')
    return CROSS.map(([x1, y1, x2, y2]) => {
      // The corners lie half a size from the tip: with a size of 200, at 100 to either side.
      const at = (x: number, y: number) => ({ x: tip.x + (x * size) / 2, y: tip.y + (y * size) / 2 })
      return lineStroke(at(x1, y1), at(x2, y2))
    })
  // A style without an entry in `arrows` is asked for as `none`. The attributes are spread,
  // because a template record holds them beside its type name.
  return arrowRecords(arrows[arrowStyle] ?? 'none', { tip, angle, size }).map(
    ({ typeName, attrs }): TemplateRecord => ({ typeName, ...attrs }),
  )
}

export const isDbAirDuctDimension = (object: unknown): object is DbAirDuctDimension =>
  object instanceof DbAirDuctDimension
