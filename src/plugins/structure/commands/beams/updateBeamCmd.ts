import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import EditFieldsCmd from '#plugins/shared/objects/editFieldsCmd.ts'
import type { ObjectEdit } from '#plugins/shared/objects/editObject.ts'
import { isDbBeam } from '../../objects/beam/beam.ts'
import { findLayerIdByFunction, getLayerAttrsByType } from '../../settings/layers.ts'
import { beamLayer } from './beamLayer.ts'

/** A beam of another kind moves to the layer of that kind, unless somebody has put it on a layer of its own. */
export default class UpdateBeamCmd extends EditFieldsCmd {
  protected override change(beam: ObjectEdit['original'], changes: object, transaction: BatchRequestTransaction): void {
    const { drawing } = this
    const before = isDbBeam(beam) ? beamLayer(beam.customedProps) : undefined
    super.change(beam, changes, transaction)
    if (!isDbBeam(beam) || !before) return
    const now = beamLayer(beam.customedProps)
    if (now === before || beam.layer?.name !== getLayerAttrsByType(before, drawing).name) return
    const layerId = findLayerIdByFunction(now, drawing, transaction)
    beam.updateAttrs((draft) => void (draft.layerId = layerId))
  }
}
