/*
 * Adds a new axis number to an existing row, next to one that the user picks. The jig goes from
 * the neighbour to the place and, if neither addition nor reorder is on, to the number itself. On
 * the way editAt turns the point into an edit whose change function serves both the preview and
 * the submitted result. After each submission the jig begins again, and the command passes the
 * edit on to be committed.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, dot, sub } from '#geometry/base/vec.ts'
import type { DbAxisDimension } from '../../../objects/annotation/axis/axisDimension.ts'
import type { AxisDimensionProps } from '../../../objects/annotation/axis/axisProps.ts'
import { bubblesOf, type Side, sides } from '../../../objects/annotation/axis/bubbles.ts'
import { BaseAxisDimensionJig } from './baseAxisDimensionJig.ts'
import { chainsWith } from './chains.ts'
import { type Addition, numbersWith, proposedNumber } from './counting.ts'
import { isCurrent, type NumberingEdit, NumberingCmd } from './numberingCmd.ts'
import type { NumberAt } from './numberPicking.ts'
import { isShown, numbersOf, placeFor, placesAlong, withNumbers, withPlace } from './rows.ts'

interface AddParams {
  showMode: 'double' | 'single' | 'opposite'
  /** The other main axes make room. */
  reorder: boolean
  /** Named after the axis before it, such as 1/3. */
  addition: boolean
}

/**
 * Stage numbers as the hooks receive them, in the order of the steps.
 */
const BESIDE = 0
const PLACE = 1
const NUMBER = 2

/** The number of a neighbour, the place of the new axis, and how it is called when that doesn't follow. */
class AddAxisNumberJig extends BaseAxisDimensionJig<AddParams, NumberingEdit> {
  readonly fields: readonly ParamField<AddParams>[] = [
    {
      ...{ field: 'showMode', message: 'arch.axisNumber.showMode', kind: 'select', default: 'double' },
      options: ['double', 'single', 'opposite'].map((value) => ({ value, message: `arch.axisNumber.at.${value}` })),
    },
    { field: 'addition', message: 'arch.axisNumber.addition', kind: 'switch', default: false },
    { field: 'reorder', message: 'arch.axisNumber.reorder', kind: 'switch', default: false },
  ]
  /**
   * The picked number with the props its row had at that moment. The place and offset of an edit
   * are worked out from these.
   */
  private beside?: NumberAt & { from: AxisDimensionProps }
  private point?: Point
  private shownEdit?: NumberingEdit

  protected override get isPickingNumbers(): boolean {
    return this.currentStage === BESIDE
  }
  protected override onPick([number]: readonly NumberAt[]): void {
    this.beside = { ...number, from: number.numbering.customedProps }
    this.resetStage(PLACE)
  }
  private begin(): void {
    this.beside = undefined
    this.point = undefined
    this.shownEdit = undefined
    this.show()
    this.resetStage(BESIDE)
  }
  /**
   * If the picked row is no longer current, its stored props and place don't fit it, so the pick
   * is dropped and the steps begin again.
   */
  protected override followOthers(): void {
    if (this.beside && !isCurrent(this.beside)) this.begin()
    super.followOthers()
  }
  protected override onParamsChanged(): void {
    if (!this.isRunning) return
    // The switches decide whether a number is asked for at all, so a change during that step goes
    // back to the place.
    if (this.currentStage === NUMBER) this.resetStage(PLACE)
    else this.update()
  }

  // ----- what comes of it -----

  private editAt(point: Point, number?: string): NumberingEdit | undefined {
    const { beside, params, drawing } = this
    if (!beside) return undefined
    const { numbering, side, place: model, from } = beside
    const own = numbering.toOwnFrame(point)
    const place = placeFor(from, side, own)
    if (place === undefined) return undefined
    const { way } = placesAlong(from, side)
    // Signed distance from the picked axis along the row: with that axis at 3000 and the point at
    // 4200 it is 1200, and a point on the other side gives a negative value.
    const offset = dot(sub(own, bubblesOf(from, side)[model].from.start), way)
    const isOn = this.sidesShown(from, side)
    const addition: Addition = { isAttached: params.addition, isReorder: params.reorder, number }
    // Works on the props it is handed, not on the stored ones. The new numbers are derived from
    // the row before the place is added, and are then set on the row that has it.
    const change = (props: AxisDimensionProps) => {
      const numbers = numbersOf(props)
      const given = number ?? proposedNumber(numbers, place, props.multipleRule)
      const next = numbersWith(numbers, place, { ...addition, number: given }, props.multipleRule)
      return withNumbers(withPlace(props, place, { beside: model, offset, isOn }), next, drawing)
    }
    // Its dimensions are found by the row as it was.
    const axis = sides.map((one) => bubblesOf(change(from), one)[place]?.from.start ?? own)
    return { numbering, from, change, chains: (props) => chainsWith(drawing, props, axis) }
  }

