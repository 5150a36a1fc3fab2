/*
 * Turns the picks a user makes into rows, a title, a position and drawn helpers for the measuring
 * dialog. The table at the end ties each measuring id to the kinds it accepts and to a function of
 * view, pick and id. Some functions read the numbers out of the pick's record, others build shapes
 * from the picks and compute with those. Measures between two things go through one helper, which
 * keeps the waiting pick in `view.measureStore.pending`; that list is state shared by all of them,
 * so whether a pick is a first or a second one depends on what came before.
 */
import { tell } from '#common/program/notify.ts'
import type { MeasureData } from '#common/protocol/models.ts'
import {
  EDGE_KINDS,
  FACE_KINDS,
  isEdgeKind,
  isFaceKind,
  type PickKind,
  POINT_TYPE,
  SOLID_TYPE,
} from '../../model/kinds.ts'
import { MEASUREFUNCID } from '../../model/ids.ts'
import type { MeasureResult, MeasureRow } from '../../model/measureResult.ts'
import type { FileView } from '../../viewer/fileView.ts'
import { angleBetween } from './angles.ts'
import { closestPair } from './closestPair.ts'
import { type DrawnResult, drawAngle, drawDistance, drawPoint } from './drawnResults.ts'
import { axisOfShape, kindOf, type MeasurePick, pointsOf, shapeOf, slopeOf } from './picks.ts'
import { axisOf, type CoordinateSystem, fineCorners, seenArea } from './projections.ts'
import { ChainShape, PointShape, type Shape } from './shapes.ts'

type Id = MEASUREFUNCID
type Rows = (MeasureRow | false | undefined)[]

const row = (name: string, value: number, unit: string): MeasureRow => ({ name: `dialog.${name}`, value, unit })
/** Only when there is something to tell. */
const some = (name: string, value: number | undefined, unit: string) =>
  Boolean(value) && row(name, value as number, unit)

const titleOf = (id: Id) => `dialog['${id}']`

/**
 * Rows that are false or undefined fall out here, so callers can list optional rows inline.
 * Without a drawing the result sits at the first pick, so `picks` must not be empty then; the
 * point is cloned so that the result doesn't share it with the pick.
 */
function resultOf(id: Id, rows: Rows, picks: readonly MeasurePick[], drawn?: DrawnResult): MeasureResult {
  return {
    title: titleOf(id),
    funcId: id,
    data: rows.filter((item) => !!item),
    pos: drawn?.pos ?? picks[0].point.clone(),
    model: picks.map(({ object }) => object),
    helpers: drawn?.helpers ?? [],
    resultP: [],
  }
}

/**
 * An object without a record gives an empty one, so callers can destructure it and find each field
 * undefined.
 */
const recordOf = ({ object }: MeasurePick): MeasureData => object.measureData ?? {}

/** The second pick gives the result; one that doesn't go with the first is dropped, and the first waits on. */
function measurePair(
  view: FileView,
  pick: MeasurePick,
  tips: { done: string; warning: string },
  measure: (picks: [MeasurePick, MeasurePick]) => MeasureResult | undefined,
): MeasureResult | undefined {
  // The store's own list, not a copy: a pick pushed here is still there on the next call, which is
  // how the second pick finds the first.
  const { pending } = view.measureStore
  const { viewerStore } = view
  pending.push(pick)
  if (pending.length < 2) {
    viewerStore.setMouseTip('message.mouseTip2')
    return undefined
  }
  const result = measure([pending[0], pending[1]])
  // Emptied in place, because the store holds this very array.
  if (result) pending.length = 0
  else {
    const { occId } = pending.pop()?.object ?? {}
    // Clicking the first object again must not deselect it, since it stays pending; a different
    // object that was refused loses its highlight.
    if (occId && occId !== pending[0].object.occId) view.selectJig.deleteSelected(occId)
  }
  viewerStore.setMouseTip(tips.done)
  viewerStore.setMouseTipWarning(result ? undefined : tips.warning)
  return result
}

const distanceTips = { done: 'message.mouseTip3', warning: 'waning.message2' }
const angleTips = { done: 'message.mouseTip1', warning: 'waning.message1' }

/**
 * Compares objects, not points: two clicks on different spots of one face count as the same pick.
 */
const isTwice = ([first, second]: readonly MeasurePick[]) => first.object === second.object

