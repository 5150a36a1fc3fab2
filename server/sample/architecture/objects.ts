import type { StoredTypeName } from '#common/objectTypes.ts'
import { architectureStandard } from '#common/layerStandards/architecture.ts'
import { newLayer } from '../../drawings.ts'
import type { Pen } from '../pen.ts'
import { point, type Shape } from '../records.ts'
import type { Pt } from '../regions.ts'

export const SCALE = 100

/** Objects of architecture are stored under one type and keep their parameters in one place. */
export const object = (customType: string, customedProps: object, more: object = {}): Shape => ({
  type: 'customBlockEntity',
  customType,
  position: { x: 0, y: 0 },
  sx: 1,
  sy: 1,
  sz: 1,
  rotate: 0,
  customedProps,
  ...more,
})

/** What a standard layer is for. */
const standing = (purpose: string) => architectureStandard.items.find(({ funcName }) => funcName === purpose)
export const layerOf = (purpose: string): string => standing(purpose)?.name ?? '0'

/** With the look of the standard, unless another one is given. */
export function defineLayers(pen: Pen, drawingId: string, purposes: readonly string[], look: object = {}): void {
  for (const { funcName, name, color, lineType, lineweight, desc } of architectureStandard.items)
    if (purposes.includes(funcName))
      pen.define('layer', name, newLayer(drawingId, { name, color, lineType, lineWeight: lineweight, desc, ...look }))
}

interface Writing {
  /** Height on paper. */
  height?: number
  align?: 'start' | 'middle' | 'end'
  /** 1 above the point, 2 on its level, 3 below it. */
  edge?: 1 | 2 | 3
  rotate?: number
}

/** A text whose height is that on paper. */
export const archText = (
  pen: Pen,
  at: Pt,
  content: string,
  { height = 3.5, align = 'middle', edge = 2, rotate = 0 }: Writing = {},
): Shape =>
  object(
    'archText',
    {
      content,
      fontSize: height,
      drawingRatio: pen.ratio,
      textStyleId: pen.id('textStyle', 'Plan'),
      alignment: align,
      verticalMode: edge,
      position: { x: 0, y: 0 },
      rotate: 0,
    },
    { position: point(at), rotate },
  )

/** A mark whose parameters are plain attributes, with its texts in their order. */
export function mark(pen: Pen, purpose: string, customType: string, attrs: object, texts: readonly Shape[]): void {
  const common = { drawingRatio: pen.ratio, drawingRotate: 0, textStyleId: pen.id('textStyle', 'Plan') }
  const look = { layerId: pen.id('layer', layerOf(purpose)), color: 'ByLayer', lineType: 'ByLayer', lineWeight: -1 }
  // Marks may have a `type` of their own.
  const id = pen.write('symbolDimension', { ...look, customType, ...common, ...attrs })
  pen.inside(id).draw(layerOf(purpose), ...texts.map((text) => ({ ...text, color: '7' })))
}

/**
 * Objects of the building name each other, so their identifiers have to be known before they are written. They are dealt
 * in order: walls, the corner pillar, pillars, openings. The first one follows a style right away.
 */
export function buildingIds(pen: Pen, style = 'Plan', type: StoredTypeName = 'textStyle'): (place: number) => string {
  const [, hash, index] = pen.id(type, style).split(':')
  return (place) => `40:${hash}:${Number(index) + 1 + place}`
}

/** What a file in `parts/` adds to the sample: the layers that it needs and what it draws. */
export interface Part {
  layers: readonly string[]
  draw(pen: Pen): void
}
export const part = (value: Part): Part => value
