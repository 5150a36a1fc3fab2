/*
 * Models a straight pipe as two points plus a set of properties, and turns edits from grips,
 * panel, property palette and format painter into new properties. The axis, the heights of both
 * ends, the gaps and the drawn strokes are derived from those properties. The joint methods answer
 * questions the base class asks when pipes are parted, joined or matched with devices on them. The
 * panel and the palette go through the helpers of properties.ts first, and what those don't handle
 * goes to the base class or the general entity attributes.
 */
import { equal } from '#common/objects.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import { isDbLine } from '#database/entities/line/line.ts'
import { isDbPolyline } from '#database/entities/polyline/polyline.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint, midPoint, sub } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { type Axis, type End, endPoint } from '#plugins/shared/joints/axis.ts'
import type { ConnectionLine } from '#plugins/shared/lines/contacts.ts'
import { type Span, shownPieces } from '#plugins/shared/lines/gaps.ts'
import { DbBaseWaterPipe } from '#plugins/shared/pipes/baseWaterPipe.ts'
import { stroke } from '#plugins/shared/pipes/strokes.ts'
import { HvacType } from '../../names.ts'
import { isShowHvacPipeWidth } from '../../settings/pipelineSetting.ts'
import {
  getPipeProperty,
  type PipeLook,
  pipePanelFields,
  propertiesOf,
  setPipeProperty,
  withPanelValues,
} from './properties.ts'
import { type CondensatePipeProps, defaultPipe } from './props.ts'

/** Taken over by the format painter. */
const formattedKeys = [
  ...['material', 'shelter', 'elevation', 'insideDiameter', 'prefix', 'slope', 'dimensionType', 'liquid', 'gas'],
] as const
/** What two stretches have in common that can be one pipe. */
const alikeKeys = ['type', 'insideDiameter', 'prefix', 'material', 'lineWeight', 'liquid', 'gas'] as const

/**
 * Stands in for a missing end, so a pipe without points still has an axis, of no length at the
 * origin.
 */
const NOWHERE: Point = { x: 0, y: 0 }
/**
 * Used where the drawing ratio is missing or 0, which would otherwise make widths and line type
 * scales 0 or NaN.
 */
const DEFAULT_RATIO = 100

/** One straight run of a pipe for water, condensate or refrigerant. */
export class DbCondensatePipe extends DbBaseWaterPipe<CondensatePipeProps> {
  static override readonly typeName: string = HvacType.CONDENSATE_PIPE
  static override readonly defaultProps: object = defaultPipe

  // ----- where it runs -----

  protected curveOf({ points: [start = NOWHERE, end = NOWHERE] }: CondensatePipeProps): Axis {
    // The defaults apply to each end by itself: with one point given, the axis runs from there to
    // the origin.
    return new GeoLine(start, end)
  }
  /**
   * The inverse of curveOf. The ends are copied so that the new properties don't hold the point
   * objects of the axis.
   */
  protected alongCurve(props: CondensatePipeProps, { start, end }: Axis): CondensatePipeProps {
    return { ...props, points: [copyPoint(start), copyPoint(end)] }
  }
  get jointKeys(): readonly string[] {
    return ['points', 'type', 'elevation', 'endElevation', 'shelter']
  }
  /**
   * An end height left out means a level pipe: elevation 3 alone gives [3, 3]. Changing the
   * elevation of such a pipe therefore moves both ends.
   */
  override heightsOf({ elevation, endElevation = elevation }: CondensatePipeProps): readonly [number, number] {
    return [elevation, endElevation]
  }
  /**
   * Looks redundant, but a class that declares just the setter hides the inherited getter, and
   * reading endElevation would give undefined.
   */
  override get endElevation(): number {
    return super.endElevation
  }
  override set endElevation(endElevation: number) {
    this.write({ endElevation })
  }
  /** A level one keeps its one height, and the end that isn't moved its own. */
  override setHeight(end: End, height: number): void {
    const { elevation, endElevation } = this
    // Both heights are written though one changes. With elevation 3 and no end height stored,
    // writing a start of 2.5 alone would lower the end too; this way the pipe becomes 2.5 to 3.
    const next = end === 'start' ? { elevation: height, endElevation } : { elevation, endElevation: height }
    if (next.elevation !== elevation || next.endElevation !== endElevation) this.write(next)
  }
  private get isLevel(): boolean {
    return this.elevation === this.endElevation
  }

