/*
 * Lets the user place a net of axes, again and again, with a preview on the pointer. Each start of
 * a stage rebuilds the net from the params and draws it about the origin; after that only the
 * preview container moves. A net that runs both ways is submitted at the first point. A one-way
 * net keeps that point as its base and is submitted once a second stage has given the length.
 */
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, rotateAbout } from '#geometry/base/vec.ts'
import type { Placed } from '../../shared/archCmd.ts'
import { axisRecord } from '../axisRecord.ts'
import { type AxisNet, type AxisNetParams, netFields, netOf, SHOWN_LENGTH } from './netParams.ts'

const ORIGIN = { x: 0, y: 0 }

/** The net hangs on the pointer. Where its axes run in one direction only, a second point says how long they are. */
export class AxisJig extends ParamsJig<AxisNetParams, Placed[]> {
  readonly fields = netFields
  protected override readonly panelKey = 'DRAW_AXIS'
  private net!: AxisNet
  /** Of a net whose length is still asked. */
  private base?: Point
  private length = SHOWN_LENGTH

  override onStartStage(stage: number): void {
    // Built anew at each stage, so changed params take effect through resetStage.
    this.net = netOf(this.params)
    this.startPos = stage ? this.base : undefined
    this.setUserInputControls({ DrawAcquireInputLine: stage > 0, PressEnterToCancelJig: true })
    this.showPrompt()
    this.showNet()
  }
  private showPrompt(): void {
    const { isNull } = this.net
    const step = this.base ? 'specifyingUnidirectionalAxisLength' : 'specifyInsertionPoint'
    this.setMessage(this.text(`arch.axis.${isNull ? 'typeSpacings' : step}`))
  }

  /** As the user sees it: his axes may be turned. */
  private records(base: Point): Placed[] {
    const { currentAngle } = this.view.coordinate
    // Turned about the origin first and then moved; the other way round, the base itself would
    // swing away from the pointer.
    const place = (point: Point) => add(rotateAbout(ORIGIN, point, currentAngle), base)
    return this.net.axes(this.length).map((axis) => axisRecord(axis, place))
  }
  private showNet(): void {
    const look = { color: DEFAULT_COLOR.red, parent_id: this.drawing.id }
    // The preview is made about the origin, because follow() moves its container to the base or
    // the pointer. With real coordinates the shift would count twice.
    const axes = this.net.isNull ? [] : this.records(ORIGIN)
    this.addEntitiesToPreviewContainer(
      axes.map(({ typeName, ...attrs }) => this.drawing.createTempEntity(typeName, { ...attrs, ...look })),
    )
    this.follow()
  }
  private follow(): void {
    const place = this.base ?? this.acquirePoint()?.point
    if (place) this.modelContainer.setPosition(place)
  }

  protected override onParamsChanged(): void {
    if (!this.isRunning) return
    // Changed values may give a net that needs no length, so a base already set is dropped and the
    // point is asked again.
    this.base = undefined
    this.resetStage(0)
  }

  override onUpdate(stage: number): void {
    const length = stage ? this.acquireDistance(this.base)?.distance : undefined
    // Only a new length other than zero rebuilds the preview; otherwise moving the container is
    // enough.
    if (length && length !== this.length) {
      this.length = length
      this.showNet()
    } else this.follow()
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // An empty net can't be placed, and a step that isn't a click needs a typed value.
    if (this.net.isNull || (source !== 'click' && !this.values.typed)) return false
    return stage ? !!this.acquireDistance(this.base)?.distance : !!this.acquirePoint()?.point
  }

  override onStopStage(stage: number): void {
    const point = this.base ?? (this.acquirePoint()?.point as Point)
    // A one-way net isn't submitted yet: its base is kept for stage 1, which measures the length
    // from there.
    if (!stage && this.net.isOneWay) {
      this.base = point
      return
    }
    // The records are made before the length is reset, since they read it. The base has to go
    // before resetStage, or the prompt would ask for a length again.
    void this.submit(this.records(point))
    this.base = undefined
    this.length = SHOWN_LENGTH
    this.resetStage(0)
  }
}
