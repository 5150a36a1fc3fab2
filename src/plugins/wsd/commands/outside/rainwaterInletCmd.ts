/*
 * Commits each batch from the jig in one transaction: pipes that aren't there yet, gullies where
 * none stands, and the removal of what they replace. The gullies made are remembered so that the
 * jig can go on from the last one still in the drawing.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { entitiesHere } from '../../../shared/lines/beside.ts'
import { boxAbout } from '../../../shared/lines/nearbyDevices.ts'
import { symbolRatio } from '../../../shared/placing/symbolRatio.ts'
import { DbRainwaterInlet } from '../../objects/inlet/inlet.ts'
import { PipelineKind } from '../../settings/kinds.ts'
import { equipmentLayerId } from '../onPipes/equipmentLayer.ts'
import { queuePipe } from '../pipe/newPipe.ts'
import { RainwaterInletJig, type LaidInlets } from './inletJig.ts'
import { isJoined } from './wells.ts'

/** Each batch of gullies is a step, with the pipes that lead to them. */
export default class RainwaterInletCmd extends BaseCmd<LaidInlets> {
  private readonly made: DbEntity[] = []

  override initJig(attrs: this['attrs']) {
    const jig = new RainwaterInletJig(attrs)
    const stands = (one: DbEntity) => this.drawing.getObject(one.selId) === one
    // Looked up on each call, so after an undo the row goes on from an earlier gully, or has no
    // start.
    jig.lastPlace = () => this.made.findLast(stands)?.attrs.position
    return jig
  }
  private isTaken(position: Point, gone: readonly DbEntity[]): boolean {
    // Gullies that this batch removes don't block their own place, or replacing one would leave
    // nothing there.
    return entitiesHere(this.drawing, boxAbout(position, 1)).some(
      (one) => one instanceof DbRainwaterInlet && samePoint(one.position, position, 1) && !gone.includes(one),
    )
  }

  override onEnd(laid?: LaidInlets): Promise<unknown> | undefined {
    const params = (this.jig as RainwaterInletJig | undefined)?.params
    if (!laid || !params) return undefined
    const { drawing } = this
    const look = {
      ...{ system: PipelineKind.rainWater, diameter: params.pipeDiameter },
      ...{ elevation: 0, drawingRatio: symbolRatio(this) },
    }
    return commitChanges(this, 'RainwaterInletCmd', [], (transaction) => {
      const layerId = equipmentLayerId(PipelineKind.rainWater, transaction)
      for (const ends of laid.pipes) if (!isJoined(...ends, drawing)) queuePipe(ends, look, transaction)
      for (const { typeName, ...attrs } of laid.inlets) {
        // Skips just the gully; a pipe leading to that place has already been queued.
        if (this.isTaken(attrs.position as Point, laid.gone)) continue
        // Later parts win: the jig's values over the defaults, and the equipment layer, if there
        // is one, over both.
        const record = { ...newEntityAttrs(drawing), ...attrs, ...(layerId && { layerId }) }
        this.made.push(transaction.newEntity<DbEntity>(typeName, record))
      }
      for (const one of laid.gone) transaction.destroyEntity(one)
    })
  }
}
