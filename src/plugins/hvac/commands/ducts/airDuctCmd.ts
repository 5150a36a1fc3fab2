/*
 * Draws ducts one after another, each starting where the last one ended, and stores every one with
 * its fittings as a step of its own. The jig keeps the present start in `from`, asks DuctPlanner
 * for a layout to the pointer and uses that same layout for preview, check and submission. The
 * command then turns the submitted layout into changes of the drawing. A run can also begin at a
 * grip of a duct or fitting, whose values it takes over. Undo goes through the jig first, because
 * it has to move the start back along with the drawing.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { tell } from '#common/program/notify.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { footOnLine, isBetween } from '#geometry/line/lineMath.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { isFree } from '#plugins/shared/fittings/links.ts'
import { linked } from '#plugins/shared/lines/contacts.ts'
import { drawnBeside } from '#plugins/shared/placing/clickedLine.ts'
import type { SnapOptions } from '#editor/ports.ts'
import { OwnSteps } from '#plugins/shared/placing/ownSteps.ts'
import { HvacType, LayerCategory, UnitShapeEnum, WsdDlgKeyEnum } from '../../names.ts'
import { type DbAirDuct, isDbAirDuct } from '../../objects/ducts/airDuct.ts'
import { type DuctGrip, gripDistance } from '../../objects/ducts/grips.ts'
import { ductLayerIds } from '../../objects/ducts/look.ts'
import { isDbAirDuctFourWay } from '../../objects/fittings/fourWay.ts'
import type { DbDuctFitting } from '../../objects/fittings/ductFitting.ts'
import { initAirDuctSetting } from '../../settings/ductSetting.ts'
import { storeFitting } from '../fittings/plans.ts'
import type { DuctPanelParams } from '../../objects/ducts/fields.ts'
import { drawingFields } from './ductFields.ts'
import { type DuctLayout, DuctPlanner, type Place, placeAt } from './layout.ts'

/**
 * The parameters travel with the layout, since the panel may have changed by the time the commit
 * runs.
 */
interface DrawnDuct {
  layout: DuctLayout
  params: DuctPanelParams
}

/** Where the next duct begins. */
interface Begun {
  /**
   * Where the user clicked, in contrast to the axis point below.
   */
  point: Point
  /** Of its axis, which may lie beside the clicked point. */
  at: Point
  /** A grip says what is meant. */
  place?: Place
}

/** What a new duct is like; the panel has more. */
const ductProps = ({ alignment, horizontalOffset: _offset, height, ...params }: DuctPanelParams) => ({
  ...params,
  ...(params.crossSectionType === UnitShapeEnum.rect && { height }),
  alignment,
})

/** Milliseconds within which two clicks are one. */
const DOUBLE_CLICK = 500

/** Draws ducts in a chain, one for each click, with the fittings between them. */
class AirDuctJig extends ParamsJig<DuctPanelParams, DrawnDuct> {
  readonly fields = drawingFields
  protected override readonly panelKey: string = WsdDlgKeyEnum.AIR_DUCT_PANEL
  private from?: Begun
  private readonly drawn = new OwnSteps<Begun>(this.drawing)

  override onPrepare(): void {
    // Not awaited, so drawing can begin before the settings are there.
    void initAirDuctSetting(this.drawing)
    const grip: DuctGrip | undefined = this.attrs.existCommandGripPoint
    if (grip) {
      this.beginAtGrip(grip)
      this.yieldToDoubleClick(grip)
    }
    super.onPrepare()
  }

  /** The first click has shown the grips, and the second may have pressed one: the object itself was meant. */
  private yieldToDoubleClick({ correlationModelId }: DuctGrip): void {
    const begun = Date.now()
    this.unlisten = this.view.events.onDoubleClick.addEventListener(() => {
      const entity = this.drawing.getObject(correlationModelId)
      // Ignored once the jig has ended, the object is gone or more than 500 ms have passed: a
      // double click 300 ms after the start opens the object for editing, one after 600 ms
      // doesn't.
      if (!this.isRunning || !entity || Date.now() - begun > DOUBLE_CLICK) return
      // The drawing command ends before the editing one is triggered, so the two don't run at
      // once.
      this.cancel()
      this.editor.triggerCmd(isDbAirDuct(entity) ? 'updateAirDuct' : 'updateDuctFitting', { entity })
    })
  }
  private unlisten?: () => void
  override cleanup(): void {
    // Without this the listener would outlive the jig.
    this.unlisten?.()
    super.cleanup()
  }

