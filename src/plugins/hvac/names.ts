import { $intl } from '#common/program/messages.ts'

/**
 * The words of this discipline. Drawings and settings store them, so they stay as they are; `hvacKeyToIntlId` names the
 * message by which one is shown.
 */

/** Type names of the objects. */
export const HvacType = {
  CONDENSATE_PIPE: 'condensatePipe',
  CUSTOM_AIR_DUCT_DIMENSION: 'customAirDuctDimension',
  AIR_VALVE: 'ariValve',
  AIR_UNIT: 'airUnit',
  FAN: 'fan',
  VENT: 'vent',
  STAND_AIR_DUCT: 'standAirDuct',
  STANDPIPE_DIMENSION: 'standpipeDimension',
  STANDDUCT_BORDER: 'standDuctBorder',
  STANDPIPE: 'standpipe',
  ZIG_ZAG_BEND: 'zigZagBend',
  AIR_DUCT: 'airDuct',
  AirDuctTee: 'airDuctTee',
  AirDuctElbow: 'airDuctElbow',
  AirDuctFourWay: 'airDuctFourWay',
  FLANGE: 'flange',
  STANDPIPE_PREVIEW: 'standpipePreview',
  REDUCER: 'reducer',
  OUTDOORUNIT: 'outdoorUnit',
  INDOORUNIT: 'indoorUnit',
  HVAC_STANDPIPE: 'hvacStandpipe',
  MULTI_PIPE_DRAW: 'multiPipeDraw',
  HVAC_VALVE: 'hvacValve',
  HVAC_DIMENSION_SETTING: 'hvacDimensionSetting',
  AIR_DUCT_SETTING: 'airDuctSetting',
  PIPELINE_SETTING: 'pipelineSetting',
  DIVIDE_PIPE: 'dividePipe',
} as const
/** The name by which callers from outside know it. */
export { HvacType as CustomTypeEnum }

/** Air systems. */
export const SystemNameEnum = {
  ReturnAir: '回风',
  Pressurization: '加压送风',
  Purification: '净化',
  AirExhaust: '排风',
  SmokeExhaust: '排烟',
  AirSupply: '送风',
  Ventilate: '通风',
  FreshAir: '新风',
} as const
export type SystemName = (typeof SystemNameEnum)[keyof typeof SystemNameEnum]

export const AirDuctMaterialEnum = {
  DXGB: '镀锌钢板',
  GBFD: '钢板风道',
  HNTFD: '混凝土风道',
  JHB: '胶合板',
  MFD: '木风道',
  PTGG: '普通钢管',
  BXGG: '不锈钢管',
  SL: '塑料',
  ZTG: '铸铁管',
} as const
export type AirDuctMaterial = (typeof AirDuctMaterialEnum)[keyof typeof AirDuctMaterialEnum]

/** Cross-sections. */
export const UnitShapeEnum = { rect: 'rect', circle: 'circle' } as const
export type UnitShape = keyof typeof UnitShapeEnum

/** What of an air system has a layer of its own. */
export const LayerCategory = {
  side: '风管单线',
  mid: '中心线',
  end: '端线',
  standDuct: '立管',
  flange: '法兰',
  device: '设备',
  AirValve: '阀门',
  PipeValve: '水管阀件',
  ElectricAirValve: '电动阀门',
  airDuct: '风管',
  dimension: '标注',
} as const
export type LayerCategoryName = (typeof LayerCategory)[keyof typeof LayerCategory]

/** Kinds of fittings that are chosen by their picture. */
export const UnitKinds = {
  elbow: 'elbow',
  zElbow: 'zElbow',
  airDuctTee: 'airDuctTee',
  airDuctFour: 'airDuctFour',
  reducer: 'reducer',
} as const
export type UnitKind = keyof typeof UnitKinds

/** Pipes of this discipline, by what runs in them. */
export const PiplelineSmallCategories = {
  COLD_WATER_SUPPLY: '空冷供水',
  COLD_WATER_RETURN: '空冷回水',
  HOT_WATER_SUPPLY: '空热供水',
  HOT_WATER_RETURN: '空热回水',
  COLD_HOT_WATER_SUPPLY: '空冷热供水',
  COLD_HOT_WATER_RETURN: '空冷热回水',
  COOLING_WATER_SUPPLY: '空冷却供水',
  COLLING_WATER_RETURN: '空冷却回水',
  CONDENSATE_WATER: '空冷凝水',
  REFRIGERATION_PIPE: '冷媒管',
} as const
export type PipeKind = (typeof PiplelineSmallCategories)[keyof typeof PiplelineSmallCategories]

export const PipeMaterialEnum = {
  GALVANISED_STEEL: '热镀锌钢管',
  SEAMLESS_STEEL: '无缝钢管',
  PVC: 'UPVC管',
  COPPER: '紫铜管',
} as const
export type PipeMaterial = (typeof PipeMaterialEnum)[keyof typeof PipeMaterialEnum]

