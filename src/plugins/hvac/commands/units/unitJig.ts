/*
 * Lets the user place units freely, with their back to a wall, or, for outdoor ones, after
 * choosing the model by the indoor units in a window. The field question holds the whole state:
 * while it is unset the inherited jig has a unit on the pointer, otherwise the overridden steps
 * ask for a distance, a wall or a window. The wall path runs from distance to wall and the window
 * path from corner to diagonal, and both end with the unit in hand again. The stage number plays
 * no part in this, as ask sets it back to 0 each time.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { tell } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbBaseExtract } from '#database/entities/block/definition.ts'
import { directionAngle, toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, rotateVector, sub } from '#geometry/base/vec.ts'
import { pointOn, positionOn } from '#plugins/shared/joints/axis.ts'
import { yesNo } from '#plugins/shared/objects/fields.ts'
import { type IsWall, placeAlongWall, type WallBeside, wallAt } from '#plugins/shared/placing/besideWalls.ts'
import { HeldJig } from '#plugins/shared/placing/heldJig.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { previewLayerId } from '#plugins/shared/settings/settingLayers.ts'
import { fetchSymbol } from '#plugins/shared/symbols/fetchSymbol.ts'
import { DbWall } from '../../../arch/objects/wall/wall.ts'
import { HvacType, PipelineLayerCategories, PiplelineSmallCategories } from '../../names.ts'
import { outdoorModelFor } from '../../objects/units/models.ts'
import { type DbIndoorUnit, indoorUnitFields, outdoorUnitFields, type UnitValues } from '../../objects/units/unit.ts'
import { getPipelineLayerSetting } from '../../settings/pipelineSetting.ts'

export interface UnitParams extends UnitValues {
  /** Whether the indoor units that an outdoor one has to serve are being asked for. */
  addUnits?: boolean
}

/**
 * The switch is added for outdoor units only; indoor ones use their plain fields.
 */
const placingOutdoor: readonly ParamField<UnitParams>[] = [
  ...(outdoorUnitFields as readonly ParamField<UnitParams>[]),
  yesNo('addUnits', 'hvac.unit.addUnits') as ParamField<UnitParams>,
]

const isWall: IsWall = (entity: DbEntity): entity is WallBeside => entity instanceof DbWall

/** What is asked for while no unit hangs on the pointer. */
type Question = 'distance' | 'wall' | 'corner' | 'diagonal'

/** Indoor or outdoor units hang on the pointer, or stand with their back to a wall. */
export class UnitJig extends HeldJig<UnitParams> {
  /**
   * Stands before fields because initializers run in the order they are written, and fields reads
   * it.
   */
  private readonly isIndoor = this.attrs.cmd?.attrs.cmdName === HvacType.INDOORUNIT
  readonly fields = (this.isIndoor ? indoorUnitFields : placingOutdoor) as readonly ParamField<UnitParams>[]
  protected override readonly panelKey = 'hvacUnitPanel'
  protected override placePrompt = 'hvac.unit.place'
  private question?: Question
  /** From the face of the wall to the back of the unit. */
  private away = 0
  private beside?: Placed
  /** Of the window about indoor units. */
  private corner?: Point

  // ----- what is shown -----

  protected previewLayer(): string | undefined {
    const { REFRIGERATION_PIPE } = PiplelineSmallCategories
    const layer = getPipelineLayerSetting(REFRIGERATION_PIPE, PipelineLayerCategories.EQUIPMENT, this.drawing)
    return layer && previewLayerId(layer, this.drawing)
  }
  override onPrepare(): void {
    super.onPrepare()
    this.fetch()
  }
  /**
   * The symbol may arrive later, and sample gives nothing until it is in the drawing. The callback
   * then refreshes through the inherited method, which leaves the question as it is, and does
   * nothing once the jig has stopped.
   */
  private fetch(): void {
    fetchSymbol(this.drawing, this.params.symbolId, () => this.isRunning && super.onParamsChanged({}))
  }
  /**
   * Keeps the switch addUnits and the question in step. Switched on, it starts with the first
   * corner; switched off, it drops a window question. If both agree already, as between corner and
   * diagonal, the question stays, and so does a wall question while the switch is off.
   */
  protected override onParamsChanged(changes: Partial<UnitParams>): void {
    const isCounting = this.question === 'corner' || this.question === 'diagonal'
    if (Boolean(this.params.addUnits) !== isCounting) this.question = isCounting ? undefined : 'corner'
    super.onParamsChanged(changes)
    if (changes.symbolId) this.fetch()
  }

