/*
 * Draws a run of cable trays, one for each accepted click after the first. The jig keeps the last
 * clicked point with the axis end beside it and plans the next tray from there; the preview, the
 * check of a click and the final layout all use that same planning. Each accepted layout goes with
 * the panel values to `onEnd`, which commits the tray, its fittings and the removal of replaced
 * fittings together. Undo first moves the jig back, and the answer decides whether the drawing has
 * to follow.
 */
import { paperRatio } from '#commands/draw/paperRatio.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { tell } from '#common/program/notify.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, dot, sub } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { drawnBeside } from '#plugins/shared/placing/clickedLine.ts'
import type { SnapOptions } from '#editor/ports.ts'
import { OwnSteps } from '#plugins/shared/placing/ownSteps.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import type { DbBridge } from '../../objects/trays/bridge.ts'
import { type BridgeParams, drawingFields, getBridgeElevation } from './bridgeParams.ts'
import { storeCorner, trayLook } from './corners.ts'
import { type TrayLayout, TrayPlanner } from './layout.ts'

/**
 * The layout says nothing of system, size or elevation, so the panel values travel with it.
 */
interface DrawnTray {
  layout: TrayLayout
  params: BridgeParams
}

/** The clicked point, and where the axis of the tray before ends beside it. */
interface Begun {
  point: Point
  /**
   * Differs from `point` when the clicks lie on a side: with `top`, a width of 200 and no offset,
   * the axis ends 100 to the right of the click.
   */
  at: Point
}

/** What a new tray stores of the panel. */
const propsOf = ({ system, width, height, ...params }: BridgeParams) => ({
  ...{ system, width, height, elevation: getBridgeElevation({ height, ...params }) },
})

/** Lays trays in a chain, one for each click, with the fittings between them. */
class BridgeJig extends ParamsJig<BridgeParams, DrawnTray> {
  readonly fields = drawingFields
  protected override readonly panelKey = 'BRIDGE-PANEL'
  private lastBridgeInfo?: Begun
  private readonly laid = new OwnSteps<Begun>(this.drawing)

  override onStartStage(): void {
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: !this.lastBridgeInfo })
    this.startPos = this.lastBridgeInfo?.point
    const back = { intlId: 'cmd.undo', abbreviation: 'U', skipEnter: true, handle: () => void this.editor.undo() }
    this.setMessage(
      this.text(this.lastBridgeInfo ? 'electrical.tray.next' : 'noun.point.selectFirst'),
      this.laid.isEmpty ? [] : [back],
    )
  }

  override getSnapOptions(): SnapOptions {
    return { ...super.getSnapOptions(), excluded: drawnBeside(this.drawing, this.lastBridgeInfo) }
  }

  /**
   * Undefined before the first click or without a point, a message key when no tray can be laid,
   * else the layout. The planner is made anew because it works out the elevation from the panel
   * values once, in its constructor.
   */
  private layoutTo(point: Point | undefined): TrayLayout | string | undefined {
    const { lastBridgeInfo: from, drawing, params } = this
    return from && point && new TrayPlanner(drawing, params).lay(from.point, from.at, point)
  }

  override onUpdate(): void {
    const layout = this.layoutTo(this.acquirePoint()?.point)
    if (!layout || typeof layout === 'string') {
      this.setPreviewEntities('tray', [])
      return
    }
    const { start, end, grown, corners } = layout
    const { bridge, bridgeCorner } = ElecObjectNameEnum
    const props = { drawingRatio: paperRatio(this.drawing), ...propsOf(this.params) }
    // A tray that grows is shown with its own properties over its whole new length, not with those
    // of the panel.
    this.setPreviewEntities('tray', [
      { typeName: bridge, customedProps: { ...(grown?.customedProps ?? props), start, end } },
      ...corners.map((corner) => ({ typeName: bridgeCorner, customedProps: { ...props, ...corner } })),
    ])
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    const point = this.acquirePoint()?.point
    if (!point || (source !== 'click' && !this.values.typed)) return false
    // At the first click there is nothing to start from, so the layout is undefined and the click
    // passes.
    const layout = this.layoutTo(point)
    const isRefused = typeof layout === 'string'
    // The second press of a double click says nothing new.
    if (isRefused && distance(point, this.lastBridgeInfo?.point ?? point) > 1) tell(layout, {}, 'warning')
    return !isRefused
  }
  override onStopStage(): void {
    const point = this.acquirePoint()?.point as Point
    const { lastBridgeInfo: from, params } = this
    const layout = this.layoutTo(point)
    this.setPreviewEntities('tray', [])
    if (!from || !layout || typeof layout === 'string') {
      this.goOnFrom({ point, at: point })
      return
    }
    this.laid.add(from, () => void this.submit({ layout, params }))
    // Meeting something closes the run. Otherwise the next tray starts from the laid axis, which
    // need not pass through the click.
    this.goOnFrom(layout.isClosed ? undefined : { point, at: layout.end })
  }
  private goOnFrom(begun: Begun | undefined): void {
    this.lastBridgeInfo = begun
    this.resetStage(0)
  }

  /** Back to where the last tray began. Answers whether a step of the drawing has to be undone; nothing at the start. */
  stepBack(): boolean | undefined {
    const back = this.laid.back()
    if (!back && !this.lastBridgeInfo) return undefined
    if (!back || back.before) this.goOnFrom(back?.before)
    return back?.isStored ?? false
  }

  /** The run ends first, then the command. */
  override onEsc(): void {
    if (this.lastBridgeInfo) this.goOnFrom(undefined)
    else this.cancel()
  }
  override onEnterEmpty(): void {
    this.onEsc()
  }
}

/** Every tray is a step of its own, with its fittings and all that they change. */
export default class DrawBridgeCmd extends BaseCmd<DrawnTray> {
  declare jig?: BridgeJig

  override initJig(attrs: this['attrs']) {
    return new BridgeJig(attrs)
  }

  override onEnd(drawn?: DrawnTray): Promise<unknown> | undefined {
    if (!drawn) return undefined
    const { layout, params } = drawn
    const { start, end, grown, corners, replaced } = layout
    return commitChanges(this, 'DrawBridgeCmd', [...(grown ? [grown] : []), ...replaced], (transaction) => {
      for (const fitting of replaced) transaction.destroyEntity(fitting)
      if (grown) {
        // The tray keeps its direction: one from (0,0) to (1000,0) that grows to (-500,0) is laid
        // out from (1000,0) to (-500,0), so the ends are swapped before it is stored.
        const isBack = dot(sub(end, start), sub(grown.end, grown.start)) < 0
        grown.setByGeoLine(isBack ? new GeoLine(end, start) : new GeoLine(start, end))
        transaction.updateEntity(grown)
      }
      const { hatchLayerId, ...look } = trayLook(params.system, transaction)
      const drawingRatio = paperRatio(this.drawing)
      const customedProps = { ...propsOf(params), drawingRatio, hatchLayerId, start, end }
      const own = grown ?? transaction.newEntity<DbBridge>(ElecObjectNameEnum.bridge, { ...look, customedProps })
      // A new tray has its id only now, and it replaces the placeholder in the plan; a grown one
      // was named there already.
      for (const corner of corners) storeCorner(corner, own, transaction, own)
    })
  }

  override undo(): void {
    // Undefined means that the jig has nothing to take back: the command ends and the editor's
    // undo is called as well. False means that only the jig had to step back.
    const isStored = this.jig?.stepBack()
    if (isStored === undefined) this.cancel()
    if (isStored !== false) void this.editor.undo(true)
  }
}