  // ----- joints -----

  override get standpipeType(): string {
    return HvacType.HVAC_STANDPIPE
  }
  override get standpipeSize(): object {
    const { insideDiameter: diameter, material, liquid, gas } = this.customedProps
    // The two refrigerant sizes go along as a pair or not at all: if either is missing or 0, the
    // spread adds nothing and the diameter alone tells the size.
    return { diameter, material, ...(liquid && gas && { liquidPipe: liquid, gasPipe: gas }) }
  }
  protected override stretchOf(from: Point, to: Point): Partial<CondensatePipeProps> {
    // A level pipe changes nothing, so its parts go on without an end height of their own if it
    // had none. A slanted one rising from 0 to 2 over 2000, cut at 500, gives parts from 0 to 0.5
    // and from 0.5 to 2.
    return this.isLevel ? {} : { elevation: this.heightAt(from), endElevation: this.heightAt(to) }
  }
  override isAlike(end: End, line: ConnectionLine, itsEnd: End): boolean {
    // The cast takes for granted that the other line carries pipe properties. Equal properties are
    // necessary but not enough: the base class still has its say about the two ends.
    const [own, its] = [this.customedProps, (line as ConnectionLine & DbCondensatePipe).customedProps]
    return alikeKeys.every((key) => equal(own[key], its[key])) && super.isAlike(end, line, itsEnd)
  }
  /** Valves of this discipline, and standpipes of the same system. */
  override isMyDevice({ typeName, attrs }: DbEntity): boolean {
    // Accepted before the system is looked at, so a valve fits a pipe of whatever type.
    if (typeName === HvacType.HVAC_VALVE) return true
    const { type } = this.customedProps
    // A pipe without a type takes standpipes of every system. Spaces around either name don't
    // count.
    return typeName === HvacType.HVAC_STANDPIPE && (!type || attrs.customedProps.type.trim() === type.trim())
  }

  // ----- what it shows -----

  override getDisplayWidth(): number {
    const { lineWeight = 0, drawingRatio } = this.customedProps
    // Weight on paper times the ratio gives the width in the drawing: 0.5 at 100 is 50. With the
    // setting off the width is 0.
    return isShowHvacPipeWidth(this._drawing) ? lineWeight * (drawingRatio || DEFAULT_RATIO) : 0
  }
  protected drawnRecords(hidden: readonly Span[]): TemplateRecord[] {
    return pipeStrokes(this.customedProps, this.getDisplayWidth(), hidden)
  }

  // ----- grips -----

