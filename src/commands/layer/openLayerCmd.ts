/*
 * Switches hidden layers back on. The jig opens an external panel, whose confirm ends it with the
 * chosen ids while any other result cancels it; its one stage takes typed names instead. Both ways
 * reach onEnd as selIds, which are looked up again among the drawing's layers.
 */
import type { DbLayer } from '#database/core/tables/layer.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import { changeLayers } from './changeLayers.ts'
import { readLayers } from './layerNames.ts'

const isOff = ({ visible }: DbLayer) => !visible

/** Asks a panel for the layers, or their names at the command line. */
class OpenLayerJig extends BaseJig<string[]> {
  override onPrepare(): void {
    this.maxStage = 1
    ;(this.cmd as OpenLayerCmd).showExternalUI({}, (ids?: string[], result?) => {
      if (result === 'confirm') this.end(ids)
      else this.cancel()
    })
  }
  override onStartStage(): void {
    this.setUserInputControls({ ReserveMessageOnly: true, TreatSpaceAsEnter: false, PressEnterToCancelJig: true })
    this.setMessage(this.text('cmd.layer.nameOff'))
  }
  override onUpdate(): void {
    this.acquireString(false, true)
  }
  override canMoveToNextStage(): boolean {
    // Names are matched against the switched-off layers alone. Without a match list the data stays
    // undefined and the stage is not left.
    this.data = readLayers(this, this.drawing.layers.filter(isOff))?.map(({ selId }) => selId)
    return this.data !== undefined
  }
}

/** Switches single layers on. */
export default class OpenLayerCmd extends BaseCmd<string[]> {
  override initJig(attrs: this['attrs']): BaseJig {
    this.attrs.subType = 'holdCmd'
    return new OpenLayerJig(attrs)
  }

  override onEnd(ids?: string[]): void {
    if (!ids) return
    // Ids of layers that are visible by now drop out here.
    const layers = this.drawing.layers.filter((layer) => isOff(layer) && ids.includes(layer.selId))
    changeLayers(this, 'openLayer', layers, { visible: true })
    this.drawing.selectSet.reset()
  }
}
