/*
 * Turns the layer of one picked object, or a picked layer itself, into the current one. The jig
 * delivers an array of which the first element counts. The flag for the current layer sits on the
 * layers themselves, so the old holder and the new one change in one commit.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DbLayer } from '#database/core/tables/layer.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges } from '../framework/commitChanges.ts'
import type { BaseJig } from '../framework/stages/baseJig.ts'
import { ownLayers } from './layerChanges.ts'
import { LayerPickJig } from './layerPickJig.ts'

/** Makes the layer of an object the one on which new objects are drawn. */
export default class SetLayerFromSelectionCmd extends BaseCmd<(DbEntity | DbLayer)[]> {
  override initJig(attrs: this['attrs']): BaseJig {
    return new LayerPickJig({ ...attrs, prompt: 'cmd.layer.pick.current', isSingle: true })
  }

  override onEnd([first]: (DbEntity | DbLayer)[] = []): void {
    if (!first) return
    const { drawing, editor } = this
    const [layer] = first instanceof DbLayer ? [first] : ownLayers(drawing, [first])
    // On layers of referenced drawings nobody draws.
    if (!layer || layer.isOfReference()) return
    if (!layer.attrs.isCurrentLayer) makeCurrent(this, layer)
    editor.inputViewController.addHistroy(editor.intl.formatMessage('cmd.layer.isCurrent', { name: layer.name }))
  }
}

/**
 * Expects a layer that is not current yet, or it would stand in the list twice. With A current and
 * B picked, A gets false and B true.
 */
function makeCurrent(cmd: BaseCmd, layer: DbLayer): void {
  const changed = [...cmd.drawing.layers.filter(({ attrs }) => attrs.isCurrentLayer), layer]
  void commitChanges(cmd, 'SetLayerFromSelectionCmd', changed, (transaction) => {
    for (const one of changed) {
      one.updateAttrs((draft) => {
        draft.isCurrentLayer = one === layer
      })
      transaction.updateLayer(one)
    }
  })
}
