/*
 * Hands the setting classes of the structure plugin to the editor as custom classes, so that their
 * stored records belong to known types.
 */
import { feature } from '#common/feature.ts'
import {
  DbCalcBookLayerSetting,
  DbColumnLayerSetting,
  DbColumnSetting,
  DbStructureLayerStandard,
  DbStructureTextStyle,
  DbWallColLayerSetting,
  DbWallPillarSetting,
} from './settings.ts'

export default feature({
  customClasses: [
    DbStructureLayerStandard,
    DbStructureTextStyle,
    DbCalcBookLayerSetting,
    DbWallColLayerSetting,
    DbColumnLayerSetting,
    DbWallPillarSetting,
    DbColumnSetting,
  ],
})