  /** Ducts go on as wide as what they come from. */
  private beginAtGrip({ correlationModelId, point }: DuctGrip): void {
    const owner = this.drawing.getObject(correlationModelId)
    if (isDbAirDuct(owner)) {
      const { start, end } = owner
      // Values are taken over before the start is settled, so they hold even when the grip gives
      // no start.
      this.takeOver(owner)
      // One beside a short, wide duct is farther from its middle than the ends are.
      const side = isBetween(start, end, footOnLine(start, end, point))
      // The nearer end counts. If it already has a partner, `from` stays unset and the user is
      // asked for a start as usual.
      const stop = distance(start, point) < distance(end, point) ? 'start' : 'end'
      if (side) this.from = { point: owner.middle(), at: owner.middle(), place: { kind: 'side', duct: owner } }
      else if (!owner.partnerId(stop))
        this.from = { point: owner[stop], at: owner[stop], place: { kind: 'end', duct: owner, end: stop } }
      return
    }
    const fitting = owner as DbDuctFitting | undefined
    if (!fitting?.joint) return
    const { center, mouths } = fitting.joint
    // With several ducts at a fitting, the one at the last mouth gives the values.
    const duct = mouths.map(({ partnerId }) => linked(fitting, partnerId)).findLast(isDbAirDuct)
    if (duct) this.takeOver(duct)
    // One percent more than the grip distance absorbs rounding. The centre is ruled out here, so
    // that it gives -1 and reaches the branch for centres below.
    const port = mouths.findIndex(
      (mouth) => samePoint(mouth.point, point, 1.01 * gripDistance(fitting)) && !samePoint(center, point),
    )
    if (port >= 0 && isFree({ fitting, port })) {
      // Comes after takeOver, because the mouth's own width has to win over that of the duct at
      // another mouth.
      this.changeParams({ width: mouths[port].width })
      this.from = { point: mouths[port].point, at: mouths[port].point, place: { kind: 'mouth', fitting, port } }
    } else if (port < 0 && !isDbAirDuctFourWay(fitting) && samePoint(center, point))
      this.from = { point: center, at: center, place: { kind: 'center', fitting: fitting as never } }
  }
  private takeOver({ customedProps }: DbAirDuct): void {
    // A value the duct lacks keeps what the panel has.
    this.changeParams(Object.fromEntries(this.takenOver.map((key) => [key, customedProps[key] ?? this.params[key]])))
  }
  /**
   * Alignment and offset are left out: they say how to draw, and stay as the user set them.
   */
  private readonly takenOver = [
    ...['lineType', 'material', 'airVolume', 'airUnit', 'pressureLevel'],
    ...['crossSectionType', 'width', 'height', 'centerLineElevation'],
  ] as (keyof DuctPanelParams & keyof DbAirDuct['customedProps'])[]

  // ----- steps -----

  override onStartStage(): void {
    this.view.snapUtil.enableSnapOptions?.([OsnapEnum.nearest])
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true })
    // Undefined before the first click, which clears the start of an earlier run.
    this.startPos = this.from?.point
    if (!this.from) {
      this.setMessage(this.text('hvac.drawAirDuct.pickStart'))
      return
    }
    // Offered once this run of the command has drawn something that can be taken back.
    const back = { intlId: 'cmd.undo', abbreviation: 'U', skipEnter: true, handle: () => void this.editor.undo() }
    this.setMessage(this.text('hvac.drawAirDuct.pickEnd'), this.drawn.isEmpty ? [] : [back])
  }

  override getSnapOptions(): SnapOptions {
    return { ...super.getSnapOptions(), excluded: drawnBeside(this.drawing, this.from) }
  }

  /**
   * Gives a layout, a message key that says why there is none, or undefined while no start is set.
   * A place known from a grip is used as it is; otherwise it is looked up at the axis point at
   * each call, and so sees ducts stored meanwhile.
   */
  private layoutTo(point: Point): DuctLayout | string | undefined {
    const { from, drawing, params } = this
    if (!from) return undefined
    const { centerLineElevation: level } = params
    const first = from.place ?? placeAt(from.at, level, drawing)
    const last = placeAt(point, level, drawing)
    return new DuctPlanner(drawing, params).lay(from.point, point, first, last)
  }

  override onUpdate(): void {
    const point = this.acquirePoint()?.point
    const layout = point && this.layoutTo(point)
    if (!layout || typeof layout === 'string') {
      // An empty list takes away the preview of the last pointer position that worked.
      this.setPreviewEntities('duct', [])
      return
    }
    const { start, end, grown, fittings } = layout
    // When an existing duct grows, the preview shows its own properties with the new ends, not
    // those of the panel.
    const customedProps = { ...ductProps(this.params), start, end }
    this.setPreviewEntities('duct', [
      {
        typeName: HvacType.AIR_DUCT,
        customedProps: grown ? { ...grown.customedProps, start, end } : customedProps,
      },
      ...fittings.map(({ typeName, customedProps: props }) => ({ typeName, customedProps: props })),
    ])
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    // Enter counts as a step when a value has been typed; without one it doesn't place a point.
    if (source !== 'click' && !this.values.typed) return false
    const point = this.acquirePoint()?.point
    if (!point) return false
    const layout = this.layoutTo(point)
    // Undefined passes too: that is the first click, which sets the start.
    if (typeof layout !== 'string') return true
    // A second click on the start itself is refused without a warning.
    if (!samePoint(point, this.from?.point ?? point)) tell(layout, {}, 'warning')
    return false
  }
  override onStopStage(): void {
    const point = this.acquirePoint()?.point as Point
    const { from, params } = this
    const layout = this.layoutTo(point)
    // The start is recorded together with the submission, so that stepBack can return to it. The
    // first click has no `from` and stores nothing.
    if (from && layout && typeof layout !== 'string') this.drawn.add(from, () => void this.submit({ layout, params }))
    this.setPreviewEntities('duct', [])
    // A closed layout ends the run, and the next click picks a new start.
    const isClosed = typeof layout === 'object' && layout.isClosed
    // The next duct goes on from the end the planner gave, which may differ from the click.
    const at = typeof layout === 'object' ? layout.end : point
    this.goOnFrom(isClosed ? undefined : { point: layout ? this.clickedFor(point, at) : point, at })
  }
  /** Out of a fitting the duct didn't come to the clicked point. */
  private clickedFor(point: Point, at: Point): Point {
    const { alignment, horizontalOffset } = this.params
    // Say the click is (1000, 0) and the duct ends at (1000, 20). Centred and without offset, the
    // next one counts from (1000, 20); aligned left, the gap is intended and (1000, 0) stays the
    // clicked point.
    return alignment === 'center' && !horizontalOffset ? at : point
  }
  private goOnFrom(from: Begun | undefined): void {
    // Set before the reset, because onStartStage chooses its prompt and start point by it.
    this.from = from
    this.resetStage(0)
  }

  /**
   * Goes back to where the last duct began. Answers whether a step of the drawing has to be undone; nothing when there is
   * nothing to take back here.
   */
  stepBack(): boolean | undefined {
    const back = this.drawn.back()
    if (!back) {
      // No recorded duct and no start: the caller gets undefined and ends the command.
      if (!this.from) return undefined
      this.goOnFrom(undefined)
      // A start alone was never stored, so dropping it needs no undo in the drawing.
      return false
    }
    if (back.before) this.goOnFrom(back.before)
    return back.isStored
  }

  /** Esc and Enter end the present run first. */
  override onEsc(): void {
    // The first Esc leaves the command running and asks for a new start; the next one cancels it.
    if (this.from) this.goOnFrom(undefined)
    else this.cancel()
  }
  override onEnterEmpty(): void {
    this.onEsc()
  }
}