/** What of a kind of pipes has a layer of its own. */
export const PipelineLayerCategories = {
  PIPELINE: '管线',
  STANDPIPE: '立管',
  VALVE: '阀门',
  ELETRIC_VALVE: '电动阀门',
  DIMENSION: '标注',
  TEXT: '文字',
  FITTINGS: '配件',
  EQUIPMENT: '设备',
} as const
export type PipelineLayerCategory = (typeof PipelineLayerCategories)[keyof typeof PipelineLayerCategories]

/** Folders of the symbol library. */
export const HavcFolderNameEnum = {
  Vent: '布置风口',
  AirUnit: '空气机组',
  Fan: '管道风机',
  AirValve: '布置阀门',
  MultipleOnLine: '多联机',
  multiSplitA: '多联机/A',
  multiSplitB: '多联机/B',
  OutdoorUnit: '室外机',
  IndoorUnit: '室内机',
  PipeValve: '水管阀件',
} as const

/** Groups of what sits on pipes, within the folder "水管阀件". */
export const HavcValveAssemblyNameEnum = {
  planeValve: '平面阀门',
  planeEValve: '平面电动阀门',
  planeAnnex: '平面附件',
  planeMeter: '平面仪表',
  systemValve: '系统阀门',
  systemEValve: '系统电动阀门',
  systemAnnex: '系统附件',
  systemMeter: '系统仪表',
} as const

/** Folders within "布置风口". Vents of each have layers of their own. */
export const VentFolderEnum = {
  SQUARE: '方形风口',
  ROUND: '圆形风口',
  SLOT: '条缝风口',
  GRILLE: '百叶风口',
} as const
export type VentFolder = (typeof VentFolderEnum)[keyof typeof VentFolderEnum]

/** Groups of pipes in the setting. */
export const PipelineKind = { airConditioner: '空调水', heating: '采暖', multipleOnLine: '多联机' } as const
export type PipelineGroupName = (typeof PipelineKind)[keyof typeof PipelineKind]

/** Where a text stands beside what it labels. */
export const fontPositionEnum = {
  Up: 'up',
  Below: 'below',
  Left: 'left',
  Right: 'right',
  LeftUp: 'leftUp',
  LeftBelow: 'leftBelow',
  RightUp: 'rightUp',
  RightBelow: 'rightBelow',
} as const
export type FontPosition = (typeof fontPositionEnum)[keyof typeof fontPositionEnum]

/** Where a label stands on its duct. */
export const DimensionPosition = { middle: 'middle', leftUp: 'left/up', rightDown: 'right/down' } as const
export type DimensionPosition = (typeof DimensionPosition)[keyof typeof DimensionPosition]

/** Commands that have a panel. */
export const DlgKeyEnum = {
  DRAW_AIRDUCT: 'drawAirDuct',
  UPDATE_AIRDUCT: 'updateAirDuct',
  AIRDUCT_DIMENSION: 'airDuctDimension',
  AirDuct: 'airUnit',
  ARRANGE_AIR_VALVE: 'arrangeAirValve',
  BREAK_AND_MERGE: 'breakAndMerge',
  CONDENSATE_PIPE: 'condensatePipe',
  WATER_PIPE_LINE: 'waterPipeLine',
  CONDENSATE_STANDPIPE: 'condensateStandpipe',
  HVAC_MAKE_DEVICE: 'hvacMakeDevice',
  PIPE_FAN: 'pipeFan',
  PIPE_VALVE_ASSEMBLY: 'pipeValveAssembly',
  PLACED_VENT: 'placedVent',
  UPDATE_VENT: 'updateVent',
  REFRIGERANT_PIPE_DRAW: 'refrigerantPipeDraw',
  REFRIGERANT_PIPE: 'refrigerationPipe',
  STAND_AIRDUCT: 'standAirDuct',
  UPDATE_CONDENSATE_PIPE: 'updateCondensatePipe',
  WATER_STANDPIPE: 'waterStandpipe',
} as const

/** Their panels. */
export const WsdDlgKeyEnum = {
  AIR_DUCT_PANEL: 'AIR-DUCT-PANEL',
  AIR_DUCT_DIMENSION_PANEL: 'AIR_DUCT_DIMENSION_PANEL',
  AIR_UNIT_PANEL: 'AIR-UNIT-PANEL',
  ARRANGEAIRVALVE_PANEL: 'ARRANGEAIRVALVE_PANEL',
  BREAK_AND_MERGE_PANEL: 'BREAK-AND-MERGE-PANEL',
  CONDENSATE_PIPE_PANEL: 'CONDENSATE_PIPE_PANEL',
  CONDENSATE_STANDPIPE_PANEL: 'CONDENSATE_STANDPIPE_PANEL',
  MAKE_DEVICE_PANEL: 'MAKE_DEVICE_PANEL',
  PIPE_FAN_PANEL: 'PIPE-FAN_PANEL',
  PIPE_VALVE_ASSEMBLY_PANEL: 'PIPE-VALVE-ASSEMBLY_PANEL',
  PLACED_VENT_PANEL: 'PLACED-VENT_PANEL',
  REFRIGERANT_PIPE_DRAW_PANEL: 'REFRIGERANT_PIPE_DRAW_PANEL',
  REFRIGERATION_PIPE_PANEL: 'REFRIGERATION_PIPE_PANEL',
  STANDAIRDUCT_PANEL: 'STANDAIRDUCT_PANEL',
  UPDATE_CONDENSATE_PIPE_PANEL: 'UPDATE_CONDENSATE_PIPE_PANEL',
  UPDATE_STAND_PIPE_PANEL: 'UPDATE_STAND_PIPE_PANEL',
  WATER_STANDPIPE_PANEL: 'WATER_STANDPIPE_PANEL',
} as const

