import { disciplines } from '#common/disciplines.ts'
/** Type names of the objects of an architect's drawing. They are stored, so they stay as they are. */
export const ArchObjectNameEnum = {
  ElevationDimension: 'elevationDimension',
  LeadDimension: 'leadDimension',
  CutIndexDimension: 'cutIndexDimension',
  GraphDimension: 'graphDimension',
  ArrowDimension: 'arrowDimension',
  PositionDimension: 'positionDimension',
  BreakLine: 'breakLine',
  DoorWindow: 'doorWindow',
  Wall: 'wall',
  LineStair: 'lineStair',
  Pillar: 'pillar',
  AreaLine: 'areaLine',
  Room: 'room',
  Suite: 'suite',
  Floor: 'floor',
  Elevator: 'elevator',
  Zone: 'zone',
  FacadeRainWaterPipe: 'FacadeRainWaterPipe',
  Balcony: 'balcony',
  Rail: 'rail',
} as const

/** The `customType` of those whose name the list above lacks; stored as well. */
export const ArchType = {
  ARCH_TEXT: 'archText',
  ARCH_MULTILINE_TEXT: 'archMultiText',
  DOOR_WINDOW: 'customDoorWindow',
  CORNER_PILLAR: 'customCornerPillar',
  MULTI_RUN_STAIR: 'multiRunStair',
  DOUBLE_RUN_STAIR: 'doubleRunStair',
  STAIR_PLATFORM: 'stairPlatform',
  HANDRAIL: 'handrail',
  SECTION_STAIRCASE: 'sectionStaircase',
  SECTION_PANEL: 'sectionPanel',
  AXIS_DIMENSION: 'axisDimension',
  AXIS_NET_DIMENSION: 'AxisNetDimension',
  NORTH_THUMB: 'northThumb',
  INTER_VIEW_SYMBOL_PART: 'interViewSymbolPart',
  CUT_INDEX_SYMBOL: 'cutIndexSymbol',
  POINTING_INDEX_DIMENSION: 'pointingIndexDimension',
  METHOD_DIMENSION: 'methodDimension',
  LINE_PATTERN: 'linePattern',
} as const
/** The name by which callers from outside know it. */
export { ArchType as CustomTypeEnum }

/** Kinds of settings that a drawing carries, as they are stored. */
export const Arch_UDO_TYPE = {
  ARCH_AETTING: 'archSetting',
  ARCH_TEXT_STYLE: 'archTextStyle',
  NUMBER_SETTING: 'archNumberSetting',
} as const

/** Colours of rooms, suites and floors. */
export const ZoneObjColor = {
  roomHatch: '145',
  roomOutline: '40',
  suiteHatch: '30',
  suiteOutline: '30',
  // Seen on dark and on white.
  floorHatch: '150',
  floorOutline: '150',
  broken: '1',
  defualt: '145',
  suiteMarkTxt: '30',
  floorMarkTxt: '150',
  white: '7',
} as const

/** The discipline on whose behalf an architecture command runs: its `subType`. */
export const MayjorConfig = {
  ARCH: disciplines.arch.subType,
  WSD: disciplines.wsd.subType,
  HVAC: disciplines.hvac.subType,
  ELECTRICAL: disciplines.electrical.subType,
  STRUCTURE: disciplines.structure.subType,
} as const
export type MayjorConfig = (typeof MayjorConfig)[keyof typeof MayjorConfig]

/** Groups and items of the left bars. */
export const LeftBarKeys = {
  DIMENSION: 'dimension',
  DIMENSION_MARKING: 'dimensionMarking',
  TEXT_TABLE: 'textTable',
  LAYER_CONTROL: 'layerControl',
  LAYER_STANDARD_MANAGER: 'layerStandardManager',
  SWITCH_LAYER_STANDARD: 'switchLayerStandard',
} as const
