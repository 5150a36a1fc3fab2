import type { LayerStandardItem } from '#common/protocol/standards.ts'
import {
  type DimensionSide,
  DimensionSideEnum,
  type NumberOrder,
  NumberOrderEnum,
  type NumberStart,
  NumberStartEnum,
  SeismicGrade,
  TextUsed,
} from '../names.ts'

/** Layers on which commands look for something, and put it. */
export interface LayerItem {
  /** Message of its caption. */
  label: string
  /** Names of layers, joined by ",". */
  value: string
  /** Shown, but not to be changed. */
  disabled: boolean
}
export type LayerItems = Readonly<Record<string, LayerItem>>

const layerItems = <K extends string>(prefix: string, values: Record<K, string>): Record<K, LayerItem> => {
  const items = Object.entries<string>(values).map(([key, value]) => [
    key,
    { label: `structure.${prefix}.${key}`, value, disabled: false },
  ])
  return Object.fromEntries(items) as Record<K, LayerItem>
}

// Outlines and axes that an architect has drawn count as well.
const AXES = 'AXIS,轴线,S-AXIS,DOTE,VCH_AXIS'
const COLUMNS = 'COLUMN,VCH_COLUMN'
const WALLS = 'VST_WALL,VCH_WALL'
const HOOPS = 'S-DETL-REINL,S-DETL-REIND,WCOL_DE_REINL,WCOL_DE_REIND,WCOL_DE_HOR,rein,link'
const BARS = 'VST_BARS'
const TABLES = 'TAB,VCH_TABLE'
const NUMBERS = 'VST_TEXT,VCH_TEXT'
const LEADERS = 'VST_DIM,VST_TEXT,VCH_LEAD,THIN'

/** The texts of calculation drawings. */
export const defaultLayerSettingValue = layerItems('calculationBook', {
  beamText: 'VCS_BEAM_TEXT',
  colText: 'VCS_COLUMN_TEXT',
  wallText: 'VCS_WALL_TEXT',
  wallBeamText: 'VCS_WALL_BEAM_TEXT',
})
export type CalcBookLayers = typeof defaultLayerSettingValue

export const defaultWallColumnValue = {
  detailLayer: layerItems('wallColumnLayerSetting', {
    wallColProfile: `${COLUMNS},${WALLS}`,
    verticalTendons: BARS,
    hoopTendons: HOOPS,
    table: TABLES,
  }),
  floorPlanLayer: layerItems('wallColumnLayerSetting', {
    wallNumber: NUMBERS,
    wallLead: LEADERS,
    wallOutline: `${COLUMNS},${WALLS}`,
    wallLine: WALLS,
    columnLine: COLUMNS,
  }),
}
export type WallColumnLayers = typeof defaultWallColumnValue

/** What the dimensions of wall columns look for besides; these two belong to no setting. */
export const defaultPositionLayers = layerItems('wallColumnLayerSetting', {
  couplingBeam: '连梁,BEAM_WA,BEAM_WA_CON,BEAM,BEAM_CON,S-BEAM,S-BEAM-CON,S-BEAM-WA',
  axis: AXES,
})

export const defaultColumnLayerValue = {
  detailLayer: layerItems('columnLayerSetting', {
    columnProfile: COLUMNS,
    verticalTendons: BARS,
    hoopTendons: HOOPS,
    table: TABLES,
  }),
  floorPlanLayer: layerItems('columnLayerSetting', {
    columnOutline: COLUMNS,
    columnNumber: NUMBERS,
    columnLead: LEADERS,
    axis: AXES,
  }),
  calculateBookLayer: layerItems('columnLayerSetting', {
    columnOutline: COLUMNS,
    colText: defaultLayerSettingValue.colText.value,
  }),
}
export type ColumnLayers = typeof defaultColumnLayerValue

/** How bars are chosen. Diameters and spacings are millimetres. */
export interface BarParams {
  /** The greatest distance between two bars. */
  tendonMaxDis: number
  /** Of longitudinal bars. */
  reinforcementGrade: string
  /** Of thin stirrups, and of those from `stirrupDiameter` on. */
  stirrupGradeL: string
  stirrupGradeH: string
  stirrupDiameter: number
  /** What there is to choose from, with blanks between. */
  stirrupDiameterList: string
  stirrupSpacing: string
}
const barParams: BarParams = {
  tendonMaxDis: 200,
  reinforcementGrade: 'HRB400',
  stirrupGradeL: 'HPB300',
  stirrupGradeH: 'HRB400',
  stirrupDiameter: 10,
  stirrupDiameterList: '8 10 12 14 16',
  stirrupSpacing: '100 150 200',
}

/** How details are drawn, in units of the drawing. */
export interface DetailParams {
  /** Concrete between the outline and a stirrup. */
  protectionLayer: number
  stirrupLineWeight: number
  /** The dot of a longitudinal bar has this radius. */
  LR_LineWeight: number
}
const detailParams: DetailParams = { protectionLayer: 20, stirrupLineWeight: 8, LR_LineWeight: 10 }