/** How far the middles of round things are apart, or their axes. */
function centerDistance(shapes: readonly Shape[]): number | undefined {
  // Arcs, spheres and toruses shrink to a point, cylinders and cones to their axis. Straight
  // edges, flat faces and points have no middle and give undefined.
  const middles = shapes.map((shape) => {
    if (shape.kind === 'arc') return new PointShape(shape.center)
    if (shape.kind !== 'face' || !shape.surface) return undefined
    const { type, at } = shape.surface
    if (type === 'sphericalSurface' || type === 'toroidalSurface') return new PointShape(at)
    const axis = axisOfShape(shape)
    // The axis is a segment long enough to act as an endless line: with `at` (0, 0, 5) and `line`
    // (0, 0, 1) it runs from z = -99995 to z = 100005. Two parallel shafts are thus compared by
    // the gap between their axes, wherever along them their faces lie.
    return axis && new ChainShape([-1, 1].map((side) => at.clone().addScaledVector(axis.line, side * 1e5)))
  })
  const [a, b] = middles
  // Both need a middle. A distance of exactly 0, as for concentric circles, is a valid answer
  // here, but `some` then leaves the row out.
  return a && b && closestPair(a, b).distance
}

/**
 * The id goes into the title, so tools that fall back on a distance keep their own name. `more`
 * adds rows below the distances, and the two closest points replace the empty `resultP`.
 */
function distanceOf(view: FileView, picks: [MeasurePick, MeasurePick], id: Id, more: Rows = []): MeasureResult {
  const shapes = picks.map((pick) => shapeOf(view.sceneView, pick)) as [Shape, Shape]
  const pair = closestPair(...shapes, picks[0].point)
  const centers = centerDistance(shapes)
  const rows = [row('distance', pair.distance, 'mm'), some('centerDistance', centers, 'mm'), ...more]
  return { ...resultOf(id, rows, picks, drawDistance(pair, undefined, shapes)), resultP: [pair.p1, pair.p2] }
}

/**
 * Undefined as soon as one pick has no direction, such as a point or a sphere; callers use that to
 * refuse the pair or to leave the angle out.
 */
const angleOf = ({ sceneView }: FileView, picks: readonly MeasurePick[]) => {
  const [a, b] = picks.map((pick) => slopeOf(sceneView, pick))
  return a && b && angleBetween(a, b)
}

export function measureDistance(view: FileView, pick: MeasurePick, id: Id = MEASUREFUNCID.DISTANCE) {
  return measurePair(view, pick, distanceTips, (picks) => (isTwice(picks) ? undefined : distanceOf(view, picks, id)))
}

export function measureAngle(view: FileView, pick: MeasurePick, id: Id = MEASUREFUNCID.ANGLE) {
  return measurePair(view, pick, angleTips, (picks) => {
    const found = angleOf(view, picks)
    return found && resultOf(id, [row('angle', found.angle, '°')], picks, drawAngle(found))
  })
}

/**
 * Kept apart from `measureCoordinateInfo` so that `measureIntelligently` can show coordinates
 * without folding the dialog.
 */
function coordinatesOf({ sceneView }: FileView, pick: MeasurePick): MeasureResult {
  // Picked points are relative to the scene's origin, so it is added for the numbers: (1, 2, 3)
  // with origin (100, 0, 0) reads 101, 2, 3. The clone matters, as `add` changes its vector and
  // the marker is drawn at the point without the origin.
  const { x, y, z } = pick.point.clone().add(sceneView.origin)
  const rows = [row('centerX', x, 'mm'), row('centerY', y, 'mm'), row('centerZ', z, 'mm')]
  return resultOf(MEASUREFUNCID.COORDINATESYSTEM, rows, [pick], drawPoint(pick.point))
}

/** Results that are there fold up. */
export function measureCoordinateInfo(view: FileView, pick: MeasurePick): MeasureResult {
  view.measureStore.changeDlgExpand(false)
  return coordinatesOf(view, pick)
}

export function measureLength(_view: FileView, pick: MeasurePick, id: Id = MEASUREFUNCID.LENGTH) {
  const { length, outerGirth, innerGirth } = recordOf(pick)
  if (pick.object.isReferencePlane) return undefined
  const rows = [
    some('length', length, 'mm'),
    some('outerContourPerimeter', outerGirth, 'mm'),
    some('innerContourPerimeter', innerGirth, 'mm'),
  ]
  // With no length or perimeter on record, a single row of 0 is shown instead of an empty result.
  return resultOf(id, rows.some(Boolean) ? rows : [row('length', 0, 'mm')], [pick])
}

export function measureArea(_view: FileView, pick: MeasurePick) {
  if (pick.object.isReferencePlane) return undefined
  return resultOf(MEASUREFUNCID.AREA, [row('area', recordOf(pick).totalArea ?? 0, 'mm²')], [pick])
}

