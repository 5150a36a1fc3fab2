import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'

/** Texts that the drawing fills in itself, wherever a title block or a block has an attribute with their variable. */
export const SYSTEM_MARKS = [
  { name: 'drawing', intlId: 'systemMark.drawing' },
  { name: 'date', intlId: 'systemMark.date' },
  { name: 'scale', intlId: 'systemMark.scale' },
  { name: 'author', intlId: 'systemMark.author' },
  { name: 'version', intlId: 'systemMark.version' },
] as const

export const systemMarkOf = (name: string) =>
  SYSTEM_MARKS.find((mark) => mark.name.toLowerCase() === name.trim().toLowerCase())

interface View {
  attrs: { customScale?: number; width?: number; height?: number }
  isNameActive(): boolean
}
interface Placed {
  typeName: string
  attrs: ObjectAttrs
  parent?: object | null
}

/** In whole steps, but for details that are drawn larger than they are. */
const rounded = (ratio: number): number => Math.round(ratio * 100) / 100

/**
 * The block with the text stands beside what it tells of: on a sheet that is the largest view, and in the model a title
 * block is as large as the paper at its own scale.
 */
function ratioOf(drawing: DbDrawing, block: Placed | undefined): number {
  const usual = drawing.systemVariable.drawingRatio || 1
  const sheet = block?.parent === drawing ? undefined : (block?.parent as { viewports?: readonly View[] } | undefined)
  const views = sheet?.viewports
  if (views) {
    const areaOf = ({ attrs: { width = 0, height = 0 } }: View) => width * height
    const [largest] = views.filter((view) => !view.isNameActive()).sort((one, other) => areaOf(other) - areaOf(one))
    const scale = largest?.attrs.customScale
    return scale ? rounded(1 / scale) : usual
  }
  if (block?.typeName !== ObjectNameEnum.Frame) return usual
  const { frameRatio } = drawing.getSymbol(block.attrs.symbolId)?.attrs ?? {}
  const own = Math.abs(Number(block.attrs.sx)) * (Number(frameRatio) || 1)
  return own > 0 ? rounded(own) : usual
}

/** For a text in a block, or one that stands alone. */
export function systemValues(drawing: DbDrawing, block?: Placed): Record<string, unknown> {
  const { attrs } = drawing
  return {
    drawing: attrs.name,
    date: String(attrs.lastUpdate ?? '').slice(0, 10),
    scale: `1:${ratioOf(drawing, block)}`,
    author: attrs.owner,
    version: attrs.revision,
  }
}
