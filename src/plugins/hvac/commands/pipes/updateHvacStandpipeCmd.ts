import { UpdateStandpipeCmd } from '#plugins/shared/standpipe/updateStandpipeCmd.ts'
import { HvacType, diameterOptions, PipelineLayerCategories } from '../../names.ts'
import { getPipelineKinds, getPipelineLayerSetting } from '../../settings/pipelineSetting.ts'
import { pipeMaterialOptions } from '../../settings/translated.ts'

export default class UpdateHvacStandpipeCmd extends UpdateStandpipeCmd {
  protected readonly standpipeType = HvacType.HVAC_STANDPIPE
  protected readonly diameters = diameterOptions.map((value) => ({ value }))
  protected readonly materials = pipeMaterialOptions

  protected get layers() {
    const { drawing } = this
    return getPipelineKinds(drawing).flatMap(
      ({ category }) => getPipelineLayerSetting(category, PipelineLayerCategories.STANDPIPE, drawing) ?? [],
    )
  }
}
