import { objectClassManager } from '#common/program/classManager.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { numberEqual } from '#common/numbers/tolerance.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { place } from './copies.ts'
import { entityOf } from './nestedRecords.ts'

/**
 * The older form of block content: lists of records by type, under the same keys as in a drawing record, and lines
 * and arcs as path text.
 */
export type Graphics = Record<string, ObjectAttrs[]>

const blockNames = (drawing: DbDrawing): ReadonlyMap<string, string> =>
  (drawing.classes as { blockNameMap?: ReadonlyMap<string, string> }).blockNameMap ?? objectClassManager.blockNameMap

/** One path segment: a command letter and its numbers, which may run together where a minus sign begins one. */
export function parsePathSeg(text: string): { type: string; values: number[] } {
  if (!text) throw new Error(text)
  const values = text
    .slice(1)
    .replace(/(\d)-/g, '$1 -')
    .split(/[\s,]+/)
    .filter(Boolean)
    .map(Number)
  return { type: text[0], values }
}

/** Lines and arcs along the path. Relative commands are written in small letters. */
function entitiesOfPath(drawing: DbDrawing, path: string): DbEntity[] {
  const made: DbEntity[] = []
  let at: Point = { x: 0, y: 0 }
  let first = at
  const to = (x: number, y: number) => {
    made.push(drawing.createNormalEntity(ObjectNameEnum.Line, { x1: at.x, y1: at.y, x2: x, y2: y }))
    at = { x, y }
  }
  // Its flags mean what those of an arc's record mean.
  const arcTo = ([rx, ry, turn, large, sweep]: number[], end: Point) => {
    const arc = { start: at, end, isLargeArc: Boolean(large), isSweep: Boolean(sweep) }
    const [type, axes] = numberEqual(rx, ry)
      ? [ObjectNameEnum.Arc, { radius: rx }]
      : [ObjectNameEnum.EllipseArc, { rx, ry, angle: toRadian(turn) }]
    if (rx && ry) made.push(drawing.createNormalEntity(type, { ...arc, ...axes }))
    else to(end.x, end.y)
    at = end
  }
  // A letter "e" belongs to a number.
  for (const segment of path.match(/[a-df-z][^a-df-z]*/gi) ?? []) {
    const { type, values } = parsePathSeg(segment)
    const base = type === type.toLowerCase() ? () => at : () => ({ x: 0, y: 0 })
    const command = type.toUpperCase()
    if (command === 'Z') {
      if (at.x !== first.x || at.y !== first.y) to(first.x, first.y)
    } else if (command === 'H') for (const x of values) to(base().x + x, at.y)
    else if (command === 'V') for (const y of values) to(at.x, base().y + y)
    else if (command === 'M' || command === 'L')
      for (let i = 0; i + 1 < values.length; i += 2) {
        const [x, y] = [base().x + values[i], base().y + values[i + 1]]
        if (command === 'M' && i === 0) first = at = { x, y }
        else to(x, y)
      }
    else if (command === 'A')
      for (let i = 0; i + 6 < values.length; i += 7)
        arcTo(values.slice(i, i + 5), { x: base().x + values[i + 5], y: base().y + values[i + 6] })
  }
  return made
}

export function entitiesOfGraphics(drawing: DbDrawing, graphics: Graphics = {}, geometry = ''): DbEntity[] {
  const typeByKey = new Map([...blockNames(drawing)].map(([typeName, key]) => [key, typeName]))
  const made = Object.entries(graphics).flatMap(([key, records]) =>
    (Array.isArray(records) ? records : []).flatMap(
      (record) => entityOf(drawing, record, 'normal', typeByKey.get(key)) ?? [],
    ),
  )
  return [...made, ...entitiesOfPath(drawing, geometry)]
}

/** Adds the drawn parts of an entity to the lists that the caller has made; parts of other types are left out. */
export function addEntity2Graphics(entity: DbEntity, graphics: Graphics, tf: MatrixRecord): void {
  const keys = blockNames(entity.drawing)
  const parts = entity.getExplodesToSnap()
  const { parent_id: _parent, ...style } = entity.cloneStyleAttrs()
  const models = parts.length
    ? parts.map((p) => entity.drawing.createTempEntity(p.typeName, { ...style, ...structuredClone(p.attributes) }))
    : [entity.clone()]
  for (const model of models) {
    const placed = place(model, tf)
    const { parent_id: _owner, ...attrs } = placed.toJSON()
    graphics[keys.get(placed.typeName) ?? '']?.push(attrs)
  }
}
