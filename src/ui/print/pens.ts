import type { Pen, PlotData } from '#common/protocol/printing.ts'
import { hex2aci } from '#common/colors/palette.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { getPrintStyleColor } from '#database/core/objects/properties.ts'
import type { DrawStyle } from '#database/core/objects/renderer.ts'
import { getStrokeDashArray, lineWeightList } from '#database/core/tables/lineTypes.ts'
import { isDbFrame } from '#database/entities/block/reference.ts'
import type { PlottedStyle, Restyle } from '#render/pdf/plotRenderer.ts'

export type ColorMap = ReadonlyMap<number, Pen>

/** Line types that a pen names by their place, from 1. */
export const penLineTypes = [
  'Continuous',
  'DASHED',
  'DOT',
  'DASHDOT',
  'DASHED2',
  'DASHEDX2',
  'HIDDEN',
  'HIDDEN2',
  'HIDDENX2',
  'CENTER',
  'CENTER2',
  'CENTERX2',
  'DIVIDE',
  'DIVIDE2',
  'DIVIDEX2',
  'BORDER',
  'BORDER2',
  'BORDERX2',
  'DASHDOT2',
  'DASHDOTX2',
  'DOT2',
  'DOTX2',
] as const
export const OWN_LINE_TYPE = 31

/** Pens by the colour for which they are, the number at the end of their name. */
export function colorMapOf(data: PlotData | undefined): ColorMap {
  const entries = (data?.plot_styles ?? []).map((pen): [number, Pen] => [Number(/\d+$/.exec(pen.name)?.[0]), pen])
  return new Map(entries.filter(([color]) => color > 0))
}

/** Opacity is a transparency in percent, a screen what is left of the ink. */
const screened = (opacity = 0, screen: number): number =>
  100 - ((100 - Math.max(0, Math.min(opacity, 100))) * Math.max(0, Math.min(screen, 100))) / 100

/** By the codes of a pen; 4 and 5 keep what the object has. No page knows ends in the form of a diamond. */
const caps = ['butt', 'square', 'round'] as const
const joins = ['miter', 'bevel', 'round'] as const
export const endStyles = { keep: 4, butt: 0, square: 1, round: 2, diamond: 3 } as const
export const joinStyles = { keep: 5, miter: 0, bevel: 1, round: 2, diamond: 3 } as const

function penned(style: DrawStyle, pen: Pen): PlottedStyle {
  const { color = '7' } = style
  const weight = pen.lineweight ? lineWeightList[pen.lineweight - 1] : undefined
  const lineType = pen.linetype === OWN_LINE_TYPE ? undefined : penLineTypes[pen.linetype - 1]
  return {
    ...style,
    color: getPrintStyleColor({ color, attrs: { color } }, pen),
    lineWeight: weight ?? style.lineWeight,
    lineType: lineType ? getStrokeDashArray(lineType) : style.lineType,
    hasPaperDashes: Boolean(lineType),
    opacity: screened(style.opacity, pen.screen),
    cap: caps[pen.end_style],
    join: joins[pen.join_style],
  }
}

const WHITE = '255'
const GRAY = '8'

/**
 * How an object is printed. All that is in a block is drawn with the pen of the block. Without a plot style only what is
 * white for good and title blocks change: they are grey.
 */
export function restyleOf(copy: DbEntity, pens: ColorMap | undefined): Restyle | undefined {
  if (!pens) return copy.color === WHITE || isDbFrame(copy) ? (style) => ({ ...style, color: GRAY }) : undefined
  const pen = pens.get(Number(hex2aci(copy.color)))
  return pen && ((style) => penned(style, pen))
}

// ----- in the editor of a table -----

export interface Choice {
  chosen: ReadonlySet<number>
  anchor: number
}

/** What a click on a pen leaves chosen. */
export function clickPen({ chosen, anchor }: Choice, at: number, keys: { shift?: boolean; control?: boolean }): Choice {
  if (keys.shift) {
    const first = Math.min(anchor, at)
    return { chosen: new Set(Array.from({ length: Math.abs(at - anchor) + 1 }, (_, i) => first + i)), anchor }
  }
  if (!keys.control) return { chosen: new Set([at]), anchor: at }
  const next = new Set(chosen)
  if (!next.delete(at)) next.add(at)
  return { chosen: next, anchor: at }
}

/** What several pens have in common. */
export function mixPlotStyles(pens: readonly Pen[]): Partial<Pen> {
  const [first, ...others] = pens
  const shared = Object.entries(first ?? {}).filter(([key, value]) =>
    others.every((pen) => pen[key as keyof Pen] === value),
  )
  return Object.fromEntries(shared)
}
