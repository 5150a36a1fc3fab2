/** The words of the structure tools. Drawings, stored values and layer standards hold them, so they stay as they are. */

/** What structure layers are for: the function of the layer in a layer standard. */
export const LayerFuncEnum = {
  BEAM_CON: '结构-主梁-实线',
  BEAM: '结构-主梁',
  BEAM_SE: '结构-次梁',
  BEAM_SE_CON: '结构-次梁-实线',
  AXIS: '结构-轴线',
  PILLAR: '结构-柱子',
  WALL_LINE: '结构-墙',
  WALL_HATCH: '结构-墙-填充',
  PUB_TEXT: '结构-文字',
  WALL_BR: '结构-砖墙',
  COLU_HATCH: '结构-柱填充',
  STRU_HATCH: '结构-填充图案',
  DETAIL_LONGTITUDINAL_BARS: '结构-详图纵筋',
  DETAIL_HOOP_BARS: '结构-详图箍筋',
  PUB_DIM: '结构-平面尺寸',
} as const
export type LayerFunc = (typeof LayerFuncEnum)[keyof typeof LayerFuncEnum]

/** Type names of objects and settings. */
export const StructureObjectNameEnum = {
  Beam: 'beam',
  CALCULATION_BO0K_SETTING: 'calculationBookSetting',
  WALL_COLUMN_SETTING: 'wallColumnSetting',
  FILE_INFO: 'fileInfo',
  WALL_PILLAR_SETTING: 'wallPillarSetting',
  HOOP_BAR_LAYOUT: 'hoopBarLayout',
  PILLAR_LAYER_SETTING: 'pillarLayerSetting',
  COLUMN_SETTING: 'columnSetting',
} as const

export const STRUCTURE_UDO_TYPE = {
  CALCULATION_BO0K_LAYER_SETTING: StructureObjectNameEnum.CALCULATION_BO0K_SETTING,
  WALL_COLUMN_SETTING: StructureObjectNameEnum.WALL_COLUMN_SETTING,
  WALL_PILLAR_SETTING: StructureObjectNameEnum.WALL_PILLAR_SETTING,
} as const

export const StructureType = {
  STRUCTURE_LAYER_STANDARD: 'STRUCTURE_LAYER_STANDARD',
  STRUCTURE_TEXT_STYLE: 'STRUCTURE_TEXT_STYLE',
} as const
/** The name by which callers from outside know it. */
export { StructureType as CustomTypeEnum }

/** Where panels keep what was used last. */
export const LocalStorageKey = {
  drawBeamParams: 'drawBeamParams',
  COMPUTED_CURRENTDIC: 'computed_currentDic',
  COMPUTED_OTHERDIC: 'computed_otherDic',
  COMPUTED_BASEFLOOR_LIST: 'computed_baseFloor_list',
  COMPUTED_COMPARE_DLG: 'computed_compare_dlg',
  FULL_FLOOR_COLUMN: 'fullFloorColumn',
  ANY_WALL_COLUMN: 'AnyWallColumn',
  FILL_COLUMN_TABLE: 'fill_column_table',
  WALL_COLUMN_POSITION_ANNO: 'wall_column_position_anno',
} as const

/** Which column gets the first number, and where it goes on from there. */
export const NumberOrderEnum = {
  LEFTRIGHT_AND_DOWNUP: 'leftright_and_downup',
  LEFTRIGHT_AND_UPDOWN: 'leftright_and_updown',
  RIGHTLEFT_AND_DOWNUP: 'rightleft_and_downup',
  RIGHTLEFT_AND_UPDOWN: 'rightleft_and_updown',
  DOWNUP_AND_LEFTRIGHT: 'downup_and_leftright',
  DOWNUP_AND_RIGHTLEFT: 'downup_and_rightleft',
  UPDOWN_AND_LEFTRIGHT: 'updown_and_leftright',
  UPDOWN_AND_RIGHTLEFT: 'updown_and_rightleft',
  AREASMALLTOLARGE: 'areaSmallToLarge',
  AREALARGETOSMALL: 'areaLargeToSmall',
} as const
export type NumberOrder = (typeof NumberOrderEnum)[keyof typeof NumberOrderEnum]

/** The floor on which numbers begin. */
export const NumberStartEnum = { BOTTOM: 'BOTTOM', TOP: 'TOP' } as const
export type NumberStart = keyof typeof NumberStartEnum

/** Classes of resistance to earthquakes, as drawings hold them that name them by word. */
export const SeismicType = {
  SPECIAL_ONE: 'SPECIAL_ONE',
  ONE_ClASS: 'ONE_ClASS',
  SECOND_CLASS: 'SECOND_CLASS',
  THIRD_CLASS: 'THIRD_CLASS',
  FOUR_CLASS: 'FOUR_CLASS',
  NOT_SEISMIC: 'NOT_SEISMIC',
} as const
export type SeismicType = keyof typeof SeismicType

/** The same classes in settings, column tables and their dialogs. */
export const SeismicGrade = {
  SPECIAL_LEVEL_1: 'specialLevel1',
  LEVEL_1: 'level1',
  LEVEL_2: 'level2',
  LEVEL_3: 'level3',
  LEVEL_4: 'level4',
  NON_SEISMIC: 'nonSeismic',
} as const
export type SeismicGrade = (typeof SeismicGrade)[keyof typeof SeismicGrade]

/** Keys of panels and dialogs. */
export const StructureDlgKeyEnum = {
  STRUCTURE_SETTING: 'STRUCTURE_SETTING',
  WALL_PILLAR_SETTING: 'WALL_PILLAR_SETTING',
  COLUMN_SETTING: 'COLUMN_SETTING',
  CALCULATION_FILE_IMPORT: 'CALCULATION_FILE_IMPORT',
  SELECT_DIRECTORY: 'SELECT_DIRECTORY',
  COMPUTEDBOOk_COMPARE: 'COMPUTEDBOOk_COMPARE',
  COLUMN_MERGE_NUMBER: 'COLUMN_MERGE_NUMBER',
  COLUMN_POSITION_DIMENSION: 'COLUMN_POSITION_DIMENSION',
  FILL_COLUMN_TABLE: 'FILL_COLUMN_TABLE',
  WALL_COLUMN_POSITION_ANNO: 'WALL_COLUMN_POSITION_ANNO',
} as const

export const BeamTypeEnum = { Main: 'Main', Sec: 'Sec' } as const
export type BeamType = keyof typeof BeamTypeEnum
export const BeamLineTypeEnum = { solid: 'solid', dashed: 'dashed' } as const
export type BeamLineType = keyof typeof BeamLineTypeEnum

/** What a text style of the structure is for. */
export const TextUsed = { DIMENSION: 'DIMENSION', LABEL: 'LABEL' } as const
export type TextUsed = keyof typeof TextUsed

/** Groups of the settings for columns and for wall columns: drawing, choice of bars, merging, stirrups. */
export const PanelTabEnum = { HTSZ: 'HTSZ', XJCS: 'XJCS', GBCS: 'GBCS', JSSZ: 'JSSZ' } as const

/** The two sides of an outline on which its dimensions stand. */
export const DimensionSideEnum = {
  RIGHT_BOTTOM: 'RIGHT_BOTTOM',
  RIGHT_TOP: 'RIGHT_TOP',
  LEFT_BOTTOM: 'LEFT_BOTTOM',
  LEFT_TOP: 'LEFT_TOP',
} as const
export type DimensionSide = keyof typeof DimensionSideEnum
