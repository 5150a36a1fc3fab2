/*
 * Reads two things from the texts of a drawing: the rows of a cable schedule and the devices with
 * the box each one occupies. Both first open tables and blocks into their parts and collect the
 * texts with their boxes. Schedule rows are then rebuilt purely from where the texts stand, while
 * a device gets its box from the closed contour or the shape round its name.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbCurve } from '#database/entities/base/curve.ts'
import { isDbBaseBlockReference } from '#database/entities/block/baseReference.ts'
import { bboxArea, bboxContain, centerPos, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { getPointEdgeRelateShip } from '#geometry/region/graph.ts'
import { GeoHatch } from '#geometry/region/hatch.ts'

/** What stands in the drawing about cables and devices. */

export interface ScheduleRow {
  num: string
  start: string
  end: string
  standard: string
}
type Column = keyof ScheduleRow

export interface Device {
  name: string
  bbox: Bbox
}

interface Writing {
  text: string
  at: Point
  height: number
  bbox: Bbox
}

/**
 * Opens one level only. What cannot be exploded stands for itself.
 */
const opened = (entity: DbEntity): DbEntity[] => {
  const isMade = entity.typeName === ObjectNameEnum.Table || isDbBaseBlockReference(entity)
  return (isMade && entity.explodeModel?.()) || [entity]
}

/**
 * Texts that are blank after trimming are left out, so they can neither fill a column nor name a
 * device.
 */
const writingsIn = (entities: readonly DbEntity[]): Writing[] =>
  entities.flatMap((entity) => {
    const text = entity.isText ? (entity as DbEntity & { getTextContent(): string }).getTextContent().trim() : ''
    const bbox = entity.bbox()
    return text ? { text, bbox, at: centerPos(bbox), height: bbox.maxY - bbox.minY } : []
  })

/**
 * The first match wins, so the order counts: "Start number" fits both num and start and is taken
 * as num.
 */
const headings: readonly (readonly [Column, RegExp])[] = [
  ['num', /编号|序号|^no\.?$|number/i],
  ['start', /起点|始端|start|from/i],
  ['end', /终点|末端|end|^to$/i],
  ['standard', /规格|型号|type|standard/i],
]
const order: readonly Column[] = ['num', 'start', 'end', 'standard']
const headingOf = (text: string) => headings.find(([, words]) => words.test(text))?.[0]

/** The rows of a schedule of cables. Columns are known by their headings; without any they stand in their usual order. */
export function getTableData(entities: readonly DbEntity[]): ScheduleRow[] {
  // Highest first, so that lines of the table come out from top to bottom.
  const writings = writingsIn(entities.flatMap(opened)).sort((a, b) => b.at.y - a.at.y)
  const lines: Writing[][] = []
  for (const writing of writings) {
    const line = lines.at(-1)
    // Texts share a line if their centres differ by less than half the smaller height: under 50
    // for two texts 100 high.
    if (line && line[0].at.y - writing.at.y < Math.min(line[0].height, writing.height) / 2) line.push(writing)
    else lines.push([writing])
  }
  // Start and end must both be named in one line for it to count as the heading.
  const heading = lines.find((line) => {
    const known = new Set(line.map(({ text }) => headingOf(text)))
    return known.has('start') && known.has('end')
  })
  // A heading that is not known keeps its place without a column, so texts below it are dropped
  // instead of slipping into a neighbouring column.
  const columns = heading?.flatMap(({ text, at }) => {
    const column = headingOf(text)
    return column ? { column, x: at.x } : { column: undefined, x: at.x }
  })
  // Nearest heading by x, or the position counted from the left; without headings a fifth text has
  // no column.
  const columnOf = ({ at }: Writing, i: number): Column | undefined =>
    columns ? columns.toSorted((a, b) => Math.abs(a.x - at.x) - Math.abs(b.x - at.x))[0].column : order[i]
  return lines.slice(heading ? lines.indexOf(heading) + 1 : 0).flatMap((line) => {
    const row: ScheduleRow = { num: '', start: '', end: '', standard: '' }
    line
      .toSorted((a, b) => a.at.x - b.at.x)
      .forEach((writing, i) => {
        const column = columnOf(writing, i)
        // If two texts fall into one column, the left one stays.
        if (column) row[column] ||= writing.text
      })
    // A cable needs both ends; titles and half-filled rows drop out here.
    return row.start && row.end ? row : []
  })
}

/** Each name with the box of what is drawn round it: the sides of a field, or a block that shows the name. */
export function devicesIn(entities: readonly DbEntity[]): Device[] {
  const parts = entities.flatMap(opened)
  // Taken from the unopened entities, so that a block counts as one shape; the curves below come
  // from the opened parts.
  const shapes = entities.filter((entity) => !entity.isText).map((entity) => entity.bbox())
  const curves = parts.filter(isDbCurve).map((curve) => ({ id: curve.selId, geo: curve.toGeo() as GeoCurve }))
  const edges = getPointEdgeRelateShip(curves)
  return writingsIn(parts).map(({ text, at, bbox }) => {
    const field = GeoHatch.searchContourByPos(edges, at)
    if (field) return { name: text, bbox: mergeBboxArray(field.graph.map(({ splitgeo }) => splitgeo.bbox())) }
    // Without a contour the smallest box that holds the whole text wins, and failing that the
    // text's own box.
    const around = shapes.filter((shape) => bboxContain(shape, bbox)).sort((a, b) => bboxArea(a) - bboxArea(b))
    return { name: text, bbox: around[0] ?? bbox }
  })
}
