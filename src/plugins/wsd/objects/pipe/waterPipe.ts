/*
 * Models one pipe run whose geometry, label, flow arrow, openings and heights all sit in a single
 * `customedProps` record. An edit builds a new record, mostly with `withCurve` and the label
 * helpers, and hands it to `writeProps` or `write`. Label and arrow are stored as points of their
 * own, so whatever changes the axis has to bring them along. When pipes are parted or joined,
 * `stretchOf` decides what a part keeps, `isAlike` whether two may become one, and `takeOver` what
 * the survivor gains. Two followers registered on initialisation react to changes elsewhere in the
 * drawing.
 */
import { equal } from '#common/objects.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { CustomAttrs } from '#database/entities/block/customBlockEntity.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import { copyPoint, midPoint, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { type Axis, type End, isArc, pointOn, positionOn, transformedAxis } from '#plugins/shared/joints/axis.ts'
import { axisEntity } from '#plugins/shared/joints/axisEdits.ts'
import { DbBaseWaterPipe } from '#plugins/shared/pipes/baseWaterPipe.ts'
import { isLevel } from '#plugins/shared/pipes/heights.ts'
import { entitiesOfType } from '#plugins/shared/lines/beside.ts'
import { type ConnectionLine, isDevice, isNamed } from '#plugins/shared/lines/contacts.ts'
import type { Span } from '#plugins/shared/lines/gaps.ts'
import { WaterType } from '../../names.ts'
import { PipelineKind } from '../../settings/kinds.ts'
import { getPipelineSetting } from '../../settings/pipelineSetting.ts'
import { pipeContent } from './content.ts'
import {
  flowLine,
  followedLabel,
  labelAlong,
  labelBeside,
  labelText,
  letterHeight,
  movedLabel,
  placedLabel,
} from './label.ts'
import { type PipeLook, pipePanelFields, withPanelValues } from './panel.ts'
import { getPipeProperty, pipeProperties, setPipeProperty } from './properties.ts'
import { followSlopes } from './slope.ts'
import {
  curveOf,
  defaultPipe,
  isDrawn,
  openingsOfBoth,
  type PipeLabel,
  ratioOf,
  type WaterPipeProps,
  withCurve,
} from './props.ts'

/**
 * Paths within the record that hold ids of other objects, where `[]` steps through the elements of
 * an array.
 */
const refs: readonly RefPath[] = [
  { path: 'customedProps.connectIds[]', lone: 'drop' },
  { path: 'customedProps.brokenPipeSymbolPairs[].startSymbolId', lone: 'drop' },
  { path: 'customedProps.brokenPipeSymbolPairs[].endSymbolId', lone: 'drop' },
  { path: 'customedProps.dimensionLayerId', type: RefIdType.Layer },
  { path: 'customedProps.textLayer', type: RefIdType.Layer },
  { path: 'customedProps.text.layerId', type: RefIdType.Layer },
  { path: 'customedProps.text.textStyleId', type: RefIdType.TextStyle },
]

/** Taken over by the format painter. */
const formattedKeys = [
  'type',
  'material',
  'diameter',
  'prefix',
  'shelter',
  'slope',
  'startElevation',
  'endElevation',
  'dimensionType',
  'lineWeight',
  'drawingRatio',
] as const satisfies readonly (keyof WaterPipeProps)[]
/** What two stretches have in common that can be one pipe. */
const alikeKeys = ['type', 'diameter', 'prefix', 'material', 'lineWeight'] as const

/** One run of a pipe for water, straight or round. */
export class DbWaterPipe extends DbBaseWaterPipe<WaterPipeProps> {
  static override readonly typeName: string = WaterType.WATER_PIPE
  static override readonly refs = refs
  static override readonly defaultProps: object = defaultPipe

  override onInitialized(): void {
    super.onInitialized()
    // Both followers are module-level functions, so each pipe hands over the same reference and
    // not a closure of its own.
    this._drawing.followers.add(followPipeWidth, 'hosted')
    this._drawing.followers.add(followPipeSlopes, 'notes')
  }
  /**
   * The base fills the record first, then `points` and the label's place are derived from it. With
   * either end missing the record passes through as filled. Without a label `placed` is undefined,
   * and spreading that adds nothing.
   */
  override beforeSetAttrs(record: CustomAttrs<WaterPipeProps>): CustomAttrs<WaterPipeProps> {
    const filled = super.beforeSetAttrs(record)
    const { pipeItem, text } = filled.customedProps
    if (pipeItem.startPoint && pipeItem.endPoint) {
      const placed = text && { text: placedLabel(text, filled.customedProps) }
      filled.customedProps = { ...filled.customedProps, points: [pipeItem.startPoint, pipeItem.endPoint], ...placed }
    }
    return filled
  }