/** Every duct is a step of its own, with its fittings and all that they change. */
export default class AirDuctCmd extends BaseCmd<DrawnDuct> {
  declare jig?: AirDuctJig

  override initJig(attrs: this['attrs']) {
    return new AirDuctJig(attrs)
  }

  override onEnd(drawn?: DrawnDuct): Promise<unknown> | undefined {
    if (!drawn) return undefined
    const { drawing } = this
    const { layout, params } = drawn
    const { start, end, grown, fittings, replaced } = layout
    // The commit is told of the grown duct and the replaced fittings, as these exist already and
    // are changed or destroyed.
    return commitChanges(this, 'DrawAirDuctCmd', [...(grown ? [grown] : []), ...replaced], (transaction) => {
      for (const fitting of replaced) transaction.destroyEntity(fitting)
      if (grown) {
        // The layout may run against the stored duct. For one from 0 to 100 and a layout from 150
        // to 0, the distances are 150 + 100 = 250 as given and 0 + 50 = 50 reversed, so it is
        // stored as 0 to 150. Its start and end thus keep their meaning for whatever refers to
        // them.
        const isBack =
          distance(grown.start, start) + distance(grown.end, end) >
          distance(grown.start, end) + distance(grown.end, start)
        grown.setByGeoLine(isBack ? new GeoLine(end, start) : new GeoLine(start, end))
        transaction.updateEntity(grown)
      }
      // A grown duct is used again, so no second one is made.
      const own =
        grown ??
        transaction.newEntity<DbAirDuct>(HvacType.AIR_DUCT, {
          ...newEntityAttrs(drawing),
          ...this.propsFor(params, layout, transaction),
        })
      // Fittings come last, because each is given the duct it belongs with, which has to exist by
      // then.
      for (const fitting of fittings) storeFitting(transaction, fitting, own)
    })
  }
  private propsFor(
    params: DuctPanelParams,
    { start, end }: DuctLayout,
    transaction: Parameters<typeof storeFitting>[0],
  ) {
    // The layer goes on the entity itself, where it overrides the one from newEntityAttrs; the
    // remaining ids go into the custom properties.
    const { layerId, ...lines } = ductLayerIds(params.lineType, LayerCategory.side, transaction)
    return { layerId, customedProps: { ...ductProps(params), ...lines, start, end } }
  }

  override undo(): void {
    const isStored = this.jig?.stepBack()
    if (isStored === undefined) this.cancel()
    // False means that the jig has taken back the start alone. True undoes the stored duct, and
    // undefined undoes an earlier step of the drawing after the command has been cancelled.
    if (isStored !== false) void this.editor.undo(true)
  }
}
