import { feature } from '#common/feature.ts'
import { DbGroup } from './group.ts'
import { DbLayer } from './layer.ts'
import { DbLayerGroup } from './layerGroup.ts'
import { DbLineType } from './lineTypeObject.ts'
import { DbDimAssoc, DbPlotSetting, DbSortentsTable } from './records.ts'
import { DbUCS } from './ucs.ts'
import { DbUDO } from './udo.ts'

/** The tables of a drawing. Their records are read first: entities look their layers and line types up. */
export default feature({
  order: -100,
  classes: [DbLayer, DbLayerGroup, DbLineType, DbUCS, DbUDO, DbGroup, DbSortentsTable, DbDimAssoc, DbPlotSetting],
})
