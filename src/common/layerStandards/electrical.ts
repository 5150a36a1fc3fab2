/*
 * Builds the electrical layer standard when the module loads; rows without a fifth value keep the
 * continuous line and the lineweight -3 that systemStandard fills in.
 */
import { moduleKey } from '../program/moduleKey.ts'
import { systemStandard, thick } from './systemStandard.ts'

export const electricalStandard = systemStandard('3', '电气图层标准', moduleKey.ELECTRIC, [
  ['WIRE', 'VET_WIRE', '1', '导线', thick],
  ['CABLE_TRAY', 'VET_TRAY', '4', '桥架'],
  ['DEVICE', 'VET_DEVICE', '3', '设备'],
  ['LIGHTING', 'VET_LIGHTING', '2', '照明'],
  ['GROUNDING', 'VET_GROUNDING', '6', '防雷接地'],
  ['DIMENSION', 'VET_DIM', '3', '尺寸标注'],
  ['SYMBOL', 'VET_SYMBOL', '3', '符号'],
  ['PUB_TEXT', 'VET_TEXT', '7', '文字'],
  ['PUB_TAB', 'VET_TABLE', '7', '表格'],
])
