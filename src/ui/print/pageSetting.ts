import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Point } from '#geometry/base/types.ts'
import { DEFAULT_PAPER, papers } from '#commands/print/papers.ts'
import { NO_WINDOW, type PrintWindow } from '#commands/print/printWindow.ts'

/** The record that says "no page setting", and the one of what was printed last. */
export const NO_SETTING = '无'
export const LAST_PRINT = '上一次打印'
const MODEL = '模型'

export const regions = ['window', 'extents', 'continuous', 'display'] as const
export type PrintRegion = (typeof regions)[number]

export const CUSTOM_SCALE = 'custom'
/** Paper to drawing, by the codes under which settings store them. */
const scales: Readonly<Record<number, string>> = {
  16: '1:1',
  17: '1:2',
  18: '1:4',
  19: '1:5',
  20: '1:8',
  21: '1:10',
  22: '1:16',
  23: '1:20',
  24: '1:30',
  25: '1:40',
  26: '1:50',
  27: '1:100',
  28: '2:1',
  29: '4:1',
  30: '8:1',
  31: '10:1',
  32: '100:1',
  33: '1000:1',
}
export const scaleList: readonly string[] = [CUSTOM_SCALE, ...Object.values(scales)]

export const updateScale = (code: number | undefined): string => scales[code ?? 0] ?? CUSTOM_SCALE
export const getPlotScaleType = (scale: string): number =>
  Number(Object.keys(scales).find((code) => scales[Number(code)] === scale) ?? 0)

/** Dots on an inch of pictures, by the code under which settings store it. 0 leaves pictures as they are. */
const resolutions = [0, 50, 100, 200, 200, 300] as const
export const resolutionList = [...new Set(resolutions)]
export const updateQuality = (code = 0): number => resolutions[code] ?? 300
export const getQuality = (dpi: number): number => Math.max(0, resolutions.indexOf(dpi as (typeof resolutions)[number]))

export interface DlgParams {
  name: string
  /** To the printer, or into a file. */
  printType: 'print' | 'pdf'
  printNumber: number
  drawingSize: string
  isLandscape: boolean
  /** The region is as large as it fits. */
  fullOfDrawings: boolean
  printOffset: boolean
  /** Paper millimetres to drawing units. */
  scaleNumber: number
  scaleUnit: number
  scale: string
  plotStyleId: string
  lineWeight: boolean
  upsideDown: boolean
  /** Of pictures; 0 for all that they have. */
  DPI: number
  printRegion: PrintRegion
}

export const defaultParams: DlgParams = {
  name: NO_SETTING,
  printType: 'print',
  printNumber: 1,
  drawingSize: DEFAULT_PAPER,
  isLandscape: true,
  fullOfDrawings: true,
  printOffset: true,
  scaleNumber: 1,
  scaleUnit: 1,
  scale: '1:1',
  plotStyleId: '',
  lineWeight: true,
  upsideDown: false,
  DPI: 0,
  printRegion: 'extents',
}

export interface PlotSettingRecord extends ObjectAttrs {
  name: string
  layout?: string
  lastUsed?: boolean
  printType?: string
  printNum?: number
  plotCenter?: boolean
  plotCustomPrintScale?: { numerator: number; denominator: number }
  plotStyle?: string
  plotOptions?: { printLineweights: boolean; orientation: number; upsideDown: boolean }
  plotScaleType?: number
  shadeViewportOptions?: { quality: number }
  plotType?: string
  plotArea?: { min: Point; max: Point }
  /** Title blocks that were picked. */
  frameIds?: string[]
  plotPaperSize?: string
  plotStandardScale?: boolean
}

const plotTypes: Readonly<Record<string, PrintRegion>> = {
  kWindow: 'window',
  kContinusPlot: 'continuous',
  kDisplay: 'display',
}
export const updatePrintRegion = (plotType = ''): PrintRegion => plotTypes[plotType] ?? 'extents'
export const getPrintRegion = (region: PrintRegion): string =>
  region === 'window' ? 'kWindow' : region === 'continuous' ? 'kContinusPlot' : 'kExtents'

const LANDSCAPE = 1
const PORTRAIT = 2

/** What is kept of the dialog under a name. */
export function recordOf(
  params: DlgParams,
  { layout = MODEL, plotArea, frameIds }: Pick<PlotSettingRecord, 'layout' | 'plotArea' | 'frameIds'>,
): PlotSettingRecord {
  return {
    name: params.name,
    layout,
    printType: params.printType,
    printNum: params.printNumber,
    plotCenter: params.printOffset,
    plotCustomPrintScale: { numerator: params.scaleNumber, denominator: params.scaleUnit },
    plotStyle: params.plotStyleId,
    plotOptions: {
      printLineweights: params.lineWeight,
      orientation: params.isLandscape ? LANDSCAPE : PORTRAIT,
      upsideDown: params.upsideDown,
    },
    // What is fitted has a scale of its own.
    plotScaleType: params.fullOfDrawings ? 0 : getPlotScaleType(params.scale),
    shadeViewportOptions: { quality: getQuality(params.DPI) },
    plotType: getPrintRegion(params.printRegion),
    plotPaperSize: params.drawingSize,
    plotStandardScale: params.fullOfDrawings || params.scale !== CUSTOM_SCALE,
    ...(plotArea && { plotArea }),
    ...(frameIds?.length && { frameIds }),
  }
}

/** What the dialog shows of a record; drawings from elsewhere may lack anything. */
export function paramsOf(record: Partial<PlotSettingRecord>, known: DlgParams = defaultParams): DlgParams {
  const { plotOptions, plotCustomPrintScale: ratio, plotPaperSize = '' } = record
  return {
    ...known,
    name: record.name ?? known.name,
    printType: record.printType === 'pdf' ? 'pdf' : 'print',
    printNumber: record.printNum || 1,
    printOffset: record.plotCenter ?? known.printOffset,
    scaleNumber: ratio?.numerator || 1,
    scaleUnit: ratio?.denominator || 1,
    scale: updateScale(record.plotScaleType),
    fullOfDrawings: record.plotStandardScale !== false && !record.plotScaleType,
    plotStyleId: record.plotStyle ?? '',
    lineWeight: plotOptions?.printLineweights ?? known.lineWeight,
    isLandscape: plotOptions?.orientation !== PORTRAIT,
    upsideDown: plotOptions?.upsideDown ?? false,
    DPI: updateQuality(record.shadeViewportOptions?.quality),
    printRegion: updatePrintRegion(record.plotType),
    drawingSize: papers.has(plotPaperSize) ? plotPaperSize : known.drawingSize,
  }
}

/** What the dialog knows, also while something is picked in the drawing. */
export interface PrintDraft extends PrintWindow {
  params: DlgParams
  frames: DbEntity[]
}

/** With the place that was printed. What was picked for another setting doesn't belong to this one. */
export function draftOf(record: Partial<PlotSettingRecord> | undefined, known = defaultParams): PrintDraft {
  const params = record ? paramsOf(record, known) : known
  const { min, max } = record?.plotArea ?? {}
  const windowSize =
    min && max && params.printRegion === 'window'
      ? { x: min.x, y: max.y, width: max.x - min.x, height: max.y - min.y }
      : NO_WINDOW
  return { params, windowSize, polygonPts: [], frames: [] }
}

/** Drawing units on a millimetre of paper; nothing when the region is to fit. */
export function unitsPerMm(params: DlgParams): number | undefined {
  if (params.fullOfDrawings) return undefined
  if (params.scale === CUSTOM_SCALE) return params.scaleUnit / params.scaleNumber
  const [paper, units] = params.scale.split(':').map(Number)
  return units / paper
}