  // ----- where it runs -----

  protected curveOf(props: WaterPipeProps): Axis {
    // The bare name is the imported function, not this method, so there is no recursion.
    return curveOf(props)
  }
  /** Its label stays as long as it stands beside the pipe. */
  protected alongCurve(props: WaterPipeProps, axis: Axis): WaterPipeProps {
    // The arrow is worked out afresh from the new axis, since its old points may lie on a stretch
    // that is gone. The label is measured against the old props and the old curve, because its
    // position was set for those.
    const next = withCurve(props, axis)
    if (props.pipeFlowLine) next.pipeFlowLine = flowLine(next)
    // Of a label that another has taken away there may only be a part again.
    if (props.text) next.text = labelAlong(placedLabel(props.text, props), next, curveOf(props))
    return next
  }
  /**
   * Unlike `alongCurve`, this sends the stored points through the same matrix as the axis. An
   * arrow or label that was dragged by its grip therefore keeps its place relative to the pipe.
   */
  protected override movedBy(props: WaterPipeProps, tf: MatrixRecord): WaterPipeProps {
    const next = withCurve(props, transformedAxis(curveOf(props), tf))
    if (props.pipeFlowLine) next.pipeFlowLine = props.pipeFlowLine.map((point) => transform(point, tf))
    if (props.text) next.text = movedLabel(props.text, tf, curveOf(props))
    // The spread keeps the symbol ids of each pair; only its two points are replaced.
    if (props.brokenPipeSymbolPairs.length)
      next.brokenPipeSymbolPairs = props.brokenPipeSymbolPairs.map((pair) => ({
        ...pair,
        start: transform(pair.start, tf),
        end: transform(pair.end, tf),
      }))
    return next
  }
  get jointKeys(): readonly string[] {
    return ['pipeItem', 'type', 'startElevation', 'endElevation', 'shelter', 'diameter']
  }
  toLine(): DbEntity {
    // Only the two ends go in, so a round pipe comes out as its chord.
    return axisEntity(this, new GeoLine(this.start, this.end))
  }
  override get standpipeType(): string {
    return WaterType.WSD_STANDPIPE
  }
  override get standpipeSize(): object {
    const { diameter, material } = this.customedProps
    return { diameter, material }
  }
  /** Its system, by which its layers are found. */
  getCategory(): string {
    // Trimmed here and again on the other side in `isMyDevice`, so stray blanks don't set two
    // systems apart.
    return this.customedProps.type.trim()
  }

  /** Two people may have changed where it is open, and where it runs. */
  override carriedOver(
    ...records: [CustomAttrs<WaterPipeProps>, CustomAttrs<WaterPipeProps>, CustomAttrs<WaterPipeProps>]
  ): CustomAttrs<WaterPipeProps> {
    const carried = super.carriedOver(...records)
    // The records come in the order theirs, former, ours, and `openingsOfBoth` needs all three to
    // tell an added opening from a removed one.
    const [theirs, former, ours] = records.map(({ customedProps }) => customedProps.brokenPipeSymbolPairs)
    // With no openings left on either side there is nothing to merge, even if the former record
    // had some.
    if (!theirs.length && !ours.length) return carried
    const brokenPipeSymbolPairs = openingsOfBoth(theirs, former, ours)
    return { ...carried, customedProps: { ...carried.customedProps, brokenPipeSymbolPairs } }
  }

  // ----- what it shows -----

  protected override get isAlikeOnLayers(): boolean {
    return true
  }
  /**
   * Zero stands for a plain line. With the setting on, a line weight of 0.5 at a ratio of 100
   * gives a width of 50.
   */
  override getDisplayWidth(): number {
    const { customedProps } = this
    return getPipelineSetting(this._drawing).isShowPipeWidth ? customedProps.lineWeight * ratioOf(customedProps) : 0
  }
  protected drawnRecords(hidden: readonly Span[]): TemplateRecord[] {
    return pipeContent(this.customedProps, this.getDisplayWidth(), hidden)
  }
  override calculateBbox(): Bbox {
    const { customedProps } = this
    // A pipe that isn't drawn answers a box of no size at the origin, before the base is asked for
    // one.
    if (!isDrawn(customedProps)) return { minX: 0, minY: 0, maxX: 0, maxY: 0 }
    const boxes = [super.calculateBbox()]
    const { pipeFlowLine: flow } = customedProps
    // A hidden arrow keeps its points in the record, so the flag has to be tested too or the box
    // would grow around nothing visible.
    if (customedProps.showPipeFlow && flow?.length) boxes.push(new GeoLine(flow[0], flow[1]).getBbox())
    const label = this.getMultiText()
    if (label) boxes.push(label.bbox())
    return mergeBboxArray(boxes)
  }

