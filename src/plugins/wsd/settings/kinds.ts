/** The words by which the pipeline setting is ordered. Drawings store them, so they are never translated. */

export const PipelineKind = {
  feedwater: '给水',
  hotWaterSupply: '热给水',
  hotReturnWater: '热回水',
  sewage: '污水',
  wasteWater: '废水',
  rainWater: '雨水',
  siphonRainwater: '虹吸雨水',
  reclaimedWater: '中水',
  fireFighting: '消防',
  spray: '喷淋',
  congeal: '凝结',
  straightDrink: '直饮',
  pressureSewage: '压力污水',
  pressureWastewater: '压力废水',
  pressureRain: '压力雨水',
  municipalWater: '市政水',
  circulatingWater: '循环水',
  cooling: '冷却',
  gasExtinguishing: '气体灭火',
  steam: '蒸汽',
  drizzle: '雨淋',
  ventilate: '通气',
  waterscape: '水景',
  doubleBarrelled: '双管',
  fireHydrant: '消火栓',
  other: '其它',
} as const
export type PipelineKind = (typeof PipelineKind)[keyof typeof PipelineKind]

/** What is drawn of a system; each has a layer of its own. */
export const PipelineLayerCategories = {
  PIPELINE: '管线',
  STANDPIPE: '立管',
  TEXT: '文字',
  DIMENSION: '标注',
  VALVE: '阀门',
  EQUIPMENT: '设备',
  WELL: '井',
  ELETRIC_VALVE: '电动阀门',
  SPRAYER: '喷头',
  DOUBLE_PIPE_CENTER_LINE: '双管中线',
  CANNULA: '套管',
  OTHER: '其他',
  ARCH: '建筑',
} as const
export type PipelineLayerCategory = (typeof PipelineLayerCategories)[keyof typeof PipelineLayerCategories]

export const DimensionCategories = {
  PIPE_DIMENSION: '管径标注',
  STANDPIPE_DIMENSION: '立管标注',
  PIPE_TEXT: '管线文字',
  CIRCLE_TEXT: '圆中文字',
  SANITARY_WARE_DIMENSION: '洁具标注',
  ELEVATION_TEXT: '标高文字',
  WELL_DIMENSION: '井标注',
  TABLE_TEXT: '表格文字',
  OTHER_DIMENSION: '其他标注',
  TEXT_LINETYPE: '文字线型',
} as const
export type DimensionCategory = (typeof DimensionCategories)[keyof typeof DimensionCategories]
