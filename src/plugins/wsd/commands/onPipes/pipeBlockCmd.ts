/*
 * Holds a symbol on the pointer, turns and snaps it to the pipe beneath, and commits it as a
 * device on that pipe's equipment layer. The jig searches for the pipe in one way for the angle,
 * the snapped point, the check before placing and the final commit, so these agree on what counts
 * as near. The symbol may still have to be fetched, and until it is in the drawing there is
 * nothing to hold.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import type { Point } from '#geometry/base/types.ts'
import { valveAngle } from '#plugins/shared/pipes/valve.ts'
import { HeldJig } from '../../../shared/placing/heldJig.ts'
import type { Placed } from '../../../shared/placing/placed.ts'
import { fetchSymbol } from '../../../shared/symbols/fetchSymbol.ts'
import { WaterType } from '../../names.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { type PipeBlockParams, pipeBlockFields } from '../../panels/pipes/labelFields.ts'
import { PipelineKind } from '../../settings/kinds.ts'
import { equipmentLayerId, equipmentPreviewLayer } from './equipmentLayer.ts'
import { pipeUnder } from './ontoPipe.ts'

/** Equipment hangs on the pointer, and lies along the pipe over which it is held. */
class PipeBlockJig extends HeldJig<PipeBlockParams> {
  readonly fields = pipeBlockFields
  protected override placePrompt = 'wsd.pipeBlock.place'

  pipeAt(point: Point): DbWaterPipe | undefined {
    // No system is named, so a pipe of any system will do, the nearest first.
    return pipeUnder(point, this)
  }
  protected previewLayer(): string | undefined {
    // The preview keeps to the feedwater layer whatever pipe is beneath. The layer of the real
    // system is chosen in onEnd.
    return equipmentPreviewLayer(PipelineKind.feedwater, this.drawing)
  }
  protected sample(): Placed | undefined {
    const { symbolId, scale, shieldingLine } = this.params
    // Until the fetch has brought the symbol, nothing can be drawn.
    if (!this.drawing.getSymbol(symbolId)) return undefined
    const customedProps = { scale, shieldingLine }
    return { typeName: WaterType.Device, symbolId, sx: scale, sy: scale, sz: 1, customedProps }
  }
  protected override angleAt(point: Point): number {
    const pipe = this.pipeAt(point)
    // The angle is taken at the foot on the axis, since a pipe may change direction. Away from
    // pipes the current rotation counts. The user's turn is added in both cases: 30 along the pipe
    // and a rotate of 90 give 120.
    const along = pipe ? valveAngle(pipe.axis, pipe.axis.getNearest(point).snapPos) : this.view.coordinate.currentRotate
    return along + this.params.rotate
  }

  override onPrepare(): void {
    super.onPrepare()
    // The symbol set at the start causes no change event of its own, so it is asked for here.
    this.fetch()
  }
  protected override onParamsChanged(changes: Partial<PipeBlockParams>): void {
    super.onParamsChanged(changes)
    if (changes.symbolId) this.fetch()
  }
  private fetch(): void {
    // This goes straight to the base method with no changes, so an arriving symbol doesn't start
    // another fetch.
    fetchSymbol(this.drawing, this.params.symbolId, () => super.onParamsChanged({}))
  }

  protected override get turningKeywords(): Keyword[] {
    // The remainder keeps the turn below 360: from 270 it goes back to 0.
    const turn = () => this.changeParams({ rotate: (this.params.rotate + 90) % 360 })
    return [{ intlId: 'arch.dRunStair.turn90', abbreviation: 'A', skipEnter: true, handle: turn }]
  }
  override acquirePoint(...args: Parameters<HeldJig<PipeBlockParams>['acquirePoint']>) {
    const found = super.acquirePoint(...args)
    // The point moves to its foot on the axis. With no pipe near it stays where it is, so that the
    // object can still be seen moving.
    const foot = found && this.pipeAt(found.point)?.axis.getNearest(found.point).snapPos
    return found && { ...found, point: foot ?? found.point }
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const point = this.acquirePoint()?.point
    // Only a known point without a pipe is refused here. With no point at all the base class
    // decides.
    const isBeside = point !== undefined && !this.pipeAt(point)
    if (isBeside) this.setHint(this.text('wsd.pipe.none'))
    return !isBeside && super.canMoveToNextStage(stage, source)
  }
}

/** Puts equipment on pipes until it is left, each as one step. */
export default class PipeBlockCmd extends BaseCmd<Placed[]> {
  override initJig(attrs: this['attrs']) {
    return new PipeBlockJig(attrs)
  }
  override onEnd([placed]: Placed[] = []): Promise<unknown> | undefined {
    // What was placed doesn't carry its pipe, so the pipe is looked up again from the position.
    const pipe = placed && (this.jig as PipeBlockJig | undefined)?.pipeAt(placed.position as Point)
    if (!pipe) return undefined
    const { typeName, customedProps, ...attrs } = placed
    return commitChanges(this, 'PipeBlockCmd', [], (transaction) => {
      // Later spreads win: the placed attributes go over the defaults, and the layer of the pipe's
      // system over both. The elevation is read from the pipe at that very point, as a pipe may
      // slope.
      transaction.newEntity(typeName, {
        ...newEntityAttrs(this.drawing),
        ...{ ...attrs, layerId: equipmentLayerId(pipe.getCategory(), transaction) },
        customedProps: { ...(customedProps as object), elevation: pipe.heightAt(placed.position as Point) },
      })
    })
  }
}
