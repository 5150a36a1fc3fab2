/*
 * Runs the dialogue for fittings as a loop of named steps. `asking` holds the step, and `ask`
 * switches it and goes back to stage 0, so the stage number carries no meaning here. When joining,
 * the chosen ducts go into `ducts`, a second question follows where the main duct or the part to
 * keep is unclear, and `join` makes a plan or a refusal, which `finish` submits or reports. When
 * placing, a `FreeFitting` follows the pointer and a click submits its plan. Either way the same
 * question then comes again.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { isFitting } from '#plugins/shared/fittings/contacts.ts'
import { stubIn } from '#plugins/shared/fittings/outline.ts'
import { spaceHere } from '#plugins/shared/lines/beside.ts'
import { UnitKinds, type UnitKind } from '../../names.ts'
import { type DbAirDuct, isDbAirDuct } from '../../objects/ducts/airDuct.ts'
import type { FittingUnit } from '../../objects/fittings/geoFourWay.ts'
import { unitsOf } from '../../objects/fittings/units.ts'
import { EditType, type FittingParams } from './fittingFields.ts'
import { FittingValuesJig } from './fittingValuesJig.ts'
import { FreeFitting } from './freeFitting.ts'
import { cutDuct, joinAcross, joinElbow, joinReducer } from './joining.ts'
import { isRefused, type Planned } from './plans.ts'

/** What the user is asked for. */
type Asking = 'ducts' | 'main' | 'side' | 'place' | 'angle'

const needsMain = (kind: UnitKind) => kind === UnitKinds.airDuctTee || kind === UnitKinds.airDuctFour

/** Chooses a fitting by its picture, then the ducts that it joins; or places one that stands alone. */
export class FittingJig extends FittingValuesJig<Planned> {
  private asking: Asking = 'ducts'
  private ducts: DbAirDuct[] = []
  /**
   * One object for the whole run: turns, mirrorings and the held end carry over from one placed
   * fitting to the next.
   */
  private readonly free = new FreeFitting(
    this.view.coordinate.currentAngle,
    stubIn(spaceHere(this.drawing), this.drawing),
  )

  override onPrepare(): void {
    super.onPrepare()
    // The first step depends on the params, which the call above has filled in.
    this.asking = this.first
  }
  private get isFree(): boolean {
    return needsMain(this.kind) && this.params.editType === EditType.arrangement
  }
  private get first(): Asking {
    return this.isFree ? 'place' : 'ducts'
  }
  /** The chosen style for ducts of this section. */
  private unitFor(shape = this.params.currShape): FittingUnit {
    const { kind, params } = this
    const units = unitsOf(kind, { ...params }).filter((unit) => unit.shape === shape)
    // Reads the style under the asked shape, so round ducts get the round style even while the
    // panel shows the rectangular one. A style that no unit has falls back to the first unit of
    // that shape.
    return units.find(({ category }) => category === params[shape]) ?? units[0]
  }

  protected override onParamsChanged(changes: Partial<FittingParams>): void {
    super.onParamsChanged(changes)
    if (!this.isRunning) return
    // A step of the other way of working can't go on, so the dialogue starts over. A changed
    // width, say, keeps the step and redraws.
    if (this.isFree !== (this.asking === 'place' || this.asking === 'angle')) this.ask(this.first)
    else this.update()
  }

  // ----- steps -----

  private ask(asking: Asking): void {
    this.asking = asking
    this.setPreviewEntities('fitting', [])
    this.resetStage(0)
  }

  private accepts(entity: DbEntity): boolean {
    return isDbAirDuct(entity) || (this.kind === UnitKinds.reducer && isFitting(entity) && 'getRefDuct' in entity)
  }

  override onStartStage(): void {
    const { asking, kind } = this
    this.startPos = undefined
    if (asking === 'ducts' || asking === 'main') {
      const isMain = asking === 'main'
      this.setCursor('rect')
      this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
      this.setMessage(this.text(isMain ? 'hvac.threeWay.selectMainAirDuct' : `hvac.fitting.pick.${kind}`))
      // For the main duct the choice is narrowed to the ducts already picked, and one click
      // settles it.
      void this.acquireSelectionSet([], isMain ? this.ducts : undefined, {
        ...{ isReset: true, hideSelectedGripPoints: true, cancelWithoutSelection: !isMain },
        ...(isMain && { onlySelectByClick: true, maxSelectionCount: 1 }),
        filterFunction: (entity) => (isMain ? this.ducts.includes(entity as DbAirDuct) : this.accepts(entity)),
      })
      return
    }
    this.setCursor('cross')
    // The angle is measured from the point that the fitting hangs on, which `onUpdate` leaves
    // alone during this step.
    if (asking === 'angle') this.startPos = this.heldAt
    this.setUserInputControls({ DrawAcquireInputLine: asking === 'angle', PressEnterToCancelJig: asking === 'place' })
    if (asking === 'side') this.setMessage(this.text('hvac.airDuct.elbow.pickDir'))
    else if (asking === 'angle') this.setMessage(this.text('cmd.specify.A', { A: 'arch.dRunStair.angle' }))
    else this.setMessage(this.text('hvac.threeWay.clickPosition'), this.turningKeywords)
  }

