import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { toDegree, toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, rotateVector } from '#geometry/base/vec.ts'
import { chain, stubIn } from '#plugins/shared/fittings/outline.ts'
import { spaceHere } from '#plugins/shared/lines/beside.ts'
import { squareTo } from '#plugins/shared/placing/arranging.ts'
import { LayerCategory } from '../../names.ts'
import { ductLayerIds, toPlLine } from '../ducts/look.ts'
import type { AirValveProps } from './airValve.ts'

export interface ValvePlace {
  position: Point
  /** Degrees. */
  rotate: number
}

/** The code reads along the valve or across it, as level as that goes, and stands clear of it and its duct. */
export const codeText = (
  drawing: DbDrawing,
  { code, isCode, length, width, layout = 0 }: AirValveProps,
  { position, rotate }: ValvePlace,
  parentId?: string,
) => {
  const turn = squareTo(toRadian(rotate), toRadian(layout))
  const isAlong = Math.abs(Math.cos(toRadian(rotate) - turn)) > 0.5
  const [wide, high] = isAlong ? [length, width] : [width, length]
  const stub = stubIn(parentId, drawing)
  const beside = rotateVector({ x: wide / 2 + 4 * stub, y: high / 2 + 2 * stub }, turn)
  const direction = Math.round(toDegree(turn) * 1e6) / 1e6 + 0
  return { format: code, isVisible: isCode && code !== '', position: add(position, beside), direction }
}

/** The walls of its duct, which go on through it when that is wanted; `parentId` is where it lies. */
export function sideLines(
  drawing: DbDrawing,
  { length, width, system }: AirValveProps,
  { position, rotate }: ValvePlace,
  layerId?: string,
  parentId?: string,
): ObjectAttrs[] {
  const at = (x: number, y: number) => add(position, rotateVector({ x, y }, toRadian(rotate)))
  const walls = [width / 2, -width / 2].flatMap((y) => chain(at(-length / 2, y), at(length / 2, y)))
  return toPlLine(walls, layerId, system, drawing, parentId)
}

type Layers = Parameters<typeof ductLayerIds>[2]

/** What a new valve has beside its symbol; `letters` is the look of its code. */
export function valveContent(props: AirValveProps, place: ValvePlace, letters: ObjectAttrs, layers: Layers) {
  const { layerId } = ductLayerIds(props.system, LayerCategory.side, layers)
  const { drawing } = layers
  const parentId = spaceHere(drawing)
  const walls = sideLines(drawing, props, place, layerId, parentId)
  const text = codeText(drawing, props, place, parentId)
  return [
    { typeName: ObjectNameEnum.Annotation, name: 'code', alignment: 'start', ...letters, ...text },
    ...walls.map((wall) => ({ ...wall, layerId, visibility: props.airDuctWithSideLine })),
  ]
}
