import { feature } from '#common/feature.ts'
import { DbGroup } from './tables/group.ts'
import { DbLayer } from './tables/layer.ts'
import { DbLayerGroup } from './tables/layerGroup.ts'
import { DbLineType } from './tables/lineTypeObject.ts'
import { DbDimAssoc, DbPlotSetting, DbSortentsTable } from './objects/records.ts'
import { DbUCS } from './tables/ucs.ts'
import { DbUDO } from './tables/udo.ts'

/** The tables of a drawing. Their records are read first: entities look their layers and line types up. */
export default feature({
  order: -100,
  classes: [DbLayer, DbLayerGroup, DbLineType, DbUCS, DbUDO, DbGroup, DbSortentsTable, DbDimAssoc, DbPlotSetting],
})
