/*
 * Sizes the pipes behind one clicked pipe by the number of sprinklers that each feeds. The jig
 * keeps a single water pipe selected, checks the sizes from the panel and has the supply counted;
 * only a complete result ends it, while each problem is told and leaves it open. The command then
 * turns the counts into diameters and materials, and removes doubled pipes in the same
 * transaction.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbWaterPipe, isDbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { sizeOf, type SprayPipeParams, sprayPipeFields, wrongSize } from '../../panels/pipes/spraySizes.ts'
import { changePipe } from '../pipe/changePipe.ts'
import { type Supply, supplyBehind } from './supply.ts'

interface Sizing extends Supply {
  params: SprayPipeParams
}

/** The pipe through which the water comes in is clicked; Enter or the panel has all behind it sized. */
class SprayPipeDiameterJig extends ParamsJig<SprayPipeParams, Sizing> {
  readonly fields = sprayPipeFields
  protected override readonly panelKey = 'SPRAY_PIPE_DIAMETER_PANEL'

  /**
   * Looked up in the selection on each access, so it follows every change of the selection.
   */
  private get chosen(): DbWaterPipe | undefined {
    return this.drawing.selectSet.data.find(isDbWaterPipe)
  }

  override onPrepare(): void {
    super.onPrepare()
    const { selectSet } = this.drawing
    const { chosen } = this
    // The pipe was taken before this removal because the getter reads the very selection that
    // shrinks here. Without a water pipe in it, the selection ends up empty.
    selectSet.removeEntitiesImp(selectSet.data.filter((entity) => entity !== chosen))
  }
  override onStartStage(): void {
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true, PressEnterToCancelJig: true })
    this.setMessage(this.text('wsd.sprayPipeDiameter.choose'))
    void this.acquireSelectionSet(this.drawing.selectSet.data, undefined, {
      onlySelectByClick: true,
      filterFunction: (entity: DbEntity) => isDbWaterPipe(entity),
    })
  }
  /** Another click means another pipe; Enter goes on, as the panel does. */
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    const { selectSet } = this.drawing
    const last = selectSet.data.at(-1)
    // The newest click wins: with A selected and B clicked, A is removed and B stays.
    if (selectSet.data.length > 1) selectSet.removeEntitiesImp(selectSet.data.filter((entity) => entity !== last))
    if (source === 'enter' && last) this.onConfirmed()
    // False in every case, so no click moves the stage on; the jig ends through onConfirmed alone.
    return false
  }

  protected override onConfirmed(): void {
    const { params, chosen, drawing } = this
    const wrong = wrongSize(params.sizes)
    if (!chosen) tell('wsd.sprayPipeDiameter.choose', {}, 'warning')
    else if (wrong) tell('wsd.spray.wrong', { size: `DN${wrong.diameter}` }, 'warning')
    else {
      // Counted only after the pipe and the sizes have passed. No supply means that the pipes form
      // a ring; a supply in which all counts are 0 has no sprinkler to size for.
      const supply = supplyBehind(chosen, drawing)
      const isDry = supply && ![...supply.counts.values()].some((count) => count > 0)
      if (!supply) tell('wsd.plgj.loop', {}, 'warning')
      else if (isDry) tell('wsd.spray.noSprinkler', {}, 'warning')
      else this.end({ ...supply, params })
    }
  }
}

/** Pipes get the size for the sprinklers that they feed, all as one step. Those without one keep theirs. */
export default class SprayPipeDiameterCmd extends BaseCmd<Sizing> {
  override initJig(attrs: this['attrs']) {
    return new SprayPipeDiameterJig(attrs)
  }
  override onEnd(sizing?: Sizing): Promise<unknown> | undefined {
    if (!sizing) return undefined
    const { counts, doubled, params } = sizing
    // A pipe drops out here, and so keeps its size, when its count is 0 or sizeOf finds no size
    // for the count.
    const pipes = [...counts].flatMap(([pipe, count]) => {
      const size = count > 0 ? sizeOf(count, params.sizes) : undefined
      return size ? { pipe, size } : []
    })
    this.drawing.selectSet.reset()
    const models = pipes.map(({ pipe }) => pipe)
    const layout = this.view.coordinate.currentRotate
    return commitChanges(this, 'SprayPipeDiameterCmd', models, (transaction) => {
      for (const { pipe, size } of pipes) {
        const { diameter, material } = size
        changePipe(pipe, { diameter, material, labelPipeDim: params.labelPipeDim }, transaction, layout)
        transaction.updateEntity(pipe)
      }
      // These lie wholly on other pipes, and go in the same step that sizes the ones beneath.
      for (const pipe of doubled) transaction.destroyEntity(pipe)
    })
  }
}