export function measureVolume({ sceneView }: FileView, pick: MeasurePick) {
  const { solidId, isReferencePlane } = pick.object
  if (isReferencePlane || !solidId) return undefined
  // The volume belongs to the solid, so it is looked up by the solid's id and not in the record of
  // the face or edge that was clicked. A volume of 0 is still shown; just an undefined one leads
  // to the message.
  const volume = sceneView.measureDataMap.get(solidId)?.volume
  if (volume === undefined) {
    tell('viewer3d.noFaces')
    return undefined
  }
  return resultOf(MEASUREFUNCID.VOLUME, [row('volume', volume, 'mm³')], [pick])
}

/**
 * `??` falls back on the minor radius when there is no radius at all; a radius of 0 is kept, and
 * `measureRadius` then gives no result.
 */
const radiusOf = (pick: MeasurePick) => recordOf(pick).radius ?? recordOf(pick).minorRadius

function measureRadius(_view: FileView, pick: MeasurePick, id: Id = MEASUREFUNCID.RADIUS) {
  const radius = radiusOf(pick)
  return radius ? resultOf(id, [row('radius', radius, 'mm')], [pick]) : undefined
}

/** The diameter of a hole or of a shaft; a rim may belong to either. */
function measureDiameter({ sceneView }: FileView, pick: MeasurePick, id: Id) {
  const radius = radiusOf(pick)
  const shape = shapeOf(sceneView, pick)
  // A face must be hollow for `DIC` and not hollow for the other id: a hollow cylinder asked for
  // `DEC` compares true with false and gives nothing. Edges skip this test. A radius of 4 gives a
  // diameter of 8.
  if (!radius || (shape.kind === 'face' && shape.isHollow !== (id === MEASUREFUNCID.DIC))) return undefined
  return resultOf(id, [row('diameter', 2 * radius, 'mm')], [pick])
}

function measureThread(_view: FileView, pick: MeasurePick, id: Id) {
  const { radius = 0, height = 0 } = recordOf(pick)
  return resultOf(id, [row('diameter', 2 * radius, 'mm'), row('length', height, 'mm')], [pick])
}

/** What a face covers when it is seen along the axes of a system. */
export function seenAreas({ sceneView }: FileView, pick: MeasurePick, system?: CoordinateSystem): number[] {
  const shape = shapeOf(sceneView, pick)
  const surface = shape.kind === 'face' ? shape.surface : undefined
  const corners = 'geometry' in pick.object ? pointsOf(pick.object) : []
  const fine = surface ? fineCorners(corners, surface) : corners
  return (['X', 'Y', 'Z'] as const).map((name) => {
    const axis = axisOf(name, system?.obj?.quaternion)
    // A flat face shrinks by the cosine between its normal and the axis: 100 mm² tilted by 60°
    // covers 50 mm². `Math.abs` makes the side it faces irrelevant. Other shapes are measured from
    // their corners, refined first where the surface is known.
    return shape.kind === 'plane'
      ? (recordOf(pick).totalArea ?? 0) * Math.abs(shape.normal.dot(axis))
      : seenArea(fine, axis)
  })
}

function measureSeenArea(view: FileView, pick: MeasurePick, id: Id) {
  const [x, y, z] = seenAreas(view, pick, view.measureStore.getDefaultCS)
  return resultOf(id, [row('areaX', x, 'mm²'), row('areaY', y, 'mm²'), row('areaZ', z, 'mm²')], [pick])
}

/** What the kind of a pick has to say; a second one gives the distance to it and, if they lean, the angle. */
function measureIntelligently(view: FileView, pick: MeasurePick, id: Id): MeasureResult | undefined {
  const { pending } = view.measureStore
  // Must be read before `measurePair`, which pushes this pick or empties the list.
  const isSecond = pending.length > 0
  const result = measurePair(view, pick, distanceTips, (picks) => {
    if (isTwice(picks)) return undefined
    const found = angleOf(view, picks)
    return distanceOf(view, picks, MEASUREFUNCID.DISTANCE, [found && row('angle', found.angle, '°')])
  })
  // For a second pick the answer of the pair is final, even when it is undefined because the pick
  // was refused.
  if (isSecond) return result
  const kind = kindOf(pick)
  const { length, totalArea } = recordOf(pick)
  const rows = [some('length', length, 'mm'), some('radius', radiusOf(pick), 'mm'), some('area', totalArea, 'mm²')]
  // The first pick is pending by now and still gets its own facts at once. Whatever is neither
  // edge nor face shows its coordinates.
  if (!isEdgeKind(kind) && !isFaceKind(kind)) return coordinatesOf(view, pick)
  return rows.some(Boolean) ? resultOf(id, rows, [pick]) : undefined
}

