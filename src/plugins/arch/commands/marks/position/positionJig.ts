/*
 * Collects points for coordinate marks in one of three modes: single marks, a whole selection, or
 * showing where north is. The mode is not stored as such: north being set comes first, then the
 * isBatch setting, and otherwise the base class does the work. The stage methods ask in that
 * order, and a change of mode restarts at stage 0 so that the new mode sets up its own input.
 * Finished marks are numbered, submitted, and followed by a fresh start.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, rotateVector, samePoint } from '#geometry/base/vec.ts'
import { nextNumber } from '#plugins/shared/numbers.ts'
import { POSITION_TYPE, textsAt, withType } from '../../../objects/annotation/position/coordinates.ts'
import { ArchObjectNameEnum, ArchType } from '../../../shared/names.ts'
import type { Placed } from '../../shared/archCmd.ts'
import { MarkJig } from '../../shared/markJig.ts'
import { heightField, numberField, plainField, textStyleField } from '../fields.ts'
import { type BatchParams, batchPoints, canBeMarked } from './batchPoints.ts'

interface PositionParams extends BatchParams {
  positionType: keyof typeof POSITION_TYPE
  precision: number
  inMetres: boolean
  /** Where north is, in degrees. */
  positionRotate: number
  startNum: string
  fontHeight: number
  textStyleId: string
  isBatch: boolean
}

/** On paper, from the point to the text of marks that are placed by themselves. */
const AWAY = 8.5
/**
 * Each name is a setting in BatchParams and also the ending of its message key.
 */
const batchFlags = ['intersect', 'endPoint', 'polylineVertex', 'circleCenter', 'point', 'elevationInsertPoint'] as const

/** Coordinates at one point after the other, or at all points of what is selected. */
export class PositionDimensionJig extends MarkJig<PositionParams, Placed[]> {
  readonly fields = [
    {
      ...{ field: 'positionType', message: 'arch.positionDimension.type', kind: 'select' },
      ...{ default: POSITION_TYPE.measure },
      options: Object.values(POSITION_TYPE).map((value) => ({ value, message: `arch.positionDimension.${value}` })),
    },
    { ...numberField('precision', 'arch.positionDimension.precision', 3), max: 6 },
    { field: 'inMetres', message: 'arch.position.inMetres', kind: 'switch', default: true },
    { ...numberField('positionRotate', 'arch.position.northAngle', 90), min: -360, max: 360, unit: '°' },
    plainField('startNum', 'arch.position.startNum'),
    heightField('fontHeight'),
    textStyleField,
    { field: 'isBatch', message: 'arch.position.batch', kind: 'switch', default: false },
    ...batchFlags.map((field) => ({
      ...{ field, message: `arch.position.${field}`, kind: 'switch', default: field !== 'circleCenter' },
      when: ({ isBatch }: PositionParams) => isBatch,
    })),
  ] as MarkJig<PositionParams>['fields']
  /** While the user shows where north is, with the points so far. */
  protected north?: Point[]

  protected nextPoint(count: number): string | undefined {
    // An empty list still means that north is being shown, so the test is for the list itself and
    // its length tells the first point from the second.
    if (this.north) return this.north.length ? 'arch.position.northTo' : 'arch.position.northFrom'
    return ['arch.position.start', 'arch.position.text'][count]
  }
  protected override keywordsFor(count: number): Keyword[] {
    // North can be shown before a mark is begun, not between its two points, because the restart
    // would break the mark off.
    if (count || this.north) return []
    const handle = () => {
      this.north = []
      this.resetStage(0)
    }
    return [{ intlId: 'arch.position.pickNorth', abbreviation: 'N', skipEnter: true, handle }]
  }

  private markAt(startPoint: Point, turnPoint: Point): Placed {
    const { positionType, precision, inMetres, positionRotate, startNum, fontHeight, textStyleId } = this.params
    const { frame } = this
    // Precision 3 gives 0.000 and precision 0 gives a plain 0, without a decimal point.
    const zeros = precision ? `0.${'0'.repeat(precision)}` : '0'
    const look = {
      ...withType({ topText: `X=${zeros}`, bottomText: `Y=${zeros}`, positionType }, positionType),
      ...(inMetres && { dimensionType: 'mm' }),
      ...(positionRotate !== 90 && { positionRotate }),
    }
    // The text runs away from the marked point: to the left if the turn lies left of it, otherwise
    // to the right, also when both have the same x.
    const side = turnPoint.x < startPoint.x ? -1 : 1
    // A height on paper times the drawing ratio is a length in the drawing: 3.5 at a ratio of 100
    // gives 350.
    const away = rotateVector({ x: side * fontHeight * frame.drawingRatio, y: 0 }, this.view.coordinate.currentAngle)
    // What textsAt returns is spread after look, so its texts replace the zeros of the same name.
    return {
      ...{ typeName: ArchObjectNameEnum.PositionDimension, ...frame, ...look, ...textsAt(startPoint, look) },
      ...{ startPoint, turnPoint, endPoint: add(turnPoint, away), startNum, fontHeight },
      ...(textStyleId && { textStyleId }),
    }
  }
  protected build([start, turn]: readonly Point[]): Placed | undefined {
    // No mark is previewed while north is being shown. After the first click the turn still falls
    // on the start.
    return this.north || !start ? undefined : this.markAt(start, turn ?? start)
  }

