import {
  DimensionPosition,
  ductsOf,
  LayerCategory,
  type LayerCategoryName,
  type PipeKind,
  PipeMaterialEnum,
  PipelineKind,
  PipelineLayerCategories,
  PiplelineSmallCategories,
  type SystemName,
  SystemNameEnum,
  type UnitKind,
  VentFolderEnum,
} from '../names.ts'

/** A layer as the settings of this discipline have it. Layers of a drawing keep line weights of their own. */
export interface HvacLayer {
  /** What lies on it. */
  category: string
  layerName: string
  color: string
  lineType: string
}
export interface LayerGroup<L extends HvacLayer = HvacLayer> {
  /** An air system, or a kind of pipes. */
  category: string
  layers: L[]
}

// ----- ducts -----

export interface DuctLayer extends HvacLayer {
  /** How wide its lines are drawn, in millimetres at 1:100. */
  lineWeight: number
}
/** How ducts are labelled. */
export interface DuctLabelSetting {
  position: string
  /** On paper, as their lists offer them. */
  textHeight: string
  arrowStyle: string
  arrowSize: string
  /** From the duct, in millimetres on paper. */
  distance: number
  showHeight: boolean
  showAirVolume: boolean
  showSystem: boolean
}
export interface DuctSetting {
  systemLayers: LayerGroup<DuctLayer>[]
  /** What the dialogs of fittings begin with. */
  unitDefaultParams: Record<UnitKind, Record<string, unknown>>
  dimensionSetting: DuctLabelSetting
}

const ductColors: Record<SystemName, string> = {
  回风: '3',
  加压送风: '1',
  净化: '151',
  排风: '2',
  排烟: '30',
  送风: '4',
  通风: '140',
  新风: '82',
}
const WALL = 0.35
/** Lines without a width of their own are drawn thin. */
const ductWidths: Partial<Record<LayerCategoryName, number>> = {
  风管单线: WALL,
  端线: WALL,
  立管: WALL,
  法兰: WALL,
  风管: WALL,
}
const ductLayerOf = (system: SystemName, category: string): DuctLayer => ({
  category,
  layerName: `DUCT-${category === LayerCategory.side ? ductsOf(system) : `${system}-${category}`}`,
  color: category === LayerCategory.dimension ? '7' : ductColors[system],
  lineType: category === LayerCategory.mid ? 'CENTER' : 'Continuous',
  lineWeight: ductWidths[category as LayerCategoryName] ?? 0,
})

/** What every drawing begins with, and keeps only its difference from. */
export const DEFAULT_AIR_DUCT_SETTING: Readonly<DuctSetting> = {
  systemLayers: Object.values(SystemNameEnum).map((category) => ({
    category,
    layers: [...Object.values(LayerCategory), ...Object.values(VentFolderEnum)].map((part) =>
      ductLayerOf(category, part),
    ),
  })),
  unitDefaultParams: { elbow: {}, reducer: {}, airDuctTee: {}, airDuctFour: {}, zElbow: {} },
  dimensionSetting: {
    ...{ position: DimensionPosition.leftUp, textHeight: '3.0', distance: 1 },
    ...{ arrowStyle: 'arrow', arrowSize: '2.0' },
    ...{ showHeight: true, showAirVolume: false, showSystem: false },
  },
}

// ----- pipes -----

export interface PipeKindProps {
  /** With which the numbers of its standpipes begin. */
  dimCode: string
  /** Of the drawn band, in millimetres on paper. */
  lineWeight: number
  pipeMaterial: string
  verticalPipeStyle: 'solid' | 'single' | 'double'
  /** Of its standpipes, in millimetres on paper. */
  verticalRadius: number
}
export interface PipeKindRecord {
  category: string
  props: PipeKindProps[]
}
export interface PipelineGroup {
  category: string
  props: PipeKindRecord[]
  /** In the order of the kinds. */
  layers: LayerGroup[]
}
export interface HvacPipelineSetting {
  pipelines: PipelineGroup[]
  /** Pipes and ducts are drawn as wide as their layers say. */
  isShowPipeWidth: boolean
}

const { GALVANISED_STEEL: STEEL, SEAMLESS_STEEL: SEAMLESS, PVC: PLASTIC, COPPER } = PipeMaterialEnum

const kinds: Record<PipeKind, [code: string, color: string, lineType: string, material: string]> = {
  空冷供水: ['LG', '4', 'HVAC_LG', STEEL],
  空冷回水: ['LH', '140', 'HVAC_LH', STEEL],
  空热供水: ['RG', '1', 'HVAC_RG', STEEL],
  空热回水: ['RH', '30', 'HVAC_RH', STEEL],
  空冷热供水: ['LRG', '6', 'Continuous', STEEL],
  空冷热回水: ['LRH', '200', 'HVAC_RETURN', STEEL],
  空冷却供水: ['QG', '3', 'Continuous', SEAMLESS],
  空冷却回水: ['QH', '82', 'HVAC_RETURN', SEAMLESS],
  空冷凝水: ['N', '2', 'HVAC_N', PLASTIC],
  冷媒管: ['LM', '40', 'Continuous', COPPER],
}
const k = PiplelineSmallCategories
const groups: Record<string, readonly PipeKind[]> = {
  [PipelineKind.airConditioner]: [
    ...[k.COLD_WATER_SUPPLY, k.COLD_WATER_RETURN, k.COLD_HOT_WATER_SUPPLY, k.COLD_HOT_WATER_RETURN],
    ...[k.COOLING_WATER_SUPPLY, k.COLLING_WATER_RETURN, k.CONDENSATE_WATER],
  ],
  [PipelineKind.heating]: [k.HOT_WATER_SUPPLY, k.HOT_WATER_RETURN],
  [PipelineKind.multipleOnLine]: [k.REFRIGERATION_PIPE],
}
const PIPE = 0.5

function pipeLayerOf(kind: PipeKind, category: string): HvacLayer {
  const [, color, lineType] = kinds[kind]
  const isPipe = category === PipelineLayerCategories.PIPELINE
  return {
    ...{ category, color, layerName: isPipe ? `PIPE-${kind}` : `PIPE-${kind}-${category}` },
    ...{ lineType: isPipe ? lineType : 'Continuous' },
  }
}

/** What every drawing begins with, and keeps only its difference from. */
export const defaultPipelineSetting: Readonly<HvacPipelineSetting> = {
  pipelines: Object.entries(groups).map(([category, members]) => ({
    category,
    props: members.map((kind) => {
      const [dimCode, , , pipeMaterial] = kinds[kind]
      const look = { verticalPipeStyle: 'single', verticalRadius: 1.5 } as const
      return { category: kind, props: [{ dimCode, lineWeight: PIPE, pipeMaterial, ...look }] }
    }),
    layers: members.map((kind) => ({
      category: kind,
      layers: Object.values(PipelineLayerCategories).map((part) => pipeLayerOf(kind, part)),
    })),
  })),
  isShowPipeWidth: true,
}
