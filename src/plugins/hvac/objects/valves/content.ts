import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, rotateVector } from '#geometry/base/vec.ts'
import { chain } from '#plugins/shared/fittings/outline.ts'
import { LayerCategory } from '../../names.ts'
import { ductLayerIds, toPlLine } from '../ducts/look.ts'
import type { AirValveProps } from './airValve.ts'

export interface ValvePlace {
  position: Point
  /** Degrees. */
  rotate: number
}

/** From the end of the valve to its code. */
const BESIDE = 200

/** It reads along the drawing, however the valve is turned. */
export const codeText = ({ code, isCode, length, width }: AirValveProps, { position }: ValvePlace) => ({
  format: code,
  isVisible: isCode && code !== '',
  position: add(position, { x: length / 2 + BESIDE, y: width / 2 }),
})

/** The walls of its duct, which go on through it when that is wanted. */
export function sideLines(
  drawing: DbDrawing,
  { length, width, system }: AirValveProps,
  { position, rotate }: ValvePlace,
  layerId?: string,
): ObjectAttrs[] {
  const at = (x: number, y: number) => add(position, rotateVector({ x, y }, toRadian(rotate)))
  const walls = [width / 2, -width / 2].flatMap((y) => chain(at(-length / 2, y), at(length / 2, y)))
  return toPlLine(walls, layerId, system, drawing)
}

type Layers = Parameters<typeof ductLayerIds>[2]

/** What a new valve has beside its symbol; `letters` is the look of its code. */
export function valveContent(props: AirValveProps, place: ValvePlace, letters: ObjectAttrs, layers: Layers) {
  const { layerId } = ductLayerIds(props.system, LayerCategory.side, layers)
  const walls = sideLines(layers.drawing, props, place, layerId)
  return [
    { typeName: ObjectNameEnum.Annotation, name: 'code', alignment: 'start', ...letters, ...codeText(props, place) },
    ...walls.map((wall) => ({ ...wall, layerId, visibility: props.airDuctWithSideLine })),
  ]
}