/** Curves give their length and round edges their radius at once; everything else waits for a second pick. */
function measureAtOnce(isAtOnce: (kind: string) => boolean, measure: typeof measureLength) {
  return (view: FileView, pick: MeasurePick, id: Id): MeasureResult | undefined => {
    const isFirst = !view.measureStore.pending.length
    // A pick measured at once is never pushed, so the next one counts as first again. While
    // something is pending, even a circle or curve becomes the second end of a distance.
    const result = isFirst && isAtOnce(kindOf(pick)) ? measure(view, pick, id) : measureDistance(view, pick, id)
    // Comes last because `measureDistance` has just set a tip of its own, which this one replaces.
    view.viewerStore.setMouseTip('message.mouseTip14')
    return result
  }
}

/** Lengths of edges, or areas of faces, together. Nothing for a single pick or for different kinds. */
export function getSelectTotalInfo({ sceneView }: FileView, picks: readonly MeasurePick[]): MeasureRow | undefined {
  const kinds = new Set(picks.map(kindOf))
  const [kind] = kinds
  // The exact kind must agree: a line and a circle are both edges, yet give no total.
  if (picks.length < 2 || kinds.size > 1) return undefined
  // Objects without a record count as 0, so lengths of 10 and 5 with one unknown add up to 15.
  const sum = (name: 'length' | 'totalArea') =>
    picks.reduce((all, { object }) => all + (sceneView.measureDataMap.get(object.occId ?? '')?.[name] ?? 0), 0)
  if (isEdgeKind(kind)) return row('total_length', sum('length'), 'mm')
  return isFaceKind(kind) ? row('total_area', sum('totalArea'), 'mm²') : undefined
}

export interface MeasureFunction {
  /** What it can be asked about. */
  kinds: readonly PickKind[]
  /** Beside the pointer while it waits for the first pick. */
  tip?: string
  /**
   * Undefined means that it waits for a second pick or has nothing to tell. One function can serve
   * several ids, which is why the id is passed along for the title or, in `measureDiameter`, for
   * the choice between hole and shaft.
   */
  measure(view: FileView, pick: MeasurePick, id: Id): MeasureResult | undefined
}

const everything = [...EDGE_KINDS, ...FACE_KINDS, POINT_TYPE.POINT]
const round = ['circle', 'cylindricalSurface']
const radius: MeasureFunction = { kinds: [...round, 'sphericalSurface', 'toroidalSurface'], measure: measureRadius }
const diameter: MeasureFunction = { kinds: round, measure: measureDiameter }
const gauge: MeasureFunction = {
  kinds: everything,
  tip: 'message.mouseTip14',
  measure: measureAtOnce((kind) => kind === 'circle', measureRadius),
}

/** Files of triangles alone have points, and nothing is known of their edges and faces. */
export const canMeasure = ({ sceneView }: FileView, id: Id): boolean =>
  sceneView.measureDataLoaded || (measureFunctions[id]?.kinds.includes(POINT_TYPE.POINT) ?? false)

/**
 * `canMeasure` looks for the point kind in these entries, so `distance` and `coordinate` work
 * without measuring data while `angle` doesn't. Entries are built as the module loads, so the
 * constants they use must stand above.
 */
export const measureFunctions: Partial<Record<Id, MeasureFunction>> = {
  intelligent_measure: { kinds: everything, tip: distanceTips.done, measure: measureIntelligently },
  distance: { kinds: everything, tip: distanceTips.done, measure: measureDistance },
  angle: {
    kinds: ['line', 'plane', 'cylindricalSurface', 'conicalSurface'],
    tip: angleTips.done,
    measure: measureAngle,
  },
  length: { kinds: [...EDGE_KINDS, ...FACE_KINDS], measure: measureLength },
  radius,
  area: { kinds: FACE_KINDS, measure: measureArea },
  volume: { kinds: [SOLID_TYPE], tip: 'message.mouseTipOfVolume', measure: measureVolume },
  coordinate: { kinds: [POINT_TYPE.POINT], measure: measureCoordinateInfo },
  project_area: { kinds: FACE_KINDS, measure: measureSeenArea },
  ruler: { kinds: everything, tip: 'message.mouseTip14', measure: measureAtOnce(isEdgeKind, measureLength) },
  DIC: diameter,
  DEC: diameter,
  DDVC: gauge,
  DDTC: gauge,
  arc_gauge: radius,
  DDAR: radius,
  thread_gauge: { kinds: ['cylindricalSurface'], measure: measureThread },
}