  /**
   * Both mirror lines follow the angle of the view, so they stay upright and level in a view that
   * is turned.
   */
  private get turningKeywords(): Keyword[] {
    const { coordinate } = this.view
    const key = (abbreviation: string, name: string, act: () => void): Keyword => ({
      ...{ intlId: `arch.dRunStair.${name}`, abbreviation, skipEnter: true },
      handle: () => {
        act()
        this.update()
      },
    })
    return [
      key('A', 'turn90', () => this.free.turn(Math.PI / 2)),
      key('S', 'turnLR', () => this.free.mirror(coordinate.currentAngle + Math.PI / 2)),
      key('D', 'turnUD', () => this.free.mirror(coordinate.currentAngle)),
      key('R', 'changeAngle', () => this.ask('angle')),
      key('T', 'changeBasePoint', () => this.free.holdNext(this.kind === UnitKinds.airDuctTee ? 3 : 4)),
    ]
  }

  /**
   * Where the pointer was last while placing. The preview of the angle step still needs it. When
   * it is undefined, nothing is shown and a click places nothing.
   */
  private heldAt?: Point
  private planned(point: Point): Planned {
    return this.free.at(point, this.kind, this.unitFor(), this.params)
  }

  override onUpdate(): void {
    const { asking } = this
    if (asking === 'angle') {
      const turn = this.acquireAngle(this.startPos)?.turn
      if (turn !== undefined) this.free.turnTo(turn)
    } else if (asking === 'place') this.heldAt = this.acquirePoint()?.point
    else {
      if (asking === 'side') this.acquirePoint()
      return
    }
    const shown = this.heldAt && this.planned(this.heldAt)
    this.setPreviewEntities('fitting', shown && !isRefused(shown) ? [{ ...shown }] : [])
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    const { asking, drawing } = this
    // Ducts need Enter, since a click may be one of several; the main duct is settled as soon as
    // one is selected.
    if (asking === 'ducts') return source === 'enter' && drawing.selectSet.getSelectNum() > 0
    if (asking === 'main') return drawing.selectSet.getSelectNum() === 1
    if (asking === 'angle' && !this.acquireAngle()) {
      this.setHint(this.text('tips.noDirection'))
      return false
    }
    return source === 'click' || Boolean(this.values.typed)
  }

  override onStopStage(): void {
    const { asking, drawing, kind } = this
    if (asking === 'angle') {
      this.ask('place')
      return
    }
    if (asking === 'place') {
      if (this.heldAt) void this.submit(this.planned(this.heldAt))
      this.ask('place')
      return
    }
    // A copy, because `ducts` has to outlive the resets of the selection.
    const selected = [...drawing.selectSet.data]
    if (asking === 'ducts') {
      this.ducts = selected as DbAirDuct[]
      if (needsMain(kind) && this.ducts.length > 1) {
        this.ask('main')
        return
      }
      // The count comes first because `cutDuct` reads two ducts. If one runs from x 100 to 900
      // with the corner at 500, 400 is left on either side, more than a width of 40, so the user
      // must say which part stays.
      if (kind === UnitKinds.elbow && this.ducts.length === 2 && cutDuct(this.ducts)) {
        drawing.selectSet.reset()
        this.ask('side')
        return
      }
    }
    // After the side step the selection has been reset, so `picked` is undefined and `join` takes
    // the section from the first duct.
    this.finish(this.join(selected[0] as DbAirDuct, asking === 'side' ? this.acquirePoint()?.point : undefined))
  }

  private join(picked: DbAirDuct, point: Point | undefined): Planned {
    const { kind, ducts } = this
    const unit = this.unitFor((picked ?? ducts[0]).customedProps.crossSectionType)
    if (kind === UnitKinds.elbow) return joinElbow(ducts, unit, point)
    if (kind === UnitKinds.reducer) return joinReducer(ducts)
    return ducts.length < 2 ? 'hvac.threeWay.notConnect' : joinAcross(kind, ducts, picked, unit)
  }
  /** Then the next ducts are asked for. */
  private finish(planned: Planned): void {
    if (isRefused(planned)) tell(planned, {}, 'warning')
    else void this.submit(planned)
    this.drawing.selectSet.reset()
    this.ducts = []
    this.ask('ducts')
  }

  /** Gives up the ducts first. */
  override onEsc(): void {
    if (this.asking === this.first) this.cancel()
    else this.ask(this.first)
  }
}
