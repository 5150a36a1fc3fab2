/*
 * Applies one change to a list of layers as a single named commit.
 */
import { updateLayers } from '#database/layers/layers.ts'
import type { DbLayer, LayerAttrs } from '#database/core/tables/layer.ts'
import type { BaseCmd } from '../framework/baseCmd.ts'
import { commitSeenByAll } from '../framework/commitChanges.ts'

/** One step, in which references keep what changes of the layers of their drawings. */
export function changeLayers(
  cmd: BaseCmd,
  name: string,
  layers: readonly DbLayer[],
  change: Partial<LayerAttrs>,
): void {
  void commitSeenByAll(cmd, name, layers, (transaction) => {
    // Both lists belong in the same transaction, so that one undo takes back the layers and the
    // references together.
    const { layersToUpdate, entitiesToUpdate } = updateLayers(layers, cmd.drawing, change)
    for (const layer of layersToUpdate) transaction.updateLayer(layer)
    for (const reference of entitiesToUpdate) transaction.updateEntity(reference)
  })
}
