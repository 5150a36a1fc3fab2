/*
 * Draws several pipes side by side as a chain of segments. Each segment is an axis, from which
 * offsets give one line per row, and `propsAlong` turns these into props that carry all the rows.
 * `way` says how a chain begins, and the stage methods branch on it together with `from`, the
 * point reached so far. `laid` keeps the lines and offsets up to each point, so that the next
 * segment joins them; `sources` keeps what the rows are led out of. Sources must be set before the
 * rows are changed to match them.
 */
import { pixelsInDrawing } from '#commands/framework/pixels.ts'
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Axis } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { BasePipeJig } from '#plugins/shared/pipes/drawing/basePipeJig.ts'
import { pipesAt, pipesCrossedBy, ranksOf } from '#plugins/shared/pipes/drawing/searching.ts'
import type { StandpipeProps } from '#plugins/shared/standpipe/standpipe.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { diameterOptions, PipelineLayerCategories } from '../../../names.ts'
import { type DbCondensatePipe, isDbCondensatePipe, pipeStrokes } from '../../../objects/pipes/condensatePipe.ts'
import { height } from '../../../objects/pipes/properties.ts'
import type { CondensatePipeProps } from '../../../objects/pipes/props.ts'
import { hvacPipes, sortPipes } from '../../../objects/pipes/searching.ts'
import { isDbHvacStandpipe, type RefrigerantSize } from '../../../objects/pipes/standpipe.ts'
import { getPipelineLayerSetting, isShowHvacPipeWidth } from '../../../settings/pipelineSetting.ts'
import { pipeOf } from '../pipeOf.ts'
import { besidePipe, bundleLines, isTooShort, offsetsThrough, type Origin } from './lines.ts'
import { firstRows, offsetsOf, type Row } from './rows.ts'

const patterns = ['generatingQuad', 'pipeliningUp', 'pipeliningDown'] as const

interface Params {
  pipeInfo: Row[]
  insideDiameter: number
  /** Metres. */
  elevation: number
  /** From the pipe beside which they run. */
  distance: number
  riserPattern: (typeof patterns)[number]
}

export interface BundleRow {
  props: CondensatePipeProps
  /** Of the pipe out of which it is led. */
  layerId?: string
  /** The line drawn before it, which ends where this one begins. */
  before?: Axis
}
/** All rows of a segment; what the first is like counts for the chain. */
export interface BundleProps extends CondensatePipeProps {
  rows: BundleRow[]
}

/** Out of what a row is led. */
interface Source {
  type: string
  origin: Origin
  props: Partial<CondensatePipeProps>
  layerId?: string
}
/** What was drawn up to a point. */
interface Laid {
  lines: GeoLine[]
  offsets: number[]
}

/**
 * In pixels; `pointed` turns it into drawing units, so it feels the same at each zoom.
 */
const REACH = 8
/**
 * Stands in for measured distances when the pipes picked don't run side by side.
 */
const UNLIKE_SPACING = 150

/**
 * Pipes side by side. They begin at a point, measured from another one when that is wanted, run along a pipe, or are led
 * out of pipes or standpipes.
 */
export class BundleJig extends BasePipeJig<Params, BundleProps> {
  readonly fields: readonly ParamField<Params>[] = [
    { field: 'pipeInfo', message: 'hvac.bundle.rows', kind: 'pipeRows', default: firstRows },
    {
      ...{ field: 'insideDiameter', message: 'wsd.pipe.diameter', kind: 'select', default: 25 },
      options: diameterOptions.map((value) => ({ value })),
    },
    { field: 'elevation', message: 'wsd.waterPipe.height', kind: 'number', default: 0, ...height },
    {
      ...{ field: 'distance', message: 'hvac.bundle.distance', kind: 'number', default: 200 },
      ...{ min: 0, max: 100_000, unit: 'mm' },
    },
    {
      ...{ field: 'riserPattern', message: 'wsd.waterPipe.crossings', kind: 'select', default: 'pipeliningUp' },
      options: patterns.map((value) => ({ value, message: `wsd.waterPipe.${value}` })),
    },
  ]
  protected override readonly panelKey: string = 'hvacPipePanel'
  protected override readonly beginsAgain = true

