/*
 * Builds the mechanical layer standard when the module loads. Here the line type tells most of the
 * line layers apart, and PHANTOM is written out in its row because the shared presets have none
 * for it.
 */
import { moduleKey } from '../program/moduleKey.ts'
import { axis, hidden, systemStandard, thick } from './systemStandard.ts'

export const mechanicalStandard = systemStandard('2000002', '机械图层标准', moduleKey.MECHANICAL, [
  ['OUTLINE', 'OUTLINE', '7', '粗实线', thick],
  ['THIN_LINE', 'THIN', '7', '细实线'],
  ['HIDDEN_LINE', 'HIDDEN', '6', '虚线', hidden],
  ['CENTER_LINE', 'CENTER', '1', '中心线', axis],
  ['PHANTOM_LINE', 'PHANTOM', '5', '双点画线', { lineType: 'PHANTOM' }],
  ['HATCH', 'HATCH', '8', '剖面线'],
  ['DIMENSION', 'DIMENSION', '3', '尺寸标注'],
  ['SYMBOL', 'SYMBOL', '3', '粗糙度、公差与基准符号'],
  ['TEXT', 'TEXT', '7', '文字'],
  ['PART_NUMBER', 'PART_NUMBER', '3', '序号与明细表'],
  ['FRAME', 'FRAME', '7', '图框'],
])