  /**
   * Picks the text record out of the pipe's ordinary content, so box and drawing agree on the
   * label. Width 0 and no hidden spans will do, as the other records are thrown away. Undefined if
   * the content has no text.
   */
  getMultiText(): DbEntity | undefined {
    const record = pipeContent(this.customedProps, 0, []).find(({ typeName }) => typeName === ObjectNameEnum.MultiText)
    return record && this._drawing.createTempEntity(ObjectNameEnum.MultiText, record)
  }
  /** Puts a label beside the pipe and keeps it. */
  updateDiameterDimTxt(label?: Partial<PipeLabel>): PipeLabel | null {
    if (!label) return null
    // The size is spread last and so wins over one given in `label`.
    const text = { ...labelBeside(this.customedProps, label), fontSize: letterHeight(this.customedProps) }
    this.write({ text })
    return text
  }
  override drawingRatioChange(drawingRatio: number): void {
    // Written as a negation so that NaN is turned away along with zero and negative ratios.
    if (!(drawingRatio > 0)) return
    const { customedProps: props } = this
    // Sizes are scaled from the ratio that held so far: going from 100 to 50 gives 0.5, which
    // halves the arrow and the letters. The same ratio again gives 1 and leaves them as they are.
    const factor = drawingRatio / ratioOf(props)
    const next = { ...props, drawingRatio, ...(props.arrowSize && { arrowSize: props.arrowSize * factor }) }
    // A label without a size of its own starts from the height at the old ratio, because the
    // factor is still to be applied.
    if (props.text) next.text = { ...props.text, fontSize: (props.text.fontSize ?? letterHeight(props)) * factor }
    // Comes after the new ratio and arrow size are in `next`, from which it is worked out.
    next.pipeFlowLine = flowLine(next)
    this.writeProps(next)
  }

  // ----- joints -----

  /** The label and the arrow stay with the part beside which they stand. */
  protected override stretchOf(from: Point, to: Point): Partial<WaterPipeProps> {
    const { axis, customedProps } = this
    // Sorted because the stretch may be given against the direction of the axis.
    const [low, high] = [positionOn(axis, from), positionOn(axis, to)].sort((a, b) => a - b)
    // A part owns its lower end but not its upper one, except at the end of the pipe. Cut at 0.5,
    // a label standing exactly there goes to the part from 0.5 to 1 and not to both. Clamping
    // gives a label beyond an end, say at 1.2, to the last part.
    const isWithin = (point: Point) => {
      const at = Math.min(1, Math.max(0, positionOn(axis, point)))
      return at >= low - 1e-9 && (at < high - 1e-9 || high >= 1 - 1e-9)
    }
    const { text, pipeFlowLine: flow, brokenPipeSymbolPairs: pairs } = customedProps
    const heights = super.stretchOf(from, to)
    // The flags can only be switched off here: a label or arrow that was hidden stays hidden in
    // each part.
    return {
      ...heights,
      brokenPipeSymbolPairs: pairs.filter(({ start, end }) => isWithin(midPoint(start, end))),
      ...(text && { labelPipeDim: customedProps.labelPipeDim && isWithin(text.position) }),
      ...(flow?.length && { showPipeFlow: customedProps.showPipeFlow && isWithin(midPoint(flow[0], flow[1])) }),
    }
  }
  override isAlike(end: End, line: ConnectionLine, itsEnd: End): boolean {
    // The cast takes for granted that the other line is a water pipe as well.
    const [own, its] = [this.customedProps, (line as ConnectionLine & DbWaterPipe).customedProps]
    return alikeKeys.every((key) => equal(own[key], its[key])) && super.isAlike(end, line, itsEnd)
  }
  override takeOver(line: ConnectionLine): void {
    super.takeOver(line)
    // Read after the base has done its part, so that what it wrote is included.
    const { customedProps: own } = this
    const { customedProps: its } = line as ConnectionLine & DbWaterPipe
    // Openings of both are kept. Its own label and arrow have precedence; the other's label comes
    // with its text, while of the arrow only the flag is taken and the points remain this pipe's.
    this.write({
      brokenPipeSymbolPairs: [...own.brokenPipeSymbolPairs, ...its.brokenPipeSymbolPairs],
      ...(its.labelPipeDim && !own.labelPipeDim && { labelPipeDim: true, text: its.text }),
      ...(its.showPipeFlow && !own.showPipeFlow && { showPipeFlow: true }),
    })
  }