  private way: 'free' | 'reference' | 'along' | 'select' | 'leadOut' = 'free'
  /** To the left of the way, or to the right. */
  private side = 1
  /**
   * Entry i belongs to row i. Its origin is a point for a standpipe and an axis for a pipe, and
   * its props win over those set in the panel.
   */
  private sources: Source[] = []
  /**
   * A map finds objects by identity, so `from` has to be the very object under which the lines
   * were stored; a copy with the same coordinates finds nothing.
   */
  private readonly laid = new Map<Point, Laid>()

  // ----- the rows -----

  private get spacings(): number[] {
    return this.params.pipeInfo.map(({ pipelineSpacing }) => pipelineSpacing)
  }
  private offsetsAlong(axis: Axis): number[] {
    // Only an axis has a `start`, so this keeps the points of standpipes. Rows out of standpipes
    // go through those points, whatever spacings the panel shows; the others are spaced by the
    // panel, on the chosen side.
    const points = this.sources.flatMap(({ origin }) => ('start' in origin ? [] : [origin]))
    if (points.length) return offsetsThrough(axis, points)
    return offsetsOf(this.spacings).map((offset) => offset * this.side)
  }
  private linesAlong(axis: Axis): Laid {
    const before = this.from && this.laid.get(this.from)
    // Once a segment is drawn its offsets hold for the rest of the chain, so a new spacing or side
    // has no effect on it while the number of rows stays the same.
    const offsets = before?.offsets ?? this.offsetsAlong(axis)
    return { offsets, lines: bundleLines(axis, offsets, before?.lines ?? this.sources.map(({ origin }) => origin)) }
  }
  protected propsAlong(axis: GeoLine, shelter: number): BundleProps {
    const { drawing, params, sources } = this
    const { insideDiameter, elevation } = params
    const before = this.from && this.laid.get(this.from)
    const frame = { drawing, shelter, drawingRatio: symbolRatio(this) }
    const rows = this.linesAlong(axis).lines.map(({ start, end }, i): BundleRow => {
      // Rows without a source, as in a chain begun freely, take their kind from the panel. The
      // lines must not outnumber the rows of the panel then, or the look-up by i fails.
      const source = sources[i]
      const pipeLine = source?.type ?? params.pipeInfo[i].pipeLine
      const props = pipeOf({ pipeLine, insideDiameter, elevation }, [start, end], frame)
      return {
        props: { ...props, ...source?.props },
        ...(source?.layerId && { layerId: source.layerId }),
        ...(before && { before: before.lines[i] }),
      }
    })
    // The first row also stands for the whole, so there has to be at least one.
    return { ...rows[0].props, rows }
  }
  protected rankOf(points: readonly [Point, Point], before: number): number {
    const { riserPattern } = this.params
    const { lines } = this.linesAlong(new GeoLine(...points))
    // The rows before end at the corner from now on.
    const rows = (this.from && this.laid.get(this.from)?.lines) ?? []
    const isBefore = (pipe: DbCondensatePipe) =>
      rows.some((row) => pipe.getPoints().some((point) => samePoint(point, row.end, JOINT)))
    const crossed = lines
      .flatMap(({ start, end }) => pipesCrossedBy([start, end], this.drawing, hvacPipes))
      .filter((pipe) => !isBefore(pipe))
    const [lowest, highest] = ranksOf(crossed)
    // With nothing crossed the chain keeps its rank, or gets 1 when that is 0. If the pipes
    // crossed have ranks 2 to 5, running over them gives 6, under them 1, and joining them 5.
    if (!crossed.length) return before || 1
    return riserPattern === 'pipeliningUp' ? highest + 1 : riserPattern === 'pipeliningDown' ? lowest - 1 : highest
  }
  protected pipeRecords({ rows }: BundleProps) {
    const { drawing } = this
    const isWide = isShowHvacPipeWidth(drawing)
    return rows.flatMap(({ props }) => {
      const { color, lineType } = getPipelineLayerSetting(props.type, PipelineLayerCategories.PIPELINE, drawing) ?? {}
      // A missing weight or ratio counts as 0, which gives a line without width. A weight of 0.5
      // at a ratio of 100 gives 50.
      const width = isWide ? (props.lineWeight ?? 0) * (props.drawingRatio ?? 0) : 0
      return pipeStrokes(props, width, []).map((record) => ({ ...record, color, lineType }))
    })
  }

  // ----- what letters do -----

