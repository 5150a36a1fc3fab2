/*
 * Edits placed HVAC standpipes by handing the shared update command its diameters, materials,
 * sizes and layers.
 */
import { UpdateStandpipeCmd } from '#plugins/shared/standpipe/updateStandpipeCmd.ts'
import { diameterOptions, HvacType, PipelineLayerCategories } from '../../names.ts'
import { getPipelineKinds, getPipelineLayerSetting } from '../../settings/pipelineSetting.ts'
import { pipeMaterialOptions } from '../../settings/translated.ts'
import { isRefrigerant, refrigerantSizes } from './refrigerantSizes.ts'

export default class UpdateHvacStandpipeCmd extends UpdateStandpipeCmd {
  protected readonly standpipeType = HvacType.HVAC_STANDPIPE
  protected readonly diameters = diameterOptions.map((value) => ({ value }))
  protected readonly materials = pipeMaterialOptions
  /**
   * The kind is found under `type` here, but under `pipeType` when placing. With the wrong key
   * `isRefrigerant` would see `undefined`, and the two sizes would not apply to refrigerant
   * either.
   */
  protected override readonly sizes = refrigerantSizes('type')
  protected override readonly hasDiameter = ({ type }: Record<string, unknown>) => !isRefrigerant(type)

  protected get layers() {
    const { drawing } = this
    // A kind without a standpipe layer yields an empty array, which `flatMap` drops.
    return getPipelineKinds(drawing).flatMap(
      ({ category }) => getPipelineLayerSetting(category, PipelineLayerCategories.STANDPIPE, drawing) ?? [],
    )
  }
}
