/*
 * Puts entities on a layer in one of two ways. With a layerId the command moves the present
 * selection at once and returns no jig; otherwise the jig collects objects, then a layer name, and
 * hands both to onEnd as one Move. Both ways end in the same private method, which filters and
 * commits.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitEach } from '../framework/commitChanges.ts'
import type { StepSource } from '../framework/input/vocabulary.ts'
import { BaseSelectThenActJig, SELECT } from '../framework/stages/selectThenActJig.ts'
import { readLayers } from './layerNames.ts'

interface Move {
  entities: readonly DbEntity[]
  layerId: string
}

/**
 * The name is asked for right after the selection; maxStage lies one above this last stage.
 */
const NAME = SELECT + 1

/** Asks for objects and for the name of a layer. */
class UpdateLayerJig extends BaseSelectThenActJig<Move> {
  readonly operation = 'layer'

  override onPrepare(): void {
    this.maxStage = NAME + 1
  }
  override onStartAct(): void {
    this.setUserInputControls({ ReserveMessageOnly: true, TreatSpaceAsEnter: false, PressEnterToCancelJig: true })
    this.setMessage(this.text('cmd.layer.nameFor'))
  }
  override onUpdate(stage: number): void {
    if (stage === NAME) this.acquireString(false, true)
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage !== NAME) return super.canMoveToNextStage(stage, source)
    // Of the layers that the input names only the first is used. Without one the stage is not
    // left.
    const [layer] = readLayers(this, this.drawing.drawingLayers) ?? []
    if (layer) this.data = { entities: this.selected, layerId: layer.selId }
    return layer !== undefined
  }
}

/** Moves objects to another layer: the selection to the one of the attribute `layerId`, else as the user says. */
export default class UpdateLayerCmd extends BaseCmd<Move> {
  override initJig(attrs: this['attrs']): UpdateLayerJig | undefined {
    if (!attrs.layerId) return new UpdateLayerJig({ ...attrs, ableToEditLocked: false })
    this.move({ entities: this.drawing.selectSet.data, layerId: attrs.layerId })
    return undefined
  }

  override onEnd(data?: Move): void {
    if (!data) return
    this.move(data)
    this.drawing.selectSet.reset()
  }

  private move({ entities, layerId }: Move): void {
    // A selection taken along with layerId has not passed the jig and its ableToEditLocked, so the
    // filter stands here for both ways.
    const moved = entities.filter((entity) => entity.editable && !entity.locked)
    void commitEach(this, 'updateLayer', moved, (entity, transaction) => {
      entity.updateAttrs((draft) => {
        draft.layerId = layerId
      })
      transaction.updateEntity(entity)
    })
  }
}
