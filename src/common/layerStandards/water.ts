/*
 * Builds the layer standard for water supply and drainage when the module loads. Supply and fire
 * pipes are thick and continuous, while waste and rain water add the dashed line type to the same
 * weight.
 */
import { moduleKey } from '../program/moduleKey.ts'
import { hidden, systemStandard, thick } from './systemStandard.ts'

export const waterStandard = systemStandard('5', '给排水图层标准', moduleKey.WSD, [
  ['WATER_SUPPLY', 'VWT_SUPPLY', '3', '给水管', thick],
  ['DRAINAGE', 'VWT_DRAINAGE', '2', '污水管', { ...thick, ...hidden }],
  ['RAIN_WATER', 'VWT_RAIN', '4', '雨水管', { ...thick, ...hidden }],
  ['FIRE_FIGHTING', 'VWT_FIRE', '1', '消防管', thick],
  ['STANDPIPE', 'VWT_RISER', '6', '立管'],
  ['OUTDOOR', 'VWT_室外', '5', '室外构筑物'],
  ['VALVE', 'VWT_VALVE', '2', '阀门与附件'],
  ['DIMENSION', 'VWT_DIM', '3', '尺寸标注'],
  ['SYMBOL', 'VWT_SYMBOL', '3', '符号'],
  ['PUB_TEXT', 'VWT_TEXT', '7', '文字'],
  ['PUB_TAB', 'VWT_TABLE', '7', '表格'],
])
