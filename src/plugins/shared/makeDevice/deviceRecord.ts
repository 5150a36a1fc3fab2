import { getCopyDataFromEntities } from '#commands/edit/clipboard/copyData.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { isArray } from '#database/core/objects/walk.ts'
import { place } from '#database/entities/block/copies.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point } from '#geometry/base/types.ts'

/** What a symbol of the library shows, with its own layers and styles, which go by their names. */
export interface DeviceRecord {
  nestedEntities: ObjectAttrs[]
  layers: ObjectAttrs[]
  textStyles: ObjectAttrs[]
}

/** Whatever shows other objects, except for library symbols: these are found from every drawing. */
const isComposed = (entity: DbEntity): boolean => {
  if (isArray(entity)) return true
  const isSymbol = entity.typeName === ObjectNameEnum.BlockReference && entity.attrs.symbolId && !entity.attrs.extractId
  return !isSymbol && typeof (entity as DbEntity & { entities?: unknown }).entities === 'function'
}

function shapesOf(entity: DbEntity): DbEntity[] {
  if (!isComposed(entity) || !entity.explodeModel) return [entity.clone()]
  return entity.explodeModel().flatMap((piece) => (piece.display ? shapesOf(piece) : []))
}

/** From the drawing to a device whose base point was picked there; it is drawn along axes that are turned by an angle. */
export const intoDevice = (base: Point, scale = 1, angle = 0): Matrix =>
  new Matrix().translate(-base.x, -base.y).rotate(-angle).scale(scale)

/**
 * Copies of the entities about the origin of the new device. Blocks, dimensions and objects with parameters belong to
 * their drawing, so the device gets what they look like.
 */
export function deviceShapes(entities: readonly DbEntity[], tf: Matrix): DbEntity[] {
  return entities.flatMap(shapesOf).map((shape) => {
    shape.dropLoneRefs(new Set())
    return place(shape, tf)
  })
}

function withoutNames({ id: _id, cid: _cid, parent_id: _parent, ...record }: ObjectAttrs): ObjectAttrs {
  const { nestedEntities } = record
  return Array.isArray(nestedEntities) ? { ...record, nestedEntities: nestedEntities.map(withoutNames) } : record
}

export function deviceRecord(shapes: readonly DbEntity[], drawing: DbDrawing): DeviceRecord {
  const { entities, tables } = getCopyDataFromEntities(shapes, drawing)
  const names = new Map(tables.map(({ id, cid, name }) => [(id ?? cid) as string, name as string]))
  const layers = new Map<string, ObjectAttrs>()
  const onLayer = (record: ObjectAttrs, { layer }: DbEntity): ObjectAttrs => {
    const { layerId: _layer, ...rest } = record
    const name = layer?.attrs.name
    // What lies on "0" takes the layer on which the device is placed.
    if (!layer || !name || name === '0') return rest
    layers.set(name, withoutNames(layer.toJSON()))
    return { ...rest, layerId: name }
  }
  const records = entities.map((record, i) => withoutNames(onLayer(record, shapes[i])))
  const textStyles = tables.filter(({ typeName }) => typeName === ObjectNameEnum.TextStyle).map(withoutNames)
  const named = JSON.parse(JSON.stringify(records), (_key, value) => names.get(value) ?? value)
  return { nestedEntities: named, layers: [...layers.values()], textStyles }
}

/** By its name marks are always dots. */
const MARKS = { name: 'DEFPOINTS', color: '7', lineType: 'Continuous', printing: false }

/** Marks the places at which others are joined to the device. They can be snapped to, and no sheet shows them. */
export function withConnections(record: DeviceRecord, places: readonly Point[]): DeviceRecord {
  if (!places.length) return record
  const { nestedEntities, layers } = record
  const marks = places.map(({ x, y }) => ({
    ...{ typeName: ObjectNameEnum.Point, x, y, color: 'ByLayer', layerId: MARKS.name },
  }))
  return { ...record, nestedEntities: [...nestedEntities, ...marks], layers: [...layers, MARKS] }
}
