/*
 * Picks the layer function for a beam in two steps: first by whether its type is Sec, then by
 * whether its lines are solid; other values fall to the second choice.
 */
import { BeamLineTypeEnum, BeamTypeEnum, type LayerFunc, LayerFuncEnum } from '../../names.ts'
import type { BeamLook } from '../../objects/beam/fields.ts'

/** What the layer of a beam is for. */
export function beamLayer({ type, beamLineType }: Pick<BeamLook, 'type' | 'beamLineType'>): LayerFunc {
  const isSolid = beamLineType === BeamLineTypeEnum.solid
  if (type === BeamTypeEnum.Sec) return isSolid ? LayerFuncEnum.BEAM_SE_CON : LayerFuncEnum.BEAM_SE
  return isSolid ? LayerFuncEnum.BEAM_CON : LayerFuncEnum.BEAM
}