  // ----- all points of a selection -----

  protected canBeMarked(entity: DbEntity): boolean {
    // Calls the imported function of the same name, not this method.
    return canBeMarked(entity)
  }
  protected pointsOf(entities: readonly DbEntity[]): Point[] {
    return batchPoints([...entities], this.params)
  }
  override onStartStage(): void {
    if (!this.params.isBatch || this.north) {
      super.onStartStage()
      return
    }
    // Drops a first point that was clicked before the switch to the whole selection.
    this.points = []
    this.setPreviewEntity('mark')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('arch.positionDimension.selectObjects'))
    void this.acquireSelectionSet(this.drawing.selectSet.data, undefined, {
      filterFunction: (entity: DbEntity) => this.canBeMarked(entity),
      cancelWithoutSelection: true,
    })
  }
  protected override onParamsChanged(changes: Partial<PositionParams>): void {
    // Picking points and selecting objects need different input, so the stage starts over. Other
    // changes, such as the running number moved on by numbered, take the way of the base class.
    if (this.isRunning && changes.isBatch !== undefined) this.resetStage(0)
    else super.onParamsChanged(changes)
  }

  override onUpdate(): void {
    if (this.north) this.acquireAngle(this.north[0])
    else if (!this.params.isBatch) super.onUpdate()
  }
  /**
   * For a selection, clicks pick objects, so Enter alone ends the stage. For north, a click or a
   * typed value does.
   */
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (!this.north) return this.params.isBatch ? source === 'enter' : super.canMoveToNextStage(stage, source)
    // A second click on the first point gives no direction and is refused with a hint. The first
    // click has nothing to be compared with and passes.
    const isOther = source === 'click' && !(this.nextPos && this.north[0] && samePoint(this.nextPos, this.north[0]))
    if (!isOther && !this.values.typed) this.setHint(this.text('tips.noDirection'))
    return isOther || this.values.typed !== undefined
  }

  override onStopStage(): void {
    if (this.north) this.takeNorth()
    else if (this.params.isBatch) this.placeBatch()
    else super.onStopStage()
  }
  private placeBatch(): void {
    const { selectSet } = this.drawing
    // At a drawing ratio of 100 the text stands 850 to the right and 850 up, as seen in the turned
    // view.
    const away = AWAY * this.frame.drawingRatio
    const offset = rotateVector({ x: away, y: away }, this.view.coordinate.currentAngle)
    const marks = this.pointsOf(selectSet.data).map((point) => this.markAt(point, add(point, offset)))
    // The points have been read by now; resetting the selection earlier would leave none to mark.
    selectSet.reset()
    // The whole list goes out in one submit. An empty result submits nothing, and the jig waits
    // for another selection.
    if (marks.length) void this.submit(this.numbered(marks))
    this.resetStage(0)
  }
  protected override finish(): void {
    const mark = this.build(this.points)
    if (mark) void this.submit(this.numbered([mark]))
    // Without this the next mark would begin with the points of the last one.
    this.points = []
    this.resetStage(0)
  }
  /** The next mark counts on. */
  private numbered(marks: Placed[]): Placed[] {
    // The first mark takes startNum itself, and the number moves on after each mark, so the
    // setting ends at the number for the mark to come.
    let { startNum } = this.params
    const numbered = marks.map((mark) => {
      const own = { ...mark, startNum }
      startNum = nextNumber(startNum)
      return own
    })
    // Runs before the marks are submitted, as callers pass the result of numbered straight to
    // submit.
    if (startNum !== this.params.startNum) this.changeParams({ startNum })
    return numbered
  }

  // ----- north -----

  private get northArrow(): DbEntity | undefined {
    return this.mousePos && this.view.getSelectUtil().getEntitiesByPos(this.mousePos).find(isNorthArrow)
  }
  /** From a north arrow, by two points, or typed. */
  private takeNorth(): void {
    // A typed value goes before an arrow under the pointer, and an arrow before the angle from the
    // first point. With none of them, the click becomes the first point and the stage runs again
    // for the second.
    const turn = this.acquireAngle(this.north?.[0])?.turn
    const arrow = this.values.typed ? undefined : this.northArrow
    if (arrow || turn !== undefined) {
      // The arrow already holds degrees, while the angle of the input is in radians.
      const degrees = arrow ? northOf(arrow) : toDegree(turn as number)
      // Cleared before the setting changes, so that what reacts to the change finds the jig out of
      // this mode.
      this.north = undefined
      // Rounding to six decimals turns 89.9999999996 into 90, which markAt compares exactly to
      // leave the default out.
      this.changeParams({ positionRotate: Math.round(degrees * 1e6) / 1e6 })
    } else if (this.nextPos) this.north = [this.nextPos]
    this.resetStage(0)
  }
}

/**
 * The arrow's own angle and that of its layout add up: 90 and 15 make 105. A missing layout angle
 * counts as 0.
 */
const northOf = ({ attrs: { customedProps: props } }: DbEntity): number => props.rotate + (props.layoutAngle ?? 0)
const isNorthArrow = ({ typeName }: { typeName: string }) => typeName === ArchType.NORTH_THUMB
