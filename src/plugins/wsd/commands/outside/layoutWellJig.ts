/*
 * Asks for places of wells and hands them over in batches, staying active for the next one. Each
 * stage checks its input, then either submits places or stores what the first place is measured
 * from. After a submission begin() picks the next stage by asking lastPlace, which the owner of
 * the jig supplies together with numberAfterUndo. Both are asked again as the pointer moves on, so
 * that an undo during the command changes stage and number.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Point } from '#geometry/base/types.ts'
import { pointTowards, samePoint } from '#geometry/base/vec.ts'
import { entitiesOfType } from '../../../shared/lines/beside.ts'
import { placesAlong } from '../../../shared/placing/arranging.ts'
import { numberAgain } from '../../../shared/placing/numberTrail.ts'
import { SymbolJig } from '../../../shared/placing/symbolJig.ts'
import { fetchSymbol } from '../../../shared/symbols/fetchSymbol.ts'
import { WaterType } from '../../names.ts'
import { type DbWaterPipe, isDbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { layoutWellFields, type WellLayout, WellWays } from '../../panels/outside/wellFields.ts'
import { runAlong, type Way, wayUnder } from './runs.ts'

/**
 * The places are in the order of the run. The starting well is kept apart from them, since it gets
 * a pipe but no new well.
 */
export interface Laid {
  places: Point[]
  /** The well from which the run goes on. */
  from?: Point
}

/** First a place, then the ends of runs; a place or a line from which the first one is measured; pipes that meet. */
const [FIRST, RUN, FROM_POINT, FROM_LINE, PIPES] = [0, 1, 2, 3, 4]

export class LayoutWellJig extends SymbolJig<WellLayout, Laid> {
  readonly fields = layoutWellFields
  protected override readonly panelKey = 'LAYOUT_WELL_PANE'
  /** The last well of this command that hasn't been taken back. */
  lastPlace: () => Point | undefined = () => undefined
  /** The number of the next well, when some of this command were taken back or came again since it was last asked. */
  numberAfterUndo: () => string | undefined = () => undefined
  /**
   * At most a point or a line to measure from; begin() forgets both, so they serve for one first
   * well.
   */
  private measuredFrom?: Point
  private measuredLine?: Way

  // ----- where wells would stand -----

  private runTo(point: Point): Point[] {
    // Without a starting well or a line under the pointer there is no run. A run of 2500 at a
    // distance of 1000 gives wells at 1000 and 2000, and none for the rest.
    const from = this.lastPlace()
    const way = wayUnder(this.view, point)
    return from && way ? placesAlong(runAlong(way, from, point), this.params.distance).map(({ point: at }) => at) : []
  }
  /** A typed distance counts from the place or the line that was picked. */
  private get first(): Point | undefined {
    const { measuredLine, mousePos } = this
    // Reading this moves startPos to the point of the line nearest to the pointer, so the typed
    // distance is measured from there. With startPos (0, 0), the pointer at (300, 400) and 1000
    // typed, the result is (600, 800).
    if (measuredLine && mousePos) this.startPos = measuredLine.piece.getNearest(mousePos).snapPos
    const point = this.acquirePoint()?.point
    const length = this.values.typed?.number
    if (!point || !this.startPos || !length || !mousePos) return point
    return pointTowards(this.startPos, mousePos, length)
  }

  override onPrepare(): void {
    const { wellNumber: next, pipelineType: system, counted } = this.params
    const wells = entitiesOfType(this.drawing, WaterType.LAYOUT_WELL)
    // Numbers already in the drawing decide, together with the stored count, whether the
    // remembered number can be used again.
    const there = new Set(wells.map(({ attrs }) => attrs.customedProps.number))
    const wellNumber = numberAgain(next, { drawing: this.drawing.id, system }, counted, (number) => there.has(number))
    this.changeParams({ wellNumber })
    super.onPrepare()
    // The symbol may arrive after the jig has ended, hence the check before the update.
    fetchSymbol(this.drawing, this.params.symbolId, () => this.isRunning && this.update())
  }
  protected override onParamsChanged(changes: Partial<WellLayout>): void {
    if (!this.isRunning) return
    // Another way of laying out needs other stages, so picks made so far are dropped.
    if (changes.layoutWays) this.begin()
    else super.onParamsChanged(changes)
  }
  private begin(): void {
    this.drawing.selectSet.reset()
    this.measuredFrom = undefined
    this.measuredLine = undefined
    this.setPreviewEntities('wells', [])
    // Intersections are found from selected pipes and need no last place. Otherwise a standing
    // well lets a run start at once.
    this.resetStage(this.params.layoutWays === WellWays.intersections ? PIPES : this.lastPlace() ? RUN : FIRST)
  }

  // ----- steps -----