/** What is kept outside of drawings. */
export const LocalStorageKey = {
  hvacLineTypePreview: 'hvacLineTypePreview',
  elbowDlgParams: 'elbowDlgParams',
  zElbowDlgParams: 'zElbowDlgParams',
  airDuctTeeDlgParams: 'airDuctTeeDlgParams',
  airDuctFourDlgParams: 'airDuctFourDlgParams',
  reducerDlgParams: 'reducerDlgParams',
  systemHavcFanSecondFolderDeviceAirUnit: 'systemHavcFanSecondFolderDeviceAirUnit',
  organizationHavcFirstFolderDeviceAirUnit: 'organizationHavcFirstFolderDeviceAirUnit',
  personalHavcFirstFolderDeviceAirUnit: 'personalHavcFirstFolderDeviceAirUnit',
  airUnitTabData: 'airUnitTabData',
  condensateStandpipeParams: 'condensateStandpipeParams',
  pipeFanParam: 'pipeFanParam',
  pipeFanJigProps: 'pipeFanJigProps',
  fanSpecParam: 'fanSpecParam',
  waterStandpipeParams: 'waterStandpipeParams',
  componentSelect: 'componentSelect',
  dividePipe: 'dividePipe',
} as const

// ----- what panels offer, in this order -----

/** Millimetres. */
export const diameterOptions = [
  15, 20, 25, 32, 40, 50, 65, 70, 80, 100, 125, 150, 175, 200, 225, 250, 300, 350, 400, 450, 500, 600, 700, 800, 900,
]
/** Outer diameters from an eighth of an inch to two inches, in millimetres. */
export const refrigerationDiameters = [
  3.175, 6.35, 9.53, 12.7, 15.88, 19.05, 22.23, 25.4, 28.58, 31.75, 34.93, 38.1, 41.28, 44.45, 47.63, 50.8,
]
export const arrowStyleOptions = [
  { label: '无', value: 'none' },
  { label: '箭头', value: 'arrow' },
  { label: '十字', value: 'cross' },
  { label: '点', value: 'dot' },
] as const
export const arrowSizeOptions = ['1.0', '1.5', '2.0', '2.5', '3.0', '3.5', '5.0', '7.0', '10.0', '14.0', '20.0']
export const dimensionPositionOptions = [
  { label: '中线', value: DimensionPosition.middle },
  { label: '左/上面', value: DimensionPosition.leftUp },
  { label: '右/下面', value: DimensionPosition.rightDown },
] as const
export const textHeightOptions = ['1.0', '2.0', '2.5', '3.0', '3.5', '5.0', '7.0', '10.0', '14.0', '20.0']
/** How many widths of its duct the middle of a bend is away from its centre. */
export const curvRadius = [1, 1.5, 2, 2.47431, 3, 4]

// ----- how words are shown -----

/** The layer of the ducts of a system is named after both. */
export const ductsOf = (system: SystemName): `${SystemName}管` => `${system}管`

/** Words that have a message. */
export type HvacWord =
  | SystemName
  | ReturnType<typeof ductsOf>
  | AirDuctMaterial
  | LayerCategoryName
  | PipeKind
  | PipeMaterial
  | PipelineLayerCategory
  | VentFolder
  | PipelineGroupName
  | (typeof arrowStyleOptions | typeof dimensionPositionOptions)[number]['label']

const systems = Object.values(SystemNameEnum)
const words: readonly string[] = [
  ...systems,
  ...systems.map(ductsOf),
  ...[
    AirDuctMaterialEnum,
    LayerCategory,
    PiplelineSmallCategories,
    PipeMaterialEnum,
    PipelineLayerCategories,
    VentFolderEnum,
    PipelineKind,
  ].flatMap((names) => Object.values(names)),
  ...[arrowStyleOptions, dimensionPositionOptions].flatMap((options) => options.map(({ label }) => label)),
]

export const hvacKeyToIntlIdMap: Readonly<Record<string, string>> = Object.fromEntries(
  words.map((word) => [word, `hvac.word.${word}`]),
)

/** The message that shows a word; others come back as they are. */
export const hvacKeyToIntlId = (word: string): string =>
  Object.hasOwn(hvacKeyToIntlIdMap, word) ? hvacKeyToIntlIdMap[word] : word

/** A layer's name as its user reads it: "DUCT-中心线" is "DUCT-Centre lines". */
export const hvacLayerNameToIntl = (name: string): string =>
  name.replace(/[^-.]+$/, (tail) => $intl.formatMessage(hvacKeyToIntlId(tail)))