  /** Sprinklers belong to pipes that feed them, what has a system of its own to pipes of that system. */
  override isMyDevice(entity: DbEntity): boolean {
    const { customedProps = {}, customType } = entity.attrs
    const type = this.getCategory()
    if (customType === WaterType.Nozzle) return type === PipelineKind.spray
    // A valve needs no matching system: it belongs if it lies at the pipe's height at that spot,
    // or if it already names this pipe among its lines.
    if (customType === WaterType.SYSTEM_VALVE)
      return (
        isLevel(customedProps.elevation, this.heightAt(entity.attrs.position)) ||
        (isDevice(entity) && isNamed(entity.lineIds, this))
      )
    // A standpipe keeps its system in `type`, other devices in `pipeType`.
    const own = customedProps.pipeType ?? (customType === WaterType.WSD_STANDPIPE ? customedProps.type : undefined)
    // An unknown system on either side counts as a match; only two known and different ones part
    // device and pipe.
    return own === undefined || !type || String(own).trim() === type
  }

  /** Without its two symbols a pipe is whole again. Answers the other one. */
  removeRefBrokenSymbol(id: string): string | undefined {
    const { brokenPipeSymbolPairs: pairs } = this.customedProps
    const pair = pairs.find(({ startSymbolId, endSymbolId }) => startSymbolId === id || endSymbolId === id)
    if (!pair) return undefined
    // Compared by identity, so just the pair that was found goes. `pair` still holds both ids for
    // the answer below.
    this.write({ brokenPipeSymbolPairs: pairs.filter((one) => one !== pair) })
    return pair.startSymbolId === id ? pair.endSymbolId : pair.startSymbolId
  }

  // ----- grips -----

  override getGripPoints(): GripPoint[] {
    // The order is a contract with `moveGripPointsAt`: 0 start, 1 middle, 2 end, then the arrow's
    // points if shown, then the label. With a two-point arrow the label is grip 5, without one it
    // is grip 3. Copies keep callers from altering the stored points.
    const { axis, customedProps } = this
    const { showPipeFlow, pipeFlowLine = [], labelPipeDim, text } = customedProps
    const others = [...(showPipeFlow ? pipeFlowLine : []), ...(labelPipeDim && text ? [text.position] : [])]
    return [axis.start, pointOn(axis, 0.5), axis.end, ...others].map(copyPoint)
  }
  /**
   * Positions are reckoned from `originEntity`, the state before the drag, so repeated calls
   * during one drag don't add up.
   */
  override moveGripPointsAt(index: number, newPos: Point, kind?: unknown, originEntity: DbEntity = this): void {
    const origin = originEntity as DbWaterPipe
    const former = origin.customedProps
    if (index === 1) {
      // Back to the start of the drag before the whole offset is applied. With the middle at 500
      // and the cursor at 600, then 700, the second call moves by 200 from the origin and not from
      // 600.
      this.writeProps(former)
      this.translate(sub(newPos, origin.getGripPoints()[1]))
      return
    }
    if (index === 0 || index === 2) {
      const moved = this.draggedAxis(origin.axis, index === 0 ? 'start' : 'end', newPos, kind)
      // A drag that would leave no length, or no arc, is ignored and the last good shape stays.
      if (!moved || samePoint(moved.start, moved.end)) return
      const next = withCurve(this.customedProps, moved)
      if (former.pipeFlowLine) next.pipeFlowLine = flowLine(next)
      if (former.text) next.text = followedLabel(former.text, origin.axis, moved)
      this.writeProps(next)
      return
    }
    // Counts the arrow's points as `getGripPoints` does, none while it is hidden, or the label's
    // index would be off.
    const flow = former.showPipeFlow ? (former.pipeFlowLine ?? []) : []
    // `with` answers a new array and leaves that of the origin untouched.
    if (index - 3 < flow.length) this.write({ pipeFlowLine: flow.with(index - 3, copyPoint(newPos)) })
    else if (former.text) this.write({ text: { ...former.text, position: copyPoint(newPos) } })
  }
  private draggedAxis(axis: Axis, end: End, newPos: Point, kind: unknown): Axis | undefined {
    if (!isArc(axis)) return end === 'start' ? new GeoLine(newPos, axis.end) : new GeoLine(axis.start, newPos)
    // An arc's new shape is left to a temporary arc entity. It is altered by the move, hence the
    // second, untouched one as the origin.
    const arc = axisEntity(this, axis)
    // The first grip of an arc is its centre.
    arc.moveGripPointsAt(end === 'start' ? 1 : 3, newPos, kind, axisEntity(this, axis))
    const moved = arc.toGeo() as Axis | undefined
    return moved && isArc(moved) ? moved : undefined
  }
  /** With fields at the cursor, which show the new length, the end that stays. */
  override getStartGripPoint(index: number, originEntity: DbEntity = this, isDynamic = false): Point | undefined {
    // The middle, the arrow and the label have no end to answer.
    if (index !== 0 && index !== 2) return undefined
    const { start, end } = (originEntity as DbWaterPipe).axis
    // Grip 0 answers the start normally and the end when dynamic; grip 2 the other way round.
    return (index === 0) === isDynamic ? end : start
  }

