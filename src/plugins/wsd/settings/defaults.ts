/*
 * Gives the shapes of the pipeline setting and builds its default value from small tables.
 * `systems` holds code, colour and materials of each kind of pipe; from it come one pipeline
 * record per kind and, in each layer category, one layer per kind. Text styles are built likewise
 * from `textStyles`. The order of the kinds and categories becomes the order of the lists, whose
 * entries the setting dialog addresses by index.
 */
import {
  DimensionCategories,
  type DimensionCategory,
  PipelineKind,
  PipelineLayerCategories,
  type PipelineLayerCategory,
} from './kinds.ts'

export interface PipelineProps {
  id: string
  category: string
  /** Of the drawn band, in millimetres on paper. */
  lineWeight: number
  /** With which the numbers of its standpipes begin. */
  dimCode: string
  indoorPipe: string
  outdoorPipe: string
  verticalPipeStyle: 'solid' | 'single' | 'double'
  /** Of its standpipes, in millimetres on paper. */
  verticalRadius: number
  remark: string
}
/**
 * `props` is a list, but the defaults put one entry in it and the setting dialog edits just the
 * first.
 */
export interface PipelineRecord {
  category: string
  props: PipelineProps[]
}
export interface PipelineLayer {
  category: string
  layerName: string
  name: string
  color: string
  lineType: string
  /** Millimetres, or a negative code. */
  lineWeight: number
  remark: string
  /** What the dialog shows; neither is ever stored. */
  lineTypePreview?: string
  displayName?: string
}
export interface PipelineLayerGroup {
  category: string
  layers: PipelineLayer[]
}
export interface PipelineTextStyle {
  category: string
  name: string
  /** Without extension. */
  fileName: string
  bigFontFileName: string
  textSize: number
  widthFactor: number
}
export interface PipelineSetting {
  pipelines: PipelineRecord[]
  pipelineLayers: PipelineLayerGroup[]
  dimensionTextStyles: PipelineTextStyle[]
  /** Pipes are drawn as wide as their system says. */
  isShowPipeWidth: boolean
}

/**
 * In each pair the first is for indoors and the second for outdoors; the defaults take them apart
 * by position.
 */
const plastic = ['PP-R管', '球墨铸铁管']
const steel = ['热镀锌钢管', '球墨铸铁管']
const drain = ['UPVC管', 'HDPE双壁波纹管']
const pumped = ['热镀锌钢管', '热镀锌钢管']
const seamless = ['无缝钢管', '无缝钢管']

/** Code, colour, and materials indoors and outdoors. */
const systems: Record<PipelineKind, [code: string, color: string, materials: string[]]> = {
  给水: ['J', '3', plastic],
  热给水: ['RJ', '1', plastic],
  热回水: ['RH', '6', plastic],
  污水: ['W', '2', drain],
  废水: ['F', '40', drain],
  雨水: ['Y', '4', drain],
  虹吸雨水: ['HY', '140', drain],
  中水: ['ZJ', '82', plastic],
  消防: ['X', '10', steel],
  喷淋: ['ZP', '6', steel],
  凝结: ['N', '141', drain],
  直饮: ['ZY', '121', ['薄壁不锈钢管', '薄壁不锈钢管']],
  压力污水: ['YW', '52', pumped],
  压力废水: ['YF', '42', pumped],
  压力雨水: ['YY', '132', pumped],
  市政水: ['SZ', '92', plastic],
  循环水: ['XJ', '5', steel],
  冷却: ['L', '151', steel],
  气体灭火: ['QT', '30', seamless],
  蒸汽: ['Z', '221', seamless],
  雨淋: ['YL', '212', steel],
  通气: ['T', '8', drain],
  水景: ['SJ', '161', plastic],
  双管: ['S', '7', plastic],
  消火栓: ['XH', '1', steel],
  其它: ['Q', '7', plastic],
}
const kinds = Object.values(PipelineKind)
/**
 * The set drops repeats: 球墨铸铁管, for one, stands in both `plastic` and `steel`.
 */
export const pipeMaterials: readonly string[] = [...new Set(kinds.flatMap((kind) => systems[kind][2]))]
/**
 * Kinds whose standpipes begin as 'double'. The pumped ones, such as 压力污水, are not among them and
 * begin as 'single'.
 */
const drained: ReadonlySet<string> = new Set(['污水', '废水', '雨水', '虹吸雨水', '通气', '凝结'])

const layerOf = (kind: PipelineKind, group: PipelineLayerCategory): PipelineLayer => {
  const [code, color] = systems[kind]
  // Text layers are named in a form of their own: 给水 gives TEXT_给水, while the other groups give
  // VWT-给水- followed by the group.
  const layerName = group === PipelineLayerCategories.TEXT ? `TEXT_${kind}` : `VWT-${kind}-${group}`
  // Only the layers of the pipes themselves get a line type of their system: 给水, with its code J,
  // gives WSD_J.
  const lineType = group === PipelineLayerCategories.PIPELINE ? `WSD_${code}` : 'Continuous'
  return { category: kind, layerName, name: layerName, color, lineType, lineWeight: -3, remark: '' }
}
/**
 * A layer that belongs to no single system. Its own name serves as category, and the VWT at its
 * start makes the setting dialog show it as it stands instead of looking for a translation.
 */
const commonLayer = (layerName: string, color: string): PipelineLayer => ({
  category: layerName,
  layerName,
  name: layerName,
  color,
  lineType: 'Continuous',
  lineWeight: -3,
  remark: '',
})

/**
 * Keyed by every category, so a new one without a style name here is a type error.
 */
const textStyles: Record<DimensionCategory, string> = {
  管径标注: '_VWT_DIM',
  立管标注: '_VWT_PIPE',
  管线文字: '_VWT_TEXT',
  圆中文字: '_VWT_CIRCLE',
  洁具标注: '_VWT_LVTRY',
  标高文字: '_VWT_ELEVATION',
  井标注: '_VWT_WELL',
  表格文字: '_VWT_TABLE',
  其他标注: '_VWT_OTHER',
  文字线型: '_VWT_LINETYPE',
}

/** What every drawing begins with, and keeps only its difference from. */
export const defaultPipelineSetting: Readonly<PipelineSetting> = {
  pipelines: kinds.map((category, i) => {
    // The gap skips the colour, which belongs to the layers and not to the pipeline.
    const [dimCode, , [indoorPipe, outdoorPipe]] = systems[category]
    const verticalPipeStyle = drained.has(category) ? 'double' : 'single'
    const style = { verticalPipeStyle, verticalRadius: 1.5, remark: '' } as const
    return {
      category,
      props: [{ id: String(i + 1), category, lineWeight: 0.5, dimCode, indoorPipe, outdoorPipe, ...style }],
    }
  }),
  pipelineLayers: Object.values(PipelineLayerCategories).map((category) => ({
    category,
    layers: [
      ...kinds.map((kind) => layerOf(kind, category)),
      ...(category === PipelineLayerCategories.OTHER
        ? [commonLayer('VWT_室外', '4'), commonLayer('VWT_TEXT', '7')]
        : []),
    ],
  })),
  dimensionTextStyles: Object.values(DimensionCategories).map((category) => ({
    category,
    name: textStyles[category],
    fileName: 'simplex',
    bigFontFileName: 'gbcbig',
    textSize: 0,
    widthFactor: category === DimensionCategories.WELL_DIMENSION ? 1 : 0.7,
  })),
  isShowPipeWidth: true,
}