  override getGripPoints(): GripPoint[] {
    const { start, end } = this
    // The order is a contract: moveGripPointsAt and getStartGripPoint take index 0 for the start,
    // 1 for the middle and the last for the end.
    return [start, midPoint(start, end), end].map(copyPoint)
  }
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    // Measured from the pipe as it was when the drag began, not from its present state.
    const { axis, customedProps } = originEntity as DbCondensatePipe
    const { start, end } = axis
    if (index === 1) {
      // Back to the original points first, then one move by the whole offset. Without this,
      // repeated calls during a drag would add up: from a middle at (1000, 0) to (1000, 300) the
      // move is (0, 300) however often it is called.
      this.write({ points: customedProps.points })
      this.translate(sub(newPos, midPoint(start, end)))
    } else this.moveEnd(index === 0 ? 'start' : 'end', newPos)
  }
  /** With fields at the cursor, which show the new length, the end that stays. */
  override getStartGripPoint(index: number, originEntity: DbEntity = this, isDynamic = false): Point | undefined {
    if (index === 1) return undefined
    const { axis } = originEntity as DbCondensatePipe
    // Index 0 gives the start normally and the end when dynamic; index 2 gives the end normally
    // and the start when dynamic. The middle grip has no such point.
    return endPoint(axis, (index === 0) === isDynamic ? 'end' : 'start')
  }

  // ----- panel, properties and painter -----

  readonly fields = pipePanelFields
  readonly panelKey = 'hvacPipePanel'
  panelValues(): Record<string, unknown> {
    const { layerId, color, lineType } = this.attrs
    const slope = this.getPropertyByKey('slope')
    // The computed slope and end height come after the spread so that they win over stored ones,
    // which may be absent.
    return { ...this.customedProps, slope, endElevation: this.endElevation, layerId, color, lineType }
  }
  override editEntityByUIParams({
    layerId,
    color,
    lineType,
    ...changes
  }: Partial<CondensatePipeProps & PipeLook>): void {
    // Pipe properties are written in one go; layer, colour and line type follow one by one, and
    // those left undefined keep their value.
    this.writeProps(withPanelValues(this.customedProps, changes))
    for (const [key, value] of Object.entries({ layerId, color, lineType }))
      if (value !== undefined) this.setProperty(key, value)
  }

  override getProperty(): PropertyGroup[] {
    return [...super.getProperty({ withShapes: false }), propertiesOf(this.customedProps)]
  }
  override getPropertyByKey(key: string): unknown {
    // With ?? a 0 or an empty text from the pipe counts as an answer; the base class is asked only
    // for null or undefined.
    return (
      getPipeProperty(this.customedProps, key) ??
      super.getPropertyByKey(key === 'displayLineWeight' ? 'lineWeight' : key)
    )
  }
  override setProperty(key: string, value: unknown): void {
    // A result means the key belongs to the pipe, and it is the complete new set of properties.
    // Otherwise the entity itself handles the key.
    const next = setPipeProperty(this.customedProps, key, value)
    if (next) this.writeProps(next)
    else super.setProperty(key, value)
  }

  override format(source: DbEntity, options?: FormatOptions): void {
    super.format(source, options)
    // The general part above applies to a source of whatever kind; the pipe properties can come
    // only from another pipe.
    if (!isDbCondensatePipe(source)) return
    const its = source.customedProps
    this.write(Object.fromEntries(formattedKeys.map((key) => [key, its[key as 'material']])))
  }
  override formatNeedDeleteTarget(target: DbEntity): boolean {
    // The same two kinds that specialFormat can replace by pipes.
    return isDbLine(target) || isDbPolyline(target)
  }
  /** Pipes like this one along the target; what stands on them they find by themselves. */
  override specialFormat(target: DbEntity): DbEntity[] {
    const items = isDbPolyline(target) ? target.dataArray() : []
    // Only the ends of each side are used, so a side of a polyline becomes a straight pipe
    // whatever its shape. A target of another kind gives no spans and so no pipes.
    const spans = isDbLine(target) ? [target.getEndPoints()] : items.map((item) => [item.startPoint, item.endPoint])
    return spans.map(([start, end]) => {
      const made = this.withProps(this.pieceProps(new GeoLine(start, end)))
      // The new pipes join the parent of the target, so they stay in the same container as what
      // they replace.
      if (target.parentId) made.setParentId(target.parentId, true)
      return made
    })
  }
}

/** What a pipe is drawn with. Letters in its line are as large as on paper. */
export function pipeStrokes(
  { points: [start, end], drawingRatio }: CondensatePipeProps,
  width: number,
  hidden: readonly Span[],
): TemplateRecord[] {
  // Without both ends there is nothing to draw, unlike curveOf, which falls back to the origin.
  if (!start || !end) return []
  const lineTypeScale = drawingRatio || DEFAULT_RATIO
  // One record for each visible piece: a pipe of 2000 hidden from 925 to 1075 gives two strokes, 0
  // to 925 and 1075 to 2000.
  return shownPieces(new GeoLine(start, end), hidden).map((piece) => ({ ...stroke(piece, width), lineTypeScale }))
}

export const isDbCondensatePipe = (object: unknown): object is DbCondensatePipe => object instanceof DbCondensatePipe