  // ----- panel, properties and painter -----

  readonly fields = pipePanelFields
  readonly panelKey = 'waterPanel'
  /**
   * Layer, colour and line type live in `attrs`, beside the record, and are added here. The slope
   * is read as a property and replaces the stored one.
   */
  panelValues(): Record<string, unknown> {
    const { layerId, color, lineType } = this.attrs
    return { ...this.customedProps, slope: this.getPropertyByKey('slope'), layerId, color, lineType }
  }
  override editEntityByUIParams({ layerId, color, lineType, ...changes }: Partial<WaterPipeProps & PipeLook>): void {
    this.writeProps(withPanelValues(this.customedProps, changes))
    // Undefined means the panel left the value alone; null or an empty value is still set.
    for (const [key, value] of Object.entries({ layerId, color, lineType }))
      if (value !== undefined) this.setProperty(key, value)
  }

  override getProperty(): PropertyGroup[] {
    return [...super.getProperty({ withShapes: false }), pipeProperties]
  }
  override getPropertyByKey(key: string): unknown {
    // Only null and undefined fall through to the base; 0, false and an empty text are answers.
    return getPipeProperty(this, key) ?? super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    const next = setPipeProperty(this.customedProps, key, value)
    if (next) this.writeProps(next)
    else super.setProperty(key, value)
  }
  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    // From an object of another kind only what the base copies is taken.
    if (!isDbWaterPipe(baseModel)) return
    const its = baseModel.customedProps
    const taken = Object.fromEntries(formattedKeys.map((key) => [key, its[key]])) as Partial<WaterPipeProps>
    const { text } = this.customedProps
    // The label's text is made from the merged values, so a pipe of 40 painted with 65 reads DN65,
    // while the label keeps its position.
    const delta = deltaOf(labelText({ ...this.customedProps, ...taken }))
    this.write({ ...taken, ...(text && { text: { ...text, delta } }) })
  }
}

/** The drawing may have begun to show its pipes as wide as they are, or as lines. */
function followPipeWidth(changes: PendingChanges): void {
  const { drawing, createItems, updateItems } = changes
  // The value before is compared with the value now, so other edits of the setting don't touch the
  // pipes.
  const isSwitched = [createItems, updateItems].some((items) =>
    [...items.values()].some(
      ({ attrs, originAttrs }) =>
        attrs.sub_type === WaterType.WSD_PIPELINE_SETTING &&
        attrs.properties?.isShowPipeWidth !== originAttrs?.properties?.isShowPipeWidth,
    ),
  )
  if (!isSwitched) return
  // The width isn't stored in the pipes but read from the setting when they are drawn, so each one
  // has to be marked and put among the changes.
  for (const pipe of entitiesOfType(drawing, WaterType.WATER_PIPE) as DbWaterPipe[]) {
    pipe.needUpdateAnonymous = true
    changes.updateEntity(pipe)
  }
}

/**
 * `isDbWaterPipe` is declared below, which works because it is read only when the follower runs.
 */
const followPipeSlopes = (changes: PendingChanges): void => followSlopes(changes, isDbWaterPipe)

/**
 * Holds for subclasses too, and is false for null and undefined.
 */
export const isDbWaterPipe = (object: unknown): object is DbWaterPipe => object instanceof DbWaterPipe