  protected sample(): Placed | undefined {
    const { symbolId, unitName, type, coldEquivalent, elevation } = this.params
    // Without a loaded symbol there is neither a preview nor a box to set against a wall.
    if (!symbolId || !this.drawing.getSymbol(symbolId)) return undefined
    return {
      typeName: this.isIndoor ? HvacType.INDOORUNIT : HvacType.OUTDOORUNIT,
      ...{ symbolId, sx: 1, sy: 1, sz: 1 },
      customedProps: { unitName: this.isIndoor ? unitName : '', type, coldEquivalent, elevation },
    }
  }
  /**
   * While a question is open the unit is taken off the pointer, so that clicks answer the
   * question.
   */
  protected override hold(): void {
    if (this.question) this.drop()
    else super.hold()
  }

  /** On the side of the wall where the pointer is. */
  private besideWall(point: Point): Placed | undefined {
    const { drawing, away } = this
    const unit = this.sample()
    const box = unit && (drawing.getSymbol(unit.symbolId as string) as DbBaseExtract | undefined)?.bbox()
    if (!box) return undefined
    // A wall is found as far off as the unit would reach from it, but at least within the pick
    // box, so a small unit with no distance can still be aimed.
    const reach = Math.max(away + box.maxY - box.minY, this.view.getSelectRect(point).width / 2)
    const wall = wallAt(point, reach, { drawing, isWall })
    if (!wall) return undefined
    // The symbol's origin goes as far from the face as the typed distance plus its extent to the
    // back: with 300 typed and maxY 200 it stands 500 off.
    const position = placeAlongWall(wall, point, away + box.maxY)
    const foot = pointOn(wall.axis, positionOn(wall.axis, point))
    // Turns the symbol's upper side, its back, to the wall. With the wall above the unit the
    // direction to the foot is 90 degrees, so rotate is 0; with the wall below, it comes to a half
    // turn.
    return { ...unit, position, rotate: toDegree(directionAngle(position, foot)) - 90 }
  }
  /**
   * Redraws both previews for the current question. Called without a point it clears them and
   * forgets the unit beside the wall, which is how each question is left.
   */
  private show(point?: Point): void {
    const look = { layerId: this.previewLayer(), color: 'ByLayer', lineType: 'ByLayer', parent_id: this.drawing.id }
    this.beside = point && this.question === 'wall' ? this.besideWall(point) : undefined
    this.setPreviewEntity('beside', this.beside && { ...look, ...this.beside })
    const corners = point && this.question === 'diagonal' ? this.windowTo(point) : []
    this.setPreviewEntities(
      'window',
      corners.map(({ x: x1, y: y1 }, i) => {
        const { x: x2, y: y2 } = corners[(i + 1) % corners.length]
        return { typeName: ObjectNameEnum.Line, x1, y1, x2, y2, color: '#FFF' }
      }),
    )
  }

  // ----- indoor units in a window -----

  /** Its corners, once round; it lies as the user sees the drawing. */
  private windowTo(end: Point): Point[] {
    // Without a first corner the window shrinks to a point.
    const { corner = end } = this
    const turn = this.view.coordinate.currentAngle
    // The diagonal is turned back into the axes of the view, where the sides are simply x and y;
    // the corners are then turned forward again into the drawing.
    const { x, y } = rotateVector(sub(end, corner), -turn)
    const corners = [
      { x: 0, y: 0 },
      { x, y: 0 },
      { x, y },
      { x: 0, y },
    ]
    return corners.map((one) => add(corner, rotateVector(one, turn)))
  }
  /**
   * Adds up the capacity of the indoor units in the window and takes over the outdoor model that
   * serves it. With no capacity or too much for a model it warns and keeps the present type and
   * capacity.
   */
  private count(end: Point): void {
    const { corner = end, drawing } = this
    const turn = this.view.coordinate.currentAngle
    const size = rotateVector(sub(end, corner), -turn)
    const isWithin = ({ attrs }: DbEntity) => {
      const at = rotateVector(sub(attrs.position, corner), -turn)
      // The product is at most 0 exactly when the value lies between 0 and the size, whichever way
      // the window was drawn. With size.x -3000, a unit at -2000 gives -2000 * 1000 and is inside,
      // one at 6000 gives 6000 * 9000 and is outside. The border counts as inside, and only the
      // unit's position is tested, not its outline.
      return at.x * (at.x - size.x) <= 0 && at.y * (at.y - size.y) <= 0
    }
    const units = (drawing.getModelsByTypeName(HvacType.INDOORUNIT) as DbIndoorUnit[]).filter(
      (unit) => unit.display && !unit.isDestroyed() && isWithin(unit),
    )
    // A capacity that is missing or no number counts as 0.
    const total = units.reduce((sum, { customedProps }) => sum + (Number(customedProps.coldEquivalent) || 0), 0)
    const model = total > 0 ? outdoorModelFor(total) : undefined
    const values = { count: units.length, total: Math.round(total * 100) / 100 }
    if (model) tell('hvac.unit.found', { ...values, model: model.type })
    else tell(total > 0 ? 'hvac.unit.tooMuch' : 'hvac.unit.noIndoor', values, 'warning')
    const { type, coldEquivalent } = model ?? this.params
    // Switching addUnits off also ends the question, through onParamsChanged, so the chosen unit
    // can be placed next.
    this.changeParams({ addUnits: false, type, coldEquivalent })
  }

