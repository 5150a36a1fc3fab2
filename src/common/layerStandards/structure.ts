/*
 * Builds the structural layer standard when the module loads. Beams have a dashed row and a
 * continuous one whose function name ends in 实线. Two functions share the layer VST_DIM, so only
 * funcName tells all the items apart.
 */
import { moduleKey } from '../program/moduleKey.ts'
import { axis, hidden, systemStandard, thick } from './systemStandard.ts'

export const structureStandard = systemStandard('7', '结构图层标准', moduleKey.STRUCTURE, [
  ['结构-主梁-实线', 'S-BEAM-CON', '4', '主梁实线'],
  ['结构-主梁', 'S-BEAM', '4', '主梁', hidden],
  ['结构-次梁', 'VST_BEAM_SE', '5', '次梁', hidden],
  ['结构-次梁-实线', 'VST_BEAM_SE_CON', '5', '次梁实线'],
  ['结构-轴线', 'S-AXIS', '1', '轴线', axis],
  ['结构-柱子', 'COLUMN', '2', '柱', thick],
  ['结构-墙', 'VST_WALL', '2', '混凝土墙', thick],
  ['结构-墙-填充', 'VST_WALL_HATCH', '8', '墙填充'],
  ['结构-文字', 'VST_TEXT', '7', '文字'],
  ['结构-砖墙', 'VST_WALL_BRICK', '6', '砖墙'],
  ['结构-柱填充', 'VST_COLUMN_HATCH', '8', '柱填充'],
  ['结构-填充图案', 'VST_HATCH', '8', '填充图案'],
  ['结构-详图纵筋', 'VST_BARS', '1', '详图纵筋'],
  ['结构-详图箍筋', 'S-DETL-REINL', '1', '详图箍筋'],
  ['结构-平面尺寸', 'VST_DIM', '3', '平面尺寸'],
  ['DIMENSION', 'VST_DIM', '3', '尺寸标注'],
])