  /** A row that has its numbers on one side only keeps to that. */
  private sidesShown(props: AxisDimensionProps, picked: Side): (side: Side) => boolean {
    // When both sides show numbers, double shows the new one on both, single on the picked side
    // and opposite on the other one. Otherwise the mode is ignored and the picked side is used.
    const isBilateral = sides.every((side) => bubblesOf(props, side).some(isShown))
    const { showMode } = this.params
    return (side) => {
      if (!isBilateral || showMode === 'single') return side === picked
      return showMode === 'double' || side !== picked
    }
  }

  private preview(number?: string): void {
    this.shownEdit = this.point && this.editAt(this.point, number)
    this.show()
  }
  protected override shown(numbering: DbAxisDimension): AxisDimensionProps {
    const props = super.shown(numbering)
    // Only the row being edited gets the change; other rows keep what the base class shows.
    return this.shownEdit?.numbering === numbering ? (this.shownEdit.change(props) ?? props) : props
  }

  /**
   * A typed distance is that between the axes. It leads on along the row, unless the pointer has left the bubble for
   * the other side.
   */
  private placeOf(point: Point | undefined): Point | undefined {
    const { beside, startPos, mousePos } = this
    const typed = this.values.typed?.distance
    if (typed === undefined || !beside || !startPos || !mousePos) return point
    const { radius, drawingRatio } = beside.from
    const { way } = placesAlong(beside.from, beside.side)
    // The pointer has to be more than one bubble radius behind the picked axis to turn the
    // direction. With a radius of 4 and a ratio of 100 that is 400, so a typed 1500 becomes -1500
    // only beyond it.
    const isBefore = dot(sub(mousePos, startPos), way) < -radius * drawingRatio
    return along(startPos, way, isBefore ? -typed : typed)
  }

  // ----- steps -----

  override onStartStage(stage: number): void {
    const { beside, point, params } = this
    if (stage === BESIDE || !beside) {
      this.askForNumbers('noun.axisNum.select')
      return
    }
    this.setIsUseSnapControls(true)
    this.setCursor('cross')
    // The start of the picked axis, in drawing coordinates. Distances are measured from here, and
    // placeOf needs it for typed ones.
    this.startPos = beside.numbering.toDrawing(bubblesOf(beside.from, beside.side)[beside.place].from.start)
    if (stage === PLACE) {
      this.setUserInputControls({ DrawAcquireInputLine: true, PressEnterToCancelJig: true })
      this.setMessage(this.text('noun.axisNum.position'))
      return
    }
    this.startPos = undefined
    this.setUserInputControls({ DrawAcquireInputLine: false, HideDynamicInputInfo: true })
    const place = point && placeFor(beside.from, beside.side, beside.numbering.toOwnFrame(point))
    // The proposal is offered with the prompt, and editAt falls back on the same function when no
    // number is given.
    const proposal = place === undefined ? '' : proposedNumber(numbersOf(beside.from), place, beside.from.multipleRule)
    this.setMessage(this.text('noun.axisNum.increase'), [], params.addition ? undefined : proposal)
  }

  override onUpdate(stage: number): void {
    if (stage === PLACE) {
      this.point = this.placeOf(this.acquirePoint(this.startPos)?.point)
      this.preview()
    } else if (stage === NUMBER) {
      this.acquireString(false, true)
      // Empty input becomes undefined, so the preview shows the proposed number instead of a blank
      // one.
      this.preview(this.inputViewController.acquireString() || undefined)
    } else super.onUpdate(stage)
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage === NUMBER) return !!this.values.typed?.text.trim()
    if (stage !== PLACE || (source !== 'click' && !this.values.typed)) return false
    // Tried out in full before the step is accepted, so that a point without a free place brings a
    // hint and the stage stays.
    const isFree = this.point && this.editAt(this.point)
    if (!isFree) this.setHint(this.text('arch.axisNumber.taken'))
    return !!isFree
  }

  override onStopStage(stage: number): void {
    const { params, point } = this
    // Without either switch the place alone isn't enough, and the point is kept for the number
    // step. With addition or reorder the number follows from the row, and the edit is submitted at
    // once.
    if (stage === PLACE && !params.addition && !params.reorder) return
    const edit = point && this.editAt(point, stage === NUMBER ? this.values.typed?.text.trim() : undefined)
    // The edit is made before begin() clears the pick and the point from which it comes.
    if (edit) void this.submit(edit)
    this.begin()
  }
  override onEnterEmpty(source?: StepSource): void {
    // An empty Enter leaves the command only while no neighbour is picked; in later steps the base
    // class decides.
    if (this.currentStage === BESIDE) this.cancel()
    else super.onEnterEmpty(source)
  }
}

/** Adds one number after the other, each as a step of its own. */
export default class AddAxisNumberCmd extends NumberingCmd<NumberingEdit> {
  protected readonly label = 'AddAxisNumberCmd'

  override initJig(attrs: this['attrs']) {
    return new AddAxisNumberJig(attrs)
  }
  override onEnd(edit?: NumberingEdit): Promise<unknown> | undefined {
    // Nothing is changed when the jig ends without an edit.
    return edit && this.change([edit])
  }
}