  private word(intlId: string, abbreviation: string, handle: () => void): Keyword {
    return { intlId: `hvac.bundle.${intlId}`, abbreviation, skipEnter: true, handle }
  }
  private begin(way: BundleJig['way']): void {
    // The way is set first, because the stage methods read it.
    this.way = way
    this.resetStage(0)
  }
  protected override get letters(): readonly Keyword[] {
    // The same letters change their meaning once a point is set: E runs along a pipe before and
    // changes the side after, F leads out before and goes under after.
    if (!this.from)
      return [
        this.word('reference', 'R', () => this.begin('reference')),
        this.word('along', 'E', () => this.begin('along')),
        this.word('leadOut', 'F', () => this.begin('select')),
      ]
    const cross = (riserPattern: Params['riserPattern']) => () => this.changeParams({ riserPattern })
    const turn = () => {
      this.side = -this.side
      this.update()
    }
    // Changing the side is offered only until a segment is laid, since from then on the offsets
    // are fixed.
    return [
      ...(this.laid.has(this.from) ? [] : [this.word('otherSide', 'E', turn)]),
      this.word('joins', 'S', cross('generatingQuad')),
      this.word('over', 'D', cross('pipeliningUp')),
      this.word('under', 'F', cross('pipeliningDown')),
    ]
  }

  // ----- ways to begin -----

