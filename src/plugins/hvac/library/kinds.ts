import type { DbEntity } from '#database/core/objects/entity.ts'
import { getNoTransEntities, place } from '#database/entities/block/copies.ts'
import { mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { type DeviceKind, OTHER_DEVICES } from '#plugins/shared/makeDevice/majors.ts'
import { HavcFolderNameEnum, VentFolderEnum } from '../names.ts'
import type { Usual } from './usual.ts'

const CAP = '风帽'
const DAMPER = '风阀'

const boxOf = (shapes: readonly DbEntity[]) => {
  const { minX, minY, maxX, maxY } = mergeBboxArray(shapes.map((shape) => shape.bbox()))
  const middle = { x: (minX + maxX) / 2, y: (minY + maxY) / 2 }
  return { corner: { x: minX, y: minY }, middle, length: maxX - minX, width: maxY - minY }
}

/** Symbols that are scaled to the size of what they show are all kept in one size, about their middle. */
const sized =
  (length: number, width: number, usual: Partial<Usual> = {}) =>
  (shapes: readonly DbEntity[]) => {
    const box = boxOf(shapes)
    // A single line has no width.
    const drawn = { length: box.length || box.width || length, width: box.width || box.length || width }
    const [sx, sy] = [length / drawn.length, width / drawn.width]
    const tf = new Matrix().translate(-box.middle.x, -box.middle.y).scale(sx, sy)
    const rounded = { length: Math.round(drawn.length) || 1, width: Math.round(drawn.width) || 1 }
    return {
      shapes: getNoTransEntities(sx, sy, shapes as DbEntity[]).map((shape) => place(shape.clone(), tf)),
      usual: { ...rounded, ...usual },
    }
  }

/** Units stand in their real size, about their middle. */
const centred = (shapes: readonly DbEntity[]) => {
  const { middle } = boxOf(shapes)
  const tf = new Matrix().translate(-middle.x, -middle.y)
  return { shapes: shapes.map((shape) => place(shape.clone(), tf)) }
}

/** Pipe valves are kept as large as on paper, with the pipe along the x axis. */
const onPaper = (ratio: number) => (shapes: readonly DbEntity[]) => {
  const { corner, middle } = boxOf(shapes)
  // Whoever named no base point means the middle, which lies on the pipe.
  const isCorner = Math.hypot(corner.x, corner.y) < 1e-6
  const tf = new Matrix().translate(-middle.x, isCorner ? -middle.y : 0).scale(1 / ratio)
  return { shapes: shapes.map((shape) => place(shape.clone(), tf)) }
}

/** What devices of this discipline may be. `ratio` is how much larger than on paper symbols are drawn. */
export const deviceKinds = (ratio: number): readonly DeviceKind[] => [
  { name: OTHER_DEVICES },
  ...Object.values(VentFolderEnum).map((parent) => ({
    ...{ name: parent, folder: HavcFolderNameEnum.Vent },
    make: sized(1000, 1000, { parent, isCircle: parent === VentFolderEnum.ROUND }),
  })),
  { name: DAMPER, folder: HavcFolderNameEnum.AirValve, make: sized(500, 1000) },
  { name: CAP, folder: HavcFolderNameEnum.AirValve, make: sized(1000, 1000, { name: CAP }) },
  ...[
    { folder: HavcFolderNameEnum.Fan, make: sized(1000, 1000) },
    { folder: HavcFolderNameEnum.PipeValve, make: onPaper(ratio) },
    { folder: HavcFolderNameEnum.OutdoorUnit, make: centred },
    { folder: HavcFolderNameEnum.IndoorUnit, make: centred },
    // Each unit gives its sections their size.
    { folder: HavcFolderNameEnum.AirUnit, hasConnections: true },
  ].map((kind) => ({ name: kind.folder, ...kind })),
]
