/*
 * Places doors, windows and holes into walls, batch by batch, until somebody ends it. In the step
 * 'place' each update turns the pointer into a Spot on a wall, planFor turns that into a Plan or a
 * refusal, and openingsOf turns the plan into the openings to preview. A click builds them again
 * from the same plan and submits them. The steps 'count', 'axes' and 'number' come in between
 * where more has to be asked. `go` changes the step, and `sample` has to be dropped whenever
 * settings or taken numbers may have changed.
 */
import { InputMode, type StepSource } from '#commands/framework/input/vocabulary.ts'
import { ConstraintSnapEnum } from '#commands/snap/kinds.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import type { SnapOptions } from '#editor/ports.ts'
import { toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { offsetFrom, travelAt } from '#plugins/shared/joints/axis.ts'
import { SymbolJig } from '#plugins/shared/placing/symbolJig.ts'
import { sizeNumber } from '../../objects/opening/numbering.ts'
import { isBay } from '../../objects/opening/openingProps.ts'
import { clearStretch, freeStretchAt, lengthAlong, pointAlong } from '../../objects/wall/freeStretch.ts'
import type { Wall } from '../../objects/wall/wallProps.ts'
import { axisTest } from '../../shared/axisLayers.ts'
import type { NumberSettingParams } from '../../shared/numberSetting.ts'
import { InsertMode } from '../../shared/openingKinds.ts'
import { axesAcross, axesNear, wallNear, whyNoWall } from './hostWalls.ts'
import { freeNumbers, inReadingOrder, isNumberOfAnother, type NewOpening } from './newOpenings.ts'
import { OpeningPreviews } from './openingPreviews.ts'
import {
  hasDistance,
  isDivided,
  OPENING_SETTINGS,
  openingFields,
  type OpeningRecord,
  openingRecord,
  type OpeningSettings,
  prefixFor,
  specialOf,
  widthInWall,
  widthOf,
} from './openingSettings.ts'
import { OpeningSymbols, SYMBOL_COMING } from './openingSymbols.ts'
import { type Places, placesIn } from './places.ts'

/** A place on a wall that was pointed at. */
interface Spot {
  wall: Wall & DbEntity
  /** Along its centre line. */
  at: number
  /** Of the wall's direction. */
  isLeft: boolean
  /** The axes that were picked. */
  between?: { from: number; to: number }
}
/**
 * `middles` are lengths along the wall's centre line, `width` is what one opening takes of the
 * wall, and `refused` says why nothing may be placed.
 */
type Plan = Places & { spot: Spot }

interface Sample {
  /**
   * Width and wall thickness, such as '900,200'. The settings aren't part of it, so whoever
   * changes them has to drop the sample.
   */
  key: string
  record: OpeningRecord
  numberSettingParams: NumberSettingParams
  numbers: string[]
}

/** What is asked: where, how many, between which axes, and a number that no other kind of opening has. */
type Step = 'place' | 'count' | 'axes' | 'number'

/** Snaps that would lead the pointer away from the wall over which it is. */
const beside = [
  OsnapEnum.center,
  OsnapEnum.geoCenter,
  OsnapEnum.parallelPoint,
  OsnapEnum.extensionPoint,
  ConstraintSnapEnum.ortho,
]

/** Of an opening that isn't over a wall yet. */
const USUAL_WALL = 200

/** Puts doors, windows and holes into walls, one after the other or several at once. */
export class DoorWindowJig extends SymbolJig<OpeningSettings, NewOpening[]> {
  readonly fields = openingFields(this.drawing)
  protected override readonly panelKey = 'DOOR_WINDOW'
  private readonly symbols = new OpeningSymbols(this.drawing)
  private readonly openings = new OpeningPreviews(this.drawing)
  private step: Step = 'place'
  /** −1 when it hangs at the other end. */
  private hand = 1
  /** The length is that to the far end of the stretch. */
  private isFromEnd = false
  /**
   * Undefined while the pointer is beside the walls, which makes canMoveToNextStage turn a click
   * down.
   */
  private plan?: Plan
  /** Where openings are being counted. */
  private chosen?: Spot
  /**
   * The insert mode when counting began. If the panel changes it, the chosen place no longer fits
   * and the jig goes back to pointing.
   */
  private countedMode?: string
  /**
   * Held back because their number belongs to another kind of opening, until the step 'number'
   * gives them a new one.
   */
  private unnumbered: NewOpening[] = []
  private lastNumber?: string
  private reason = ''
  /** Said after a click beside the walls, until the pointer is over one. */
  private missed = ''
  /** Where the pointer rests on what it has just placed. Only who clicks again has to hear that there is no room. */
  private placedAt?: Point
  /** What all openings of the present settings share, and their running numbers. */
  private sample?: Sample

  protected override get storageKey(): string {
    return OPENING_SETTINGS
  }

  /** The prompt would cover the leaf of a door. */
  override get isHolding(): boolean {
    return this.step === 'place' && !this.openings.isEmpty
  }

  override onPrepare(): void {
    super.onPrepare()
    this.view.snapUtil.disableSnapOptions?.(beside)
    // When the wanted symbol itself arrives, no setting changes, so onParamsChanged is called
    // directly to draw the preview that had to wait for it.
    for (const field of ['doorSymbol', 'windowSymbol'] as const) {
      const wanted = this.params[field]
      void this.symbols.bring(field, wanted ?? '').then((found) => {
        if (!this.isRunning) return
        // Somebody may have chosen another one by now.
        if (found && found !== wanted && this.params[field] === wanted) this.changeParams({ [field]: found })
        else this.onParamsChanged()
      })
    }
  }

  // ----- what would be placed -----

  private spotAt(point: Point): Spot | undefined {
    // The reach is half the select rectangle at that point, so how near the pointer must be
    // follows the view.
    const wall = wallNear(this.drawing, point, this.view.getSelectRect(point).width / 2) as Spot['wall'] | undefined
    if (!wall) return undefined
    const { axis } = clearStretch(wall)
    // A point exactly on the centre line counts as left.
    return { wall, at: lengthAlong(axis, point), isLeft: offsetFrom(axis, point) >= 0 }
  }

  private planFor(spot: Spot): Plan {
    const settings = this.symbols.known(this.params)
    const { wall, at, between } = spot
    const { insertMode: mode, distance, count } = settings
    // Axes are looked for in the drawing only while none were picked; two picked ones go before
    // those nearby.
    const needsAxes = !between && (mode === InsertMode.AxisInsert || mode === InsertMode.AxisEquallyInsert)
    const places = placesIn(wall, {
      ...{ mode, at, distance, between },
      width: widthInWall(specialOf(settings), widthOf(settings)),
      count: Math.max(1, Math.round(count)),
      crossings: needsAxes ? axesAcross(wall, axesNear(wall)) : [],
    })
    const missing = this.symbols.missingFor(settings)
    // Spread last, so a missing symbol replaces any refusal that placesIn gave. The places
    // themselves stay in the plan.
    return { ...places, spot, ...(missing && { refused: { id: missing } }) }
  }

  private sampleOf(width: number, thickness: number, count: number): Sample {
    const { drawing } = this
    const settings = this.symbols.known(this.params)
    const key = [width, thickness].join()
    // A sample with five numbers also serves three openings of the same size. One with too few is
    // made anew, numbers included.
    if (this.sample?.key !== key || this.sample.numbers.length < count) {
      const record = openingRecord(settings, width, thickness)
      const prefixStr = prefixFor(drawing, record.customedProps)
      const { height = 0 } = record.customedProps
      const { numbering, number } = settings
      // Running numbers need a prefix. Without one, the rule 'ORDER' falls back on the number made
      // from the size.
      const isRunning = numbering === 'ORDER' && Boolean(prefixStr)
      // The one number that the whole batch shares. It stays empty for running numbers, where
      // freeNumbers gives each opening its own.
      const same = numbering === 'OWN' ? number : isRunning ? '' : sizeNumber(prefixStr, width, height)
      const numbers = isRunning ? freeNumbers(drawing, prefixStr, count) : Array<string>(count).fill(same)
      const numberSettingParams = { prefixStr, numberOrder: isRunning ? ('ORDER' as const) : ('SIZE' as const) }
      this.sample = { key, record, numberSettingParams, numbers }
    }
    return this.sample
  }

  /**
   * `i` picks the number from the sample, and an empty `wallId` stands for an opening beside the
   * walls. Shift mirrors by way of `hand`, except for bays, which keep their own `sx`.
   */
  private openingAt(position: Point, rotate: number, sample: Sample, wallId = '', i = 0): NewOpening {
    const { record, numberSettingParams, numbers } = sample
    return {
      ...record,
      sx: isBay(record.customedProps.specialDoor) ? record.sx : record.sx * this.hand,
      position,
      rotate,
      customedProps: {
        ...record.customedProps,
        tag: numbers[i],
        wallId,
        numberSettingParams,
        drawingRatio: this.editor.systemSetting.globalScale,
        twistAngle: this.view.twistAngle,
      },
    }
  }

  /** In the order of their numbers. */
  private openingsOf({ spot, middles, width }: Plan): NewOpening[] {
    const { wall, isLeft } = spot
    const { axis } = clearStretch(wall)
    const settings = this.params
    // The difference between the whole width and the width in the wall is added to what the plan
    // takes. If a bay of 1800 takes 1500 of the wall and the plan gives it 2400, the sample is
    // 2400 + 1800 − 1500 = 2700 wide.
    const whole = widthOf(settings)
    // Bay windows are wider than what they take of the wall.
    const sample = this.sampleOf(
      width + whole - widthInWall(specialOf(settings), whole),
      wall.leftWidth + wall.rightWidth,
      middles.length,
    )
    const places = middles.map((middle) => pointAlong(axis, middle))
    // Numbers are given in reading order, which needn't be the order along the wall.
    return inReadingOrder(places, (place) => place).map((position, i) => {
      // The direction is taken at each opening's own position. On a wall that runs along +x it is
      // 0°, and a pointer on the right side turns the opening to 180°.
      const { x, y } = travelAt(axis, position)
      return this.openingAt(position, toDegree(Math.atan2(y, x)) + (isLeft ? 0 : 180), sample, wall.selId, i)
    })
  }

  private show(plan: Plan): void {
    this.plan = plan
    this.missed = ''
    const { refused, middles } = plan
    // Just after placing, the spot is filled by the new opening itself. The refusal stays unsaid
    // until the pointer moves, somebody clicks again or a setting changes, each of which clears
    // `placedAt`.
    if (this.placedAt && refused) {
      this.openings.show([])
      this.explain('')
      return
    }
    // A refused plan is still drawn if it has places, and marked as refused by the second
    // argument. Only a missing symbol leaves nothing to draw.
    const isDrawable = this.symbols.missingFor(this.symbols.known(this.params)) === undefined
    this.openings.show(isDrawable && middles.length ? this.openingsOf(plan) : [], refused !== undefined)
    this.explain(refused ? this.text(refused.id, refused.values) : '')
  }
  /** Why nothing can be placed here. */
  private explain(reason: string): void {
    // Runs on every update, so the hint is touched only when the reason differs from the last one.
    if (reason === this.reason) return
    this.reason = reason
    if (reason) this.setHint(reason)
    else this.clearHint()
  }

  // ----- at the pointer -----

  override getSnapOptions(): SnapOptions {
    // Lengths are measured along the wall; the pointer itself is free.
    return { startPos: [], excluded: [] }
  }

  private follow(): void {
    const { values, nextPos, mousePos, originMousePos } = this
    // A typed point goes before the snapped one, and that before the plain pointer.
    const point = values.typed?.point ?? nextPos ?? mousePos
    if (!point) return
    if (!(this.placedAt && originMousePos && samePoint(this.placedAt, originMousePos))) this.placedAt = undefined
    // Snapping may have led the point off the wall, so the unsnapped pointer gets a second try.
    const spot = this.spotAt(point) ?? (originMousePos && this.spotAt(originMousePos))
    if (!spot) {
      this.leaveWalls(point)
      return
    }
    const { insertMode } = this.params
    // A typed length moves the opening in the free mode only. In the other modes placesIn settles
    // the place from the pointer and the settings.
    const measured = insertMode === InsertMode.FreeInsert ? this.measure(spot) : undefined
    this.show(this.planFor(measured === undefined ? spot : { ...spot, at: measured }))
    if (isDivided(insertMode) || insertMode === InsertMode.FullInsert) this.measureNothing()
    else this.showLength()
  }

  /** From the end of the free stretch to the near edge of the opening, when somebody types that length. */
  private measure({ wall, at }: Spot): number | undefined {
    const { axis } = clearStretch(wall)
    const stretch = freeStretchAt(wall, pointAlong(axis, at))
    if (!stretch) return undefined
    const { from, to } = stretch
    const typed = this.acquireDistance(pointAlong(axis, this.isFromEnd ? to : from), {
      isUseDynamicInputValueOnly: true,
    })?.distance
    if (typed === undefined) return undefined
    const settings = this.params
    // The typed length ends at the near edge, so half the width is added to reach the middle. In a
    // stretch from 500 to 3500, a length of 300 and a width of 900 give 500 + 750 = 1250, or 3500
    // − 750 = 2750 from the far end.
    const edge = typed + widthInWall(specialOf(settings), widthOf(settings)) / 2
    return this.isFromEnd ? to - edge : from + edge
  }
  private showLength(): void {
    const { plan } = this
    const [middle] = plan?.middles ?? []
    if (!plan || middle === undefined) return
    const { spot, width } = plan
    const { axis } = clearStretch(spot.wall)
    const stretch = freeStretchAt(spot.wall, pointAlong(axis, middle))
    if (!stretch) return
    // The reverse of `measure`: a middle of 1250 with a width of 900 has its edge at 800, so from
    // a stretch that begins at 500 a length of 300 is shown. It uses the middle that was planned,
    // which may differ from the pointer.
    const [end, edge] = this.isFromEnd ? [stretch.to, middle + width / 2] : [stretch.from, middle - width / 2]
    this.acquireDistance(pointAlong(axis, end), { isUseDynamicInputValueOnly: true })
    this.lastPos = pointAlong(axis, edge)
  }
  private measureNothing(): void {
    // A start point is left over from a length shown before. The input goes back to its usual mode
    // and asks for a point again.
    if (this.startPos) this.inputViewController.setInputMode(InputMode.INPUT)
    this.startPos = undefined
    this.acquirePoint()
  }

  private leaveWalls(point: Point): void {
    // Has to go, or a click beside the walls would still place at the last spot on one.
    this.plan = undefined
    this.measureNothing()
    const settings = this.symbols.known(this.params)
    const missing = this.symbols.missingFor(settings)
    // There is no wall to take the thickness from, so the loose preview uses the usual one and a
    // single number.
    const sample = missing ? undefined : this.sampleOf(widthOf(settings), USUAL_WALL, 1)
    this.openings.show(sample ? [this.openingAt(point, this.view.coordinate.currentRotate, sample)] : [])
    this.explain(missing ? this.text(missing) : this.missed)
  }

  // ----- steps -----

  override onStartStage(): void {
    const { step, lastNumber } = this
    // Forgotten at each start, so that `explain` says the same reason again in the new stage
    // instead of skipping it.
    this.reason = ''
    this.missed = ''
    this.sample = undefined
    this.startPos = undefined
    // Enter cancels only while pointing. In the other steps it is the answer: it confirms the
    // count, the picked axes or the number.
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: step === 'place' })
    if (step === 'place') this.setMessage(this.text('arch.opening.place'))
    else if (step === 'axes') {
      this.setCursor('rect')
      this.setMessage(this.text('arch.opening.pickAxes'))
      const filterFunction = axisTest(this.drawing)
      void this.acquireSelectionSet([], undefined, { filterFunction, isReset: true })
    } else if (step === 'number') {
      const tag = this.unnumbered[0]?.customedProps.tag ?? ''
      this.setMessage(this.text('arch.opening.numberTaken', { number: tag }), [], lastNumber ?? tag)
    }
    // Comes last, because `recount` asks its own question and may leave for another step if the
    // wall is gone.
    if (step === 'count') this.recount()
  }
  private askHowMany(): void {
    const axes = { intlId: 'arch.opening.otherAxes', abbreviation: 'A', handle: () => this.go('axes') }
    const isBetweenAxes = this.params.insertMode === InsertMode.AxisEquallyInsert
    // The panel may have another count than the one that was proposed before.
    this.inputViewController.clearAcquireInput()
    this.setMessage(this.text('arch.opening.howMany'), isBetweenAxes ? [axes] : [], Math.round(this.params.count))
  }
  private go(step: Step): void {
    if (this.step === 'axes') this.setCursor('cross')
    // Set before the reset, since onStartStage chooses its prompt by the step. All steps share
    // stage 0.
    this.step = step
    this.resetStage(0)
  }

  override onUpdate(): void {
    const { step } = this
    if (step === 'place') this.follow()
    else if (step === 'count') this.acquireNumber({ clearInput: false })
    else if (step === 'number') this.acquireString()
  }

  /** A count that is too large is lowered, and the panel shows that. */
  private recount(): void {
    const { chosen } = this
    if (!chosen) return
    if (chosen.wall.isDestroyed()) {
      this.go('place')
      return
    }
    const plan = this.planFor(chosen)
    this.show(plan)
    this.askHowMany()
    const { most } = plan
    // With a count of 8 and room for 5, the setting becomes 5. The explanation follows the change,
    // because a recount set off by it would clear the hint.
    if (most === undefined || most >= Math.round(this.params.count)) return
    this.changeParams({ count: most })
    this.explain(this.text('arch.doorWindow.countExceed', { count: most }))
  }

  protected override get awaitsSymbol(): boolean {
    return this.step === 'place' && this.symbols.missingFor(this.symbols.known(this.params)) === SYMBOL_COMING
  }
  /** On a wall. */
  protected override get placeOfEarly(): Point | undefined {
    const { nextPos, originMousePos } = this
    // Looks in the same order as `follow`, the snapped point first.
    return [nextPos, originMousePos].find((point) => point && this.spotAt(point))
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    const { step, values, plan } = this
    const { typed } = values
    if (step === 'axes') return source === 'enter' && this.takeAxes()
    if (step === 'number') return source !== 'click'
    if (step === 'count') {
      if (source === 'click') return false
      const count = Math.round(typed?.number ?? this.params.count)
      // A new count is only taken over and previewed. With 3 in the panel and 4 typed, the first
      // confirmation sets 4 and stays, and the next finds them equal and goes on. A typed 0 leaves
      // the count as it was.
      if (count !== Math.round(this.params.count) && count > 0) {
        this.changeParams({ count })
        return false
      }
      return this.isStillFree()
    }
    if (source !== 'click' && !typed) return false
    // Where the mode has a distance setting, a typed length changes that setting and places
    // nothing yet.
    if (typed?.distance !== undefined && hasDistance(this.params)) {
      this.changeParams({ distance: typed.distance })
      return false
    }
    if (!plan) {
      this.missed = this.text(whyNoWall(this, this.acquirePoint()?.point, 'arch.opening.noWall'))
      this.explain(this.missed)
    }
    // Cleared before the plan is shown again, since `show` would otherwise keep the refusal to
    // itself.
    this.placedAt = undefined
    if (plan?.refused) this.show(plan)
    return plan !== undefined && !plan.refused
  }
  /** A colleague may have changed the wall since it was clicked. */
  private isStillFree(): boolean {
    const { chosen } = this
    if (!chosen || chosen.wall.isDestroyed()) {
      this.go('place')
      // Said after `go`, because the start of the stage forgets the reason.
      this.explain(this.text('arch.opening.noWall'))
      return false
    }
    // Also renews `plan`, from which onStopStage then builds the openings.
    this.show(this.planFor(chosen))
    return !this.plan?.refused
  }
  /** Two of them, between which the openings are spread. */
  private takeAxes(): boolean {
    const { chosen } = this
    const picked = this.drawing.selectSet.data
    // Sorted, so that `from` lies before `to` whichever axis was picked first. An axis that
    // doesn't cross the wall gives no crossing, so two picks with one crossing are turned down.
    const crossings = chosen ? axesAcross(chosen.wall, picked).sort((a, b) => a - b) : []
    if (picked.length !== 2 || crossings.length !== 2 || !chosen) {
      this.setHint(this.text('arch.opening.twoAxes'))
      return false
    }
    this.chosen = { ...chosen, between: { from: crossings[0], to: crossings[1] } }
    return true
  }

  override onStopStage(): void {
    const { step, plan, values } = this
    if (step === 'axes') {
      // The picked axes were only an answer and shall not stay selected while the count is asked.
      this.drawing.selectSet.reset()
      this.go('count')
    } else if (step === 'number') {
      // An empty answer takes the number given last time, and failing that the one already taken.
      // The whole batch gets the same tag, no longer marked as automatic.
      const tag = values.typed?.text.trim() || this.lastNumber || this.unnumbered[0]?.customedProps.tag || ''
      this.lastNumber = tag
      const named = this.unnumbered.map((opening) => ({
        ...opening,
        customedProps: { ...opening.customedProps, tag, isAutoTag: false },
      }))
      this.handOver(named)
    } else if (plan && step === 'place' && isDivided(this.params.insertMode) && Math.round(this.params.count) > 1) {
      // Reached only by dividing modes with a count above 1. A single opening goes straight to the
      // branch below, as does the step 'count' once it is confirmed.
      this.chosen = plan.spot
      this.countedMode = this.params.insertMode
      this.go('count')
    } else if (plan) {
      // A colleague may have taken a number meanwhile.
      this.sample = undefined
      const openings = this.openingsOf(plan)
      // Numbers by size are the same throughout a batch, so checking the first opening is enough.
      // The other rules skip the question.
      if (this.params.numbering !== 'SIZE' || !openings[0] || !isNumberOfAnother(this.drawing, openings[0]))
        this.handOver(openings)
      else {
        this.unnumbered = openings
        this.go('number')
      }
    }
  }
  private handOver(openings: NewOpening[]): void {
    this.chosen = undefined
    // Remembered before going back to pointing, so that the first update there already knows the
    // pointer rests on the new openings.
    this.placedAt = this.originMousePos
    void this.submit(openings)
    this.go('place')
  }

  // ----- keys -----

  /** Turns the hinge. */
  override onShift(released: boolean): void {
    // Acts when the key is let go. While a number or axes are asked there is no preview to turn.
    if (!released || !this.isRunning || this.step === 'number' || this.step === 'axes') return
    this.hand = -this.hand
    if (this.step === 'count') this.recount()
    else this.update()
  }
  /** The length to the other end. */
  override onTab(): void {
    if (!this.inputViewController.dynamicInput()) return
    // Moves both the end from which the length is shown and the end from which a typed one counts.
    this.isFromEnd = !this.isFromEnd
    this.update()
  }
  /** Back to the pointer first. */
  override onEsc(): void {
    if (this.step === 'place') super.onEsc()
    else this.go('place')
  }

  protected override onParamsChanged(): void {
    if (!this.isRunning) return
    // Numbers, prefix and record all follow from the settings, but the sample's key holds only the
    // sizes.
    this.sample = undefined
    this.placedAt = undefined
    if (this.step !== 'count') this.update()
    else if (this.countedMode !== this.params.insertMode) this.go('place')
    else this.recount()
  }

  override cleanup(): void {
    this.openings.clear()
    super.cleanup()
  }
}