  override onStartStage(): void {
    const { way } = this
    if (way === 'free' || this.from) {
      super.onStartStage()
      return
    }
    const isSelecting = way === 'select'
    this.setCursor(isSelecting ? 'rect' : 'cross')
    // While selecting, Enter must end the selection and not the command, so cancelling by Enter is
    // switched off just there.
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: !isSelecting })
    this.setMessage(this.text(`hvac.bundle.${way}.prompt`))
    if (isSelecting)
      void this.acquireSelectionSet([], undefined, {
        isReset: true,
        hideSelectedGripPoints: true,
        filterFunction: (one: DbEntity) => isDbCondensatePipe(one) || isDbHvacStandpipe(one),
      })
  }
  override onUpdate(): void {
    const { way } = this
    if (way === 'select') return
    // Before they leave, one distance for all of them may be typed.
    if (way === 'leadOut' && !this.from) this.acquireDistance()
    else if (way !== 'along') super.onUpdate()
    else {
      // Has to come before `propsAlong`, because it also sets the side on which the rows are laid
      // out. With no pipe near, an empty list clears the preview.
      const shown = this.alongPointed()
      this.setPreviewEntities('pipe', shown ? this.pipeRecords(this.propsAlong(shown, 0)) : [])
    }
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // A selection ends with Enter, and only if something was picked; running along a pipe needs a
    // click.
    if (this.way === 'select') return source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
    if (this.way === 'along') {
      const axis = source === 'click' ? this.alongPointed() : undefined
      return axis !== undefined && this.hasRoom(axis)
    }
    const spacing = this.way === 'leadOut' && !this.from ? this.values.typed?.distance : undefined
    if (spacing !== undefined && spacing > 0) {
      // The distance typed becomes the spacing of all rows, and false keeps the stage open for the
      // point that is still to come. Zero or less isn't taken as a spacing and goes on to the
      // usual check.
      this.spread(this.sources.map(() => spacing))
      return false
    }
    if (!super.canMoveToNextStage(stage, source)) return false
    const point = this.acquirePoint()?.point
    // A first point has no segment yet, so there is nothing that could be too short.
    return !this.from || !point || this.hasRoom(new GeoLine(this.from, point))
  }
  private hasRoom(axis: GeoLine): boolean {
    const before = this.from && this.laid.get(this.from)
    const isRefused = isTooShort(axis, this.linesAlong(axis).lines, before?.lines)
    if (isRefused) this.setHint(this.text('hvac.bundle.tooShort'))
    return !isRefused
  }
  override onStopStage(): void {
    const { way } = this
    if (way === 'select') this.leadOut(this.drawing.selectSet.data)
    else if (way === 'reference') {
      // From here on the chain begins freely, so the way and the start point are both set before
      // the stage is reset.
      this.way = 'free'
      // The next point may be typed as its distance from here.
      this.startPos = this.acquirePoint()?.point
      this.resetStage(0)
    } else if (way === 'along') this.drawAlong()
    else super.onStopStage()
  }
  protected override drawTo(point: Point): void {
    // Worked out before the base method runs, while `from` is still the beginning of this segment.
    // It is stored under the same point object that is passed on, so that the next segment can
    // find it.
    const laid = this.from && this.linesAlong(new GeoLine(this.from, point))
    if (laid) this.laid.set(point, laid)
    super.drawTo(point)
  }

  private get pointed(): DbCondensatePipe | undefined {
    const point = this.acquirePoint()?.point
    // The bundle runs at a distance from the pipe, so the cursor may be that far away too: if 8
    // pixels make 80 units and the distance is 200, pipes up to 280 away are found, the nearest
    // first.
    const reach = pixelsInDrawing(this.view, REACH) + this.params.distance
    const away = ({ axis }: DbCondensatePipe) => (point ? axis.getNearest(point).minDist : 0)
    return point && pipesAt(point, this.drawing, { ...hvacPipes, reach }).sort((a, b) => away(a) - away(b))[0]
  }
  private alongPointed(): GeoLine | undefined {
    const { pointed } = this
    const point = this.acquirePoint()?.point
    if (!pointed || !point) return undefined
    const { axis, side } = besidePipe(pointed.axis, point, this.params.distance, this.from)
    this.side = side
    return axis
  }
  /** From there it can go on along the next pipe, or freely after Enter. */
  private drawAlong(): void {
    const axis = this.alongPointed()
    if (!axis) return
    const before = this.from && this.laid.get(this.from)
    const { start } = axis
    // The axis may begin at another point object than `from`, so the lines so far are stored again
    // under the new start before `from` is replaced. Without this the segment wouldn't join them.
    if (before) this.laid.set(start, before)
    this.from = start
    this.drawTo(axis.end)
  }

  private leadOut(picked: readonly DbEntity[]): void {
    const standpipes = picked.filter(isDbHvacStandpipe)
    const pipes = picked.filter(isDbCondensatePipe)
    // Both lists are new arrays made beforehand, so resetting the selection can't empty them. If a
    // standpipe was picked, the pipes picked with it are left out.
    this.drawing.selectSet.reset()
    this.way = 'leadOut'
    if (standpipes.length) {
      this.sources = standpipes.map(({ position: origin, customedProps }) => {
        const { type, diameter, liquidPipe: liquid, gasPipe: gas } = customedProps as StandpipeProps & RefrigerantSize
        return { type, origin, props: liquid && gas ? { liquid, gas } : { insideDiameter: diameter } }
      })
      const places = standpipes.map(({ position }) => position)
      // Each spacing is the distance to the standpipe before, and the first is measured from
      // itself: standpipes at x = 0, 150 and 400 give 0, 150 and 250.
      this.spread(places.map((place, i) => Math.round(distance(place, places[i - 1] ?? place))))
      // Calls the base method directly with a copy of the point, under which nothing is laid, so
      // the first segment takes its offsets from the standpipes.
      super.drawTo({ ...places[0] })
      return
    }
    const { _pipes, dists } = sortPipes(pipes)
    // The pipes count as a bundle if none of their axes, however far extended, meets the first
    // one. They then keep the distances they have.
    const isBundle = _pipes.every(({ axis }) => !_pipes[0].axis.intersectWith(axis, { extended: true }).length)
    this.sources = _pipes.map(({ axis: origin, customedProps, attrs }) => {
      const { type, material, insideDiameter, prefix, elevation, lineWeight, liquid, gas } = customedProps
      const props = { material, insideDiameter, prefix, elevation, lineWeight, ...(liquid && { liquid, gas }) }
      return { type, origin, props, layerId: attrs.layerId }
    })
    this.spread(isBundle ? dists : _pipes.map(() => UNLIKE_SPACING))
    this.resetStage(0)
  }
  private spread(spacings: readonly number[]): void {
    // Gives as many rows as there are sources. With any other number `onParamsChanged` would drop
    // the sources again.
    const pipeInfo = this.sources.map(({ type: pipeLine }, i) => ({ pipeLine, pipelineSpacing: spacings[i] }))
    this.changeParams({ pipeInfo })
  }

  protected override onParamsChanged(changes: Partial<Params>): void {
    // Other rows don't go on from those that were drawn.
    const [last] = [...this.laid.values()].slice(-1)
    if (last && last.lines.length !== this.params.pipeInfo.length) this.laid.clear()
    if (this.sources.length && this.sources.length !== this.params.pipeInfo.length) this.sources = []
    super.onParamsChanged(changes)
  }
  override onEnterEmpty(source?: StepSource): void {
    if (this.way === 'free' || this.way === 'select') {
      super.onEnterEmpty(source)
      return
    }
    // Enter gives up the special way and goes back to drawing freely. What is in `laid` stays, so
    // a chain that ran along a pipe can go on from its last point.
    this.sources = []
    this.begin('free')
  }
}
