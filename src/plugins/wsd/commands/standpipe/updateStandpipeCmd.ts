/*
 * Edits a placed standpipe with the diameters offered at placing, and with the materials and
 * standpipe layers of the water settings.
 */
import { UpdateStandpipeCmd } from '#plugins/shared/standpipe/updateStandpipeCmd.ts'
import { WaterType } from '../../names.ts'
import { PipelineLayerCategories } from '../../settings/kinds.ts'
import { getPipelineSetting } from '../../settings/pipelineSetting.ts'
import { materialOptions } from '../../settings/translated.ts'
import { diameterOptions } from './standpipeFields.ts'

export default class UpdateWsdStandpipeCmd extends UpdateStandpipeCmd {
  protected readonly standpipeType = WaterType.WSD_STANDPIPE
  protected readonly diameters = diameterOptions
  protected readonly materials = materialOptions

  /**
   * A getter, so the settings of the current drawing are read at each access. Without a standpipe
   * group the list is empty.
   */
  protected get layers() {
    const groups = getPipelineSetting(this.drawing).pipelineLayers
    return groups.find(({ category }) => category === PipelineLayerCategories.STANDPIPE)?.layers ?? []
  }
}
