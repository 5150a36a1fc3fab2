/*
 * Turns groups of trays, devices and schedule rows into plain objects for the JSON file. `toJSON`
 * builds one entry per group, and `relateDeviceToPipeline` compares the box of each device with
 * the area that each tray covers. Pipeline records arrive ready made from the grouping, which
 * calls `toPipelineJson`.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { bboxToPoints } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { sharedArea } from '#geometry/polygon/polygonMath.ts'
import { pointOn } from '#plugins/shared/joints/axis.ts'
import { GeoWall } from '../../objects/wall/geoWall.ts'
import { axisOf } from '../../objects/wall/wallAxis.ts'
import type { Wall } from '../../objects/wall/wallProps.ts'
import type { TrayGroup } from './groups.ts'
import type { Device, ScheduleRow } from './schedule.ts'

/** What is written for programs that lead cables through the trays. Whoever reads it relies on these names. */

const pipelineKeys = [
  ...['type', 'start', 'end', 'leftWidth', 'rightWidth'],
  ...['startLeftId', 'startRightId', 'endLeftId', 'endRightId'],
] as const

export interface PipelineRecord {
  cid: string
  type: 'line' | 'arc'
  start: Point
  end: Point
  leftWidth: number
  rightWidth: number
  [link: string]: unknown
}

export type Tray = Pick<Wall, 'cid' | 'customedProps'>

/**
 * Copies only the listed keys that the tray has, so a link id that is missing there is missing in
 * the record as well.
 */
export function toPipelineJson({ cid, customedProps }: Tray): PipelineRecord {
  const props = customedProps as unknown as Record<string, unknown>
  return {
    cid,
    ...Object.fromEntries(pipelineKeys.flatMap((key) => (key in props ? [[key, props[key]]] : []))),
  } as PipelineRecord
}

/**
 * For arcs `isSweep` is written as the opposite of the stored flag; everything else is written by
 * its four coordinates.
 */
export function toOutlineJson({ typeName, attrs }: Pick<DbEntity, 'typeName' | 'attrs'>): Record<string, unknown> {
  const { x1, y1, x2, y2, start, end, radius, isLargeArc, isSweep } = attrs
  return typeName === 'arc' ? { start, end, radius, isLargeArc, isSweep: !isSweep } : { x1, y1, x2, y2 }
}

export const toTableJson = ({ num, start, end, standard }: ScheduleRow) => ({ num, start, end, standard })

/** An arc as so many straight pieces. */
const ARC_PIECES = 16

function coversOf({ customedProps: props }: Tray): Point[][] {
  const { leftWidth, rightWidth } = props
  const pieces = props.type === 'arc' ? ARC_PIECES : 1
  const axis = axisOf(props)
  return Array.from({ length: pieces }, (_, i) => {
    // Piece 3 of an arc runs from 3/16 to 4/16 of the axis; a straight tray is one piece from 0 to
    // 1.
    const [from, to] = [i, i + 1].map((k) => pointOn(axis, k / pieces))
    const { startLeft, startRight, endRight, endLeft } = GeoWall.linePoints(from, to, leftWidth, rightWidth)
    // The corners go round the piece. Left and right in the same order at both ends would make the
    // ring cross itself.
    return [startLeft, startRight, endRight, endLeft]
  })
}

const boxRing = (box: Bbox): Point[] => bboxToPoints(box)

/** With the names of the trays on which each device lies. */
export const relateDeviceToPipeline = (devices: readonly Device[], trays: readonly Tray[]) => {
  const covers = trays.map((tray) => ({ cid: tray.cid, rings: coversOf(tray) }))
  return devices.map((device) => {
    const ring = boxRing(device.bbox)
    // Touching along an edge shares no area and doesn't count. A device may lie on several trays
    // or on none, which leaves `pipelines` empty.
    const on = covers.filter(({ rings }) => rings.some((one) => sharedArea(one, ring) > 0))
    return { ...device, pipelines: on.map(({ cid }) => cid) }
  })
}

/**
 * The whole schedule is repeated in each group, and each outline is wrapped in one more list.
 */
export function toJSON(rows: readonly ScheduleRow[], groups: readonly (TrayGroup & { devices: readonly Device[] })[]) {
  const relation = rows.map(toTableJson)
  return groups.map(({ trays, pipelines, outlines, devices }) => ({
    relation,
    devices: relateDeviceToPipeline(devices, trays),
    pipelines,
    outlines: outlines.map((edges) => [edges.map(toOutlineJson)]),
  }))
}