  private key(abbreviation: string, intlId: string, stage: number): Keyword {
    return { intlId, abbreviation, skipEnter: true, handle: () => this.resetStage(stage) }
  }
  /**
   * The redirects can't go round in circles: a run without a start leads to the first place, that
   * one at most to the pipes, and the pipes are asked for directly.
   */
  override onStartStage(stage: number): void {
    // Whoever has taken back the first well places it anew.
    if (stage === RUN && !this.lastPlace()) this.resetStage(FIRST)
    else if (stage === FIRST && this.params.layoutWays === WellWays.intersections) this.resetStage(PIPES)
    else this.ask(stage)
  }
  private ask(stage: number): void {
    this.startPos = stage === FIRST ? this.measuredFrom : undefined
    this.setCursor(stage === PIPES || stage === FROM_LINE ? 'rect' : 'cross')
    this.setUserInputControls({
      ...{ DrawAcquireInputLine: false, PressEnterToCancelJig: stage !== PIPES, ReserveMessageOnly: stage === PIPES },
    })
    const keys = [this.key('F', 'wsd.well.fromPoint', FROM_POINT), this.key('L', 'wsd.well.fromLine', FROM_LINE)]
    // Indexed by stage, so the order must match that of the stage constants.
    const prompts = ['first', 'along', 'pickPoint', 'pickLine', 'pickPipes']
    this.setMessage(this.text(`wsd.well.ask.${prompts[stage]}`), stage === FIRST ? keys : [])
    if (stage === PIPES)
      void this.acquireSelectionSet([], undefined, {
        isReset: true,
        // Restricts the selection to pipes of the system chosen in the panel; others would give
        // wells in the wrong system.
        filterFunction: (entity: DbEntity) =>
          isDbWaterPipe(entity) && entity.getCategory() === this.params.pipelineType.trim(),
      })
  }

  /**
   * The stages that pick a point, a line or pipes have no places here, which also clears their
   * preview.
   */
  private places(stage: number): Point[] {
    if (stage === FIRST) return this.first ? [this.first] : []
    const point = stage === RUN ? this.acquirePoint()?.point : undefined
    return point ? this.runTo(point) : []
  }
  override onUpdate(stage: number): void {
    const wellNumber = this.numberAfterUndo()
    if (wellNumber !== undefined) {
      this.changeParams({ wellNumber })
      // The last place may have changed with the number, so the stage is chosen anew. Stages that
      // pick a reference or pipes keep going and take just the number.
      if (stage === FIRST || stage === RUN) {
        this.begin()
        return
      }
    }
    const { diameter } = this.params
    this.setPreviewEntities(
      'wells',
      this.places(stage).map(
        ({ x: cx, y: cy }): TemplateRecord => ({
          ...{ typeName: ObjectNameEnum.Circle, cx, cy, radius: diameter / 2, color: DEFAULT_COLOR.previewColor },
        }),
      ),
    )
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage === PIPES) {
      // Enter on an empty selection does nothing, and wells wait until their symbol is loaded.
      const isAsked = source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
      if (isAsked && this.awaitsSymbol) this.setHint(this.text('tips.symbolLoading'))
      return isAsked && !this.awaitsSymbol
    }
    // Enter counts only with a typed value; a click needs none.
    if (source !== 'click' && !this.values.typed) return false
    const point = this.acquirePoint()?.point
    // Refusing here keeps the stage open, so that the user can point elsewhere after the hint.
    const refusal =
      stage === RUN && !this.places(stage).length
        ? 'wsd.well.noRun'
        : stage === FROM_LINE && !(point && wayUnder(this.view, point))
          ? 'wsd.well.ask.pickLine'
          : undefined
    if (refusal) this.setHint(this.text(refusal))
    return Boolean(point) && !refusal
  }
  override onStopStage(stage: number): void {
    const point = this.acquirePoint()?.point as Point
    if (stage === FROM_POINT) this.measuredFrom = point
    else if (stage === FROM_LINE) this.measuredLine = wayUnder(this.view, point)
    else {
      const places = stage === PIPES ? this.meetings : this.places(stage)
      // The start is read before begin() runs, because submitting moves the last place on to the
      // end of this run.
      if (places.length) void this.submit({ places, from: stage === RUN ? this.lastPlace() : undefined })
      else this.setHint(this.text('wsd.well.noMeeting'))
      this.begin()
      return
    }
    this.resetStage(FIRST)
  }

  /** Where one of the selected pipes ends at another, which may pass at its own height. */
  private get meetings(): Point[] {
    // A point of one pipe counts when it lies within 1 of another's axis. Pipes that merely cross
    // between their points give no well.
    const pipes: DbWaterPipe[] = this.drawing.selectSet.data.filter(isDbWaterPipe)
    const met = pipes.flatMap((pipe) =>
      pipe
        .getPoints()
        .filter((end) => pipes.some((other) => other !== pipe && other.axis.getNearest(end).minDist <= 1)),
    )
    // Two pipes ending at the same corner both report it; the first of the points within 1 of each
    // other is kept.
    return met.filter((end, i) => met.findIndex((other) => samePoint(other, end, 1)) === i)
  }
}
