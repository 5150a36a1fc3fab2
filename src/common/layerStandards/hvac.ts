/*
 * Builds the layer standard for heating and ventilation when the module loads. The return pipe
 * merges two presets, which set different fields, so it gets both lineweight 50 and DASHED.
 */
import { moduleKey } from '../program/moduleKey.ts'
import { hidden, systemStandard, thick } from './systemStandard.ts'

export const hvacStandard = systemStandard('4', '暖通图层标准', moduleKey.HVAC, [
  ['DUCT', 'VHV_DUCT', '4', '风管', thick],
  ['SUPPLY_PIPE', 'VHV_PIPE_SUPPLY', '1', '供水管', thick],
  ['RETURN_PIPE', 'VHV_PIPE_RETURN', '5', '回水管', { ...thick, ...hidden }],
  ['DEVICE', 'VHV_DEVICE', '3', '设备'],
  ['VALVE', 'VHV_VALVE', '2', '阀门与附件'],
  ['DIMENSION', 'VHV_DIM', '3', '尺寸标注'],
  ['SYMBOL', 'VHV_SYMBOL', '3', '符号'],
  ['PUB_TEXT', 'VHV_TEXT', '7', '文字'],
  ['PUB_TAB', 'VHV_TABLE', '7', '表格'],
])
