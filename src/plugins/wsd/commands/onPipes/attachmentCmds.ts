/*
 * Places supply and drainage attachments, each with the branch pipe that leads to it where one was
 * begun. The two jigs differ in the systems whose pipes they accept, in whether branches leave at
 * a right angle and in the height. The shared command takes the placed symbol from the result and
 * the branch from the jig, then queues the pipe and the attachment in one transaction, so both are
 * stored together.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Placed } from '../../../shared/placing/placed.ts'
import { WaterType } from '../../names.ts'
import { type PLattachmentsParams, PLattachmentsFields } from '../../panels/attachments/drainage.ts'
import { drainageSize, supplySize } from '../../panels/fixtures/fixtureTable.ts'
import { DimensionMode, type JLattachmentsParams, JLattachmentsFields } from '../../panels/attachments/supply.ts'
import { PipelineKind } from '../../settings/kinds.ts'
import { queuePipeLike } from '../pipe/newPipe.ts'
import { AttachmentJig, type Branch } from './attachmentJig.ts'
import { equipmentLayerId } from './equipmentLayer.ts'

const { feedwater, hotWaterSupply, hotReturnWater, reclaimedWater, straightDrink, municipalWater } = PipelineKind
/**
 * The jig looks under the pointer for pipes of these systems only; a click elsewhere leaves the
 * attachment standing free.
 */
const supplySystems = [feedwater, hotWaterSupply, hotReturnWater, reclaimedWater, straightDrink, municipalWater]
const { sewage, wasteWater, rainWater, siphonRainwater } = PipelineKind
const drainageSystems = [sewage, wasteWater, rainWater, siphonRainwater]

class JLattachmentsJig extends AttachmentJig<JLattachmentsParams> {
  readonly fields = JLattachmentsFields
  protected override readonly panelKey = 'placeJLattachments'
  protected readonly typeName = WaterType.JLATTACHMENTS
  protected readonly isSquare = true
  protected readonly systems = supplySystems

  /**
   * The pipe gives the height only when there is a branch and the panel is set to take it from
   * there; otherwise the height typed in the panel counts.
   */
  protected heightOn(branch: Branch | undefined): number {
    const { dimensionMode, height } = this.params
    return branch && dimensionMode === DimensionMode.pipe ? branch.pipe.heightAt(branch.foot) : height
  }
}

class PLattachmentsJig extends AttachmentJig<PLattachmentsParams> {
  readonly fields = PLattachmentsFields
  protected override readonly panelKey = 'placePLattachments'
  protected readonly typeName = WaterType.PLATTACHMENTS
  protected readonly isSquare = false
  protected readonly systems = drainageSystems

  protected heightOn(): number {
    return 0
  }
}

/** Each is a step of its own, with the pipe that leads there. */
abstract class AttachmentCmd extends BaseCmd<Placed[]> {
  protected abstract readonly label: string
  /** Of those that stand beside all pipes. */
  protected abstract readonly system: PipelineKind
  /** Of the pipe that leads to it, by its flow. */
  protected abstract sizeFor(flow: number): number

  /**
   * Only the first placed one is used. An empty or absent result changes nothing.
   */
  override onEnd([placed]: Placed[] = []): Promise<unknown> | undefined {
    if (!placed) return undefined
    // Held in a constant because the jig drops its own branch once the click is dealt with, while
    // the callback below works with it.
    const branch = (this.jig as AttachmentJig<any> | undefined)?.branch
    const { typeName, ...attrs } = placed
    return commitChanges(this, this.label, [], (transaction) => {
      // The pipe's own system goes before the default of the command, so an attachment on a hot
      // water pipe gets the equipment layer of hot water.
      const system = (branch?.pipe.getCategory() as PipelineKind | undefined) ?? this.system
      // When it stands on the foot itself, a pipe between the two would have no length, so none is
      // queued.
      if (branch && !samePoint(branch.foot, attrs.position as Point)) {
        const { pipe, foot } = branch
        const { flow } = attrs.customedProps as { flow: number }
        // A branch is never wider than its pipe: where the flow asks for 65 on a pipe of 50 it
        // gets 50, and where it asks for 20 it gets 20.
        const diameter = Math.min(pipe.customedProps.diameter, this.sizeFor(flow))
        queuePipeLike(pipe, new GeoLine(foot, attrs.position as Point), transaction).write({ diameter })
      }
      const layerId = equipmentLayerId(system, transaction)
      // Later spreads win: what the jig has set replaces the general attributes, and the layer
      // replaces both, but only if one was found.
      transaction.newEntity(typeName, { ...newEntityAttrs(this.drawing), ...attrs, ...(layerId && { layerId }) })
    })
  }
}

export class JLattachmentsCmd extends AttachmentCmd {
  protected readonly label = 'JLattachmentsCmd'
  protected readonly system = PipelineKind.feedwater
  protected readonly sizeFor = supplySize
  override initJig(attrs: this['attrs']) {
    return new JLattachmentsJig(attrs)
  }
}

export class PLattachmentsCmd extends AttachmentCmd {
  protected readonly label = 'PLattachmentsCmd'
  protected readonly system = PipelineKind.sewage
  protected readonly sizeFor = drainageSize
  override initJig(attrs: this['attrs']) {
    return new PLattachmentsJig(attrs)
  }
}