  // ----- keys -----

  protected override get turningKeywords(): Keyword[] {
    // From the inherited letter to the one used here. Keys not listed are left out. S has to move
    // to F because D takes its place.
    const letters: Readonly<Record<string, string>> = { A: 'A', R: 'R', S: 'F', D: 'S' }
    const turning = super.turningKeywords.flatMap((key) => {
      const abbreviation = letters[key.abbreviation ?? '']
      return abbreviation ? [{ ...key, abbreviation }] : []
    })
    const handle = () => this.ask('distance')
    return [{ abbreviation: 'W', intlId: 'hvac.unit.besideWall', skipEnter: true, handle }, ...turning]
  }
  /**
   * The one way to change the question by hand: old previews go first, then hold takes up or drops
   * the unit to suit the new question, and the stage starts anew with its own prompt. Without an
   * argument the unit is in hand again.
   */
  private ask(question?: Question): void {
    this.question = question
    this.show()
    this.hold()
    this.resetStage(0)
  }

  // ----- steps -----

  override onStartStage(stage: number): void {
    const { question } = this
    if (!question) {
      super.onStartStage(stage)
      return
    }
    const OppositeCorner = question === 'diagonal'
    // The window is drawn from its first corner; the other questions have no starting point.
    this.startPos = OppositeCorner ? this.corner : undefined
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: false, OppositeCorner })
    const side = this.isIndoor ? 'innerWall' : 'outWall'
    this.setMessage(this.text(`hvac.unit.${question === 'wall' ? side : question}`))
  }
  override onUpdate(stage: number): void {
    const { question } = this
    // A distance is typed, so no point is read and nothing is previewed.
    if (question === 'distance') {
      this.acquireNumber({ clearInput: false })
      return
    }
    if (!question) super.onUpdate(stage)
    const point = this.acquirePoint()?.point
    if (question) this.show(point)
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const { question, values } = this
    if (question === 'distance') {
      if (source !== 'enter') return false
      // Digits only: 300 passes, while -30, 2.5 and an empty input get the hint and the question
      // stays open.
      const isWhole = /^\d+$/.test(values.typed?.text?.trim() ?? '')
      if (!isWhole) this.setHint(this.text('hvac.unit.wholeNumber'))
      return isWhole
    }
    if (!question) return super.canMoveToNextStage(stage, source)
    // A point counts if it was clicked or typed; other sources don't answer.
    if (source !== 'click' && !values.typed) return false
    const point = this.acquirePoint()?.point
    if (question !== 'wall') return Boolean(point)
    // Worked out afresh for the very point given, because onStopStage submits what is left in
    // beside.
    this.show(point)
    if (!this.beside) this.setHint(this.text('hvac.unit.noWall'))
    return Boolean(this.beside)
  }
  override onStopStage(stage: number): void {
    const { question, beside } = this
    if (!question) {
      super.onStopStage(stage)
      return
    }
    if (question === 'distance') {
      // canMoveToNextStage has let through nothing but digits, so this is a whole number from 0
      // up.
      this.away = Number(this.values.typed?.text)
      this.ask('wall')
      return
    }
    const point = this.acquirePoint()?.point as Point
    if (question === 'wall') {
      // The unit was read into a local constant above, since ask clears the field. The distance
      // stays in away until the next one is typed.
      if (beside) void this.submit([beside])
      this.ask()
    } else if (question === 'corner') {
      this.corner = point
      // addUnits is still on, so changes in the panel don't end the window.
      this.ask('diagonal')
    } else {
      this.show()
      this.count(point)
    }
  }

  /** Whoever gives up a question has the unit in hand again. */
  override onEsc(): void {
    if (!this.giveUp()) super.onEsc()
  }
  override onEnterEmpty(source?: StepSource): void {
    if (!this.giveUp()) super.onEnterEmpty(source)
  }
  private giveUp(): boolean {
    if (!this.question) return false
    this.show()
    // With the switch on, turning it off ends the question by way of onParamsChanged; asking alone
    // would leave the switch on without a window.
    if (this.params.addUnits) this.changeParams({ addUnits: false })
    else this.ask()
    return true
  }
}
