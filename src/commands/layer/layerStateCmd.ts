/*
 * Serves the whole table `layerChanges` with one class, the command's name choosing the entry.
 * `initJig` either takes what it needs from the selection or returns a jig for picking. `onEnd`
 * then works out the layers and changes them in one step, or tells why nothing happened.
 */
import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import type { BaseJig } from '../framework/stages/baseJig.ts'
import { changeLayers } from './changeLayers.ts'
import { type LayerChange, layerChanges, layersToChange, ownLayers } from './layerChanges.ts'
import { LayerPickJig } from './layerPickJig.ts'

/** Freezes, locks and switches layers, and the other way round: what its name says in the table. */
export default class LayerStateCmd extends BaseCmd<DbEntity[]> {
  private selected: DbEntity[] = []

  private get name(): keyof typeof layerChanges {
    return this.attrs.cmdName
  }

  override initJig(attrs: this['attrs']): BaseJig | undefined {
    const { of, takesSelection, accepts, isNested }: LayerChange = layerChanges[this.name]
    const { selectSet } = this.drawing
    if (of !== 'all') {
      // `filter` makes a list of its own, so the selection can be emptied afterwards without
      // losing these objects.
      this.selected = takesSelection ? selectSet.data.filter((entity) => accepts?.(entity) ?? true) : []
      // Nothing else may be among what is picked.
      if (accepts) selectSet.reset()
      const message = accepts
        ? { prompt: 'cmd.select.A', noun: 'cmd.layer.objectToUnlock' }
        : { prompt: `cmd.layer.pick.${of}` }
      if (!this.selected.length) return new LayerPickJig({ ...attrs, ...message, accepts, isNested })
    }
    // No jig is needed here, so `onEnd` falls back on `selected`, which is empty for "all".
    selectSet.reset()
    return undefined
  }

  override onEnd(entities = this.selected): void {
    const change: LayerChange = layerChanges[this.name]
    const layers = layersToChange(this.drawing, entities, change)
    // `layersToChange` has dropped layers that are in that state already.
    if (layers.length) changeLayers(this, this.name, layers, change.change)
    else if (change.change.frozen && ownLayers(this.drawing, entities).some(({ attrs }) => attrs.isCurrentLayer))
      tell('tips.layer.currentStays', {}, 'warning')
    else tell('tips.layer.already')
  }
}