export interface WallPillarSetting {
  HTSZ: DetailParams & {
    tableWidth: number
    tableHeight: number
    /** Of the rows that hold texts. */
    fontHeight: number
    isTableNumberAtBeginning: boolean
    wallPillarElevation: string
    dimensionMergeTol: number
    dimensionSide: DimensionSide
    sideC: number
    sideD: number
    /** Units of the drawing for a millimetre of the column. */
    detailScale: number
  }
  XJCS: BarParams & { wallLengthSpace: number; wallThicknessSpace: number }
  JSSZ: {
    stirrupCharacteristic: number
    concreteGrade: string
    seismicGrade: SeismicGrade
    /** Percent. */
    reinforcementRatio: number
  }
}
export const defineWallPillarSetting: Readonly<WallPillarSetting> = {
  HTSZ: {
    ...detailParams,
    tableWidth: 3000,
    tableHeight: 4600,
    fontHeight: 400,
    isTableNumberAtBeginning: false,
    wallPillarElevation: '0.000~3.000',
    dimensionMergeTol: 1,
    dimensionSide: DimensionSideEnum.RIGHT_BOTTOM,
    sideC: 800,
    sideD: 200,
    detailScale: 1,
  },
  XJCS: { ...barParams, wallLengthSpace: 200, wallThicknessSpace: 200 },
  JSSZ: { stirrupCharacteristic: 0.1, concreteGrade: 'C30', seismicGrade: SeismicGrade.LEVEL_2, reinforcementRatio: 1 },
}

/** What columns have to agree in to share a number. Areas are square millimetres. */
export const mergeKeys = ['barB', 'barH', 'filletBar', 'SC_hoop', 'miJin', 'shuJin', 'ARC'] as const
export type MergeKey = (typeof mergeKeys)[number]
export const MergeRule = { direct: 'direct', benchmark: 'benchmark', diff: 'diff' } as const
export type MergeRule = keyof typeof MergeRule

export interface ColumnSetting {
  HTSZ: DetailParams & {
    coluTableWidth: number
    coluTableHeight: number
    textHeight: number
    numberAtTableFirstRow: boolean
    numberStartClass: NumberStart
    numberOrder: NumberOrder
  }
  XJCS: BarParams
  GBCS: {
    mergeRule: MergeRule
    /** Bounds, joined by ",". What isn't named keeps no columns apart. */
    benchmarkMerge: Partial<Record<MergeKey, string>>
    /** The greatest step within a number, and the greatest distance from its first column. */
    diff: Partial<Record<MergeKey, { diff: number; ul: number }>>
  }
}
export const defineColumnSetting: Readonly<ColumnSetting> = {
  HTSZ: {
    ...detailParams,
    coluTableWidth: 3000,
    coluTableHeight: 4600,
    textHeight: 400,
    numberAtTableFirstRow: false,
    numberStartClass: NumberStartEnum.BOTTOM,
    numberOrder: NumberOrderEnum.LEFTRIGHT_AND_DOWNUP,
  },
  XJCS: barParams,
  GBCS: {
    mergeRule: MergeRule.direct,
    benchmarkMerge: {
      barB: '600,900,1200,1600,2000,2500,3200',
      barH: '600,900,1200,1600,2000,2500,3200',
      filletBar: '201,254,314,380,491,616,804',
      miJin: '100,150,200,300',
      shuJin: '50,100,150,200',
    },
    diff: {
      barB: { diff: 200, ul: 400 },
      barH: { diff: 200, ul: 400 },
      filletBar: { diff: 70, ul: 140 },
      miJin: { diff: 50, ul: 100 },
      shuJin: { diff: 50, ul: 100 },
    },
  },
}

export interface TextStyleItem {
  /** Of the drawing's text style. */
  textStyleName: string
  shxFileName: string
  bigFontFileName: string
  /** Width of letters. */
  ratio: number
  func: TextUsed
  /** The drawing's text style, once it is there. */
  textStyleId?: string
}
const drafting = { shxFileName: 'complex.shx', bigFontFileName: 'gbcbig.shx', ratio: 0.7 }
export const STRUCTURE_TEXT_STYLES: readonly TextStyleItem[] = [
  { textStyleName: 'VMDS_DIM', ...drafting, func: TextUsed.DIMENSION },
  { textStyleName: 'VMDS_LABEL', ...drafting, func: TextUsed.LABEL },
]

/** A layer standard as the drawing holds it. One without items is completed from the server. */
export interface StructureStandard {
  id: string
  createTime: number
  updateTime: number
  layStorage: string
  name: string
  type: string
  organizationId: string
  owner: string
  module: number
  items: LayerStandardItem[]
}
export const defaultStructureStandard: Readonly<StructureStandard> = {
  id: '7',
  createTime: 0,
  updateTime: 0,
  layStorage: '',
  name: '',
  type: '',
  organizationId: '',
  owner: '',
  module: 0,
  items: [],
}
