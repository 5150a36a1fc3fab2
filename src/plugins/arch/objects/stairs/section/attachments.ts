/*
 * Finds the lines and hatches that coincide with the rails and cut faces computed for section
 * stairs, and refits them when the stair changes. No link is stored, so position alone decides
 * what belongs. Parts are first reduced to their properties in one state, flights are then chained
 * into stairs, and the shapes are computed for each whole stair. The query for one flight only
 * reads, whereas following compares the shapes before and after a step and records the edits in
 * the pending changes.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type LoopRecord, parseLoops } from '#database/entities/hatch/loops.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { expandBbox, getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { rotateVector, samePoint } from '#geometry/base/vec.ts'
import { RailingUtil } from './railings.ts'
import { segmentsAlong } from './geoSectionStaircase.ts'
import { meets } from './joints.ts'
import { panelOutline } from './landing.ts'
import { hatchOutline } from './outline.ts'
import type { Segment } from './rail.ts'
import { type Flight, isFlight, isPanel, type Part } from './sectionPart.ts'
import { drawable, type FlightProps, isCutFlight, type PanelProps, RailingType } from './sectionProps.ts'

/**
 * Rails and hatches of a stair are lines and hatches like any others. Those that lie just where the stair has them
 * belong to it, and go along when it changes; what somebody has drawn differently stays.
 */

/** Coordinates have been turned and stored meanwhile. */
const NEAR = 1e-3

/** A part as it stands, or as it stood before a step. */
interface Standing {
  part: Part
  props: FlightProps | PanelProps
  /**
   * In degrees. The properties describe the part unturned, and shapes are turned about the origin
   * by this angle afterwards.
   */
  rotate: number
}
type StandingFlight = Standing & { part: Flight; props: FlightProps }

interface Shape {
  posts: Segment[]
  armrests: Segment[]
  /** What a hatch fills; nothing where the section cuts nothing. */
  outline: Point[]
}

const isStandingFlight = (one: Standing): one is StandingFlight => isFlight(one.part)

/**
 * Gives a list of one or none, so callers can flatten it. A part without attributes, such as a new
 * one asked for its former state, drops out here.
 */
function standing(part: Part, attrs: Part['attrs'] | undefined): Standing[] {
  // Only a block shows parts in another size.
  if (attrs?.sx !== 1 || attrs.sy !== 1) return []
  const { customedProps, rotate } = attrs
  return [{ part, rotate, props: isFlight(part) ? drawable(customedProps as FlightProps) : customedProps }]
}

/** Flights in the order in which they are climbed. */
function climbed(flights: readonly StandingFlight[]): StandingFlight[][] {
  const nextOf = new Map(
    flights.flatMap((one) => {
      // Properties are compared unturned, so two flights can only meet if they share the same
      // rotation.
      const next = flights.find(
        (other) => other !== one && other.rotate === one.rotate && meets(one.props, 'top', other.props),
      )
      return next ? [[one, next] as const] : []
    }),
  )
  // A flight that follows another can't begin a stair.
  const later = new Set(nextOf.values())
  return flights
    .filter((one) => !later.has(one))
    .map((first) => {
      const stair = [first]
      // The check for a flight already in the chain ends the walk where flights lead back into
      // each other, as in A to B to C to B.
      for (let next = nextOf.get(first); next && !stair.includes(next); next = nextOf.get(next)) stair.push(next)
      return stair
    })
}

function outlineOf({ part, props }: Standing, flights: readonly StandingFlight[]): Point[] {
  if (isFlight(part)) return isCutFlight(props as FlightProps) ? hatchOutline(props as FlightProps) : []
  // A landing may name its flight by either identifier. If the flight isn't among those given, the
  // outline is worked out without it.
  const [name] = props.connectIds
  const flight = name ? flights.find(({ part: { id, cid } }) => id === name || cid === name) : undefined
  return panelOutline(props as PanelProps, flight?.props)
}

/**
 * Every part gets an entry, with empty rails at first, so callers can compare parts that have
 * none.
 */
function shapesOf(parts: readonly Standing[]): Map<Part, Shape> {
  const flights = parts.filter(isStandingFlight)
  const shapes = new Map(
    parts.map((one) => {
      const outline = outlineOf(one, flights).map((point) => rotateVector(point, toRadian(one.rotate)))
      return [one.part, { posts: [], armrests: [], outline } as Shape] as const
    }),
  )
  for (const stair of climbed(flights)) {
    // The lowest flight decides on the railing for the whole stair. Rails are computed over all
    // its flights together, and entry i of the result belongs to flight i.
    const [{ props: params, rotate }] = stair
    if (!params.railing || params.railing === RailingType.NONE) continue
    const own = stair.map(({ props }) => props)
    const [posts, armrests] = [RailingUtil.getRailings(params, own), RailingUtil.getArmrests(params, own)]
    const turned = (lines: readonly Segment[] = []) =>
      lines.map((line) => line.map((point) => rotateVector(point, toRadian(rotate))) as Segment)
    for (const [i, { part }] of stair.entries())
      Object.assign(shapes.get(part) as Shape, { posts: turned(posts[i]), armrests: turned(armrests[i]) })
  }
  return shapes
}

const edgesOf = (outline: readonly Point[]) =>
  segmentsAlong(outline).map(([{ x: x1, y: y1 }, { x: x2, y: y2 }]) => ({
    typeName: ObjectNameEnum.Line,
    x1,
    y1,
    x2,
    y2,
  }))

/** Of a straight edge, or of all edges of a polyline. */
const startsOf = ({ x1: x, y1: y, dataArray }: LoopRecord): Point[] =>
  dataArray ? (dataArray as PolylineItem[]).map(({ startPoint }) => startPoint) : [{ x, y }]

/**
 * Exact, unlike the search in the drawing: both sides are computed by the same code, so an
 * unchanged part gives equal text.
 */
const isSame = (a: unknown, b: unknown): boolean => JSON.stringify(a) === JSON.stringify(b)

export class Attachments {
  constructor(
    private readonly parts: readonly Part[],
    private readonly changes?: PendingChanges,
  ) {}

  /** Those of the whole stair to which a flight belongs. */
  of(flight: Flight): DbEntity[] {
    const now = this.parts.flatMap((part) => standing(part, part.attrs))
    const stair = climbed(now.filter(isStandingFlight)).find((flights) => flights.some(({ part }) => part === flight))
    // Landings may name a flight by id or cid, so both are collected.
    const names = new Set(stair?.flatMap(({ part: { id, cid } }) => [id, cid]))
    const landings = now.filter(({ part, props }) => isPanel(part) && names.has(props.connectIds[0] ?? ''))
    return [...shapesOf([...(stair ?? []), ...landings])].flatMap(([part, { posts, armrests, outline }]) => [
      ...[...posts, ...armrests].flatMap((line) => this.lineAt(part, line) ?? []),
      ...this.hatchAt(part, outline),
    ])
  }

  /** Whatever lay where the parts had it before the step lies where they have it now. */
  follow(): void {
    const { parts, changes } = this
    if (!changes) return
    // Destroyed parts count in the former state, because the rails were computed over the stair
    // that included them. They are absent from the present state, so their own rails and hatches
    // are left alone.
    const before = shapesOf(parts.flatMap((part) => standing(part, part.originAttrs)))
    const now = shapesOf(parts.filter((part) => !part.isDestroyed()).flatMap((part) => standing(part, part.attrs)))
    for (const [part, old] of before) {
      const next = now.get(part)
      if (!next) continue
      for (const key of ['posts', 'armrests'] as const)
        if (!isSame(old[key], next[key])) this.fitLines(changes, part, old[key], next[key])
      if (!isSame(old.outline, next.outline))
        for (const hatch of this.hatchAt(part, old.outline)) this.fitHatch(changes, hatch, next.outline)
    }
  }

  /**
   * Candidates must share the parent of the part and be neither locked nor destroyed; the callers
   * then compare the exact points.
   */
  private near(part: Part, points: readonly Point[], typeName: string): DbEntity[] {
    const { drawing, parentId } = part
    const { updateItems, destroyItems } = this.changes ?? {}
    return drawing.searchEntities(expandBbox(getBboxFromPoints(points), NEAR)).filter((one) => {
      if (one.typeName !== typeName || one.parentId !== parentId || one.locked || one.isDestroyed()) return false
      // What the step itself moves goes its own way.
      return !updateItems?.has(one.cid) && !destroyItems?.has(one.cid)
    })
  }
  private lineAt(part: Part, line: Segment): DbEntity | undefined {
    return this.near(part, line, ObjectNameEnum.Line).find(({ attrs: { x1, y1, x2, y2 } }) => {
      const ends = [
        { x: x1, y: y1 },
        { x: x2, y: y2 },
      ]
      // The direction counts: a line drawn from the far end to the near one doesn't match.
      return ends.every((end, i) => samePoint(end, line[i], NEAR))
    })
  }
  private hatchAt(part: Part, outline: readonly Point[]): DbEntity[] {
    if (!outline.length) return []
    return this.near(part, outline, ObjectNameEnum.Hatch).filter(({ attrs }) => {
      const loops = parseLoops(attrs.pathGraphics) ?? []
      // Only a hatch with a single loop qualifies. Its corners may start anywhere and run either
      // way round, but their number must equal that of the outline.
      const corners = loops.length === 1 ? loops[0].flatMap(startsOf) : []
      const isCorner = (point: Point) => corners.some((corner) => samePoint(corner, point, NEAR))
      return corners.length === outline.length && outline.every(isCorner)
    })
  }

  private fitLines(changes: PendingChanges, part: Part, old: readonly Segment[], next: readonly Segment[]): void {
    // All lines are looked up before any is moved; otherwise one already in its new place could be
    // taken for the next old one.
    const lines = old.map((line) => this.lineAt(part, line))
    const [pattern] = lines.flatMap((line) => line ?? [])
    // If none of the old lines is there, nobody has drawn these rails, and none are added.
    if (!pattern) return
    // Further lines copy the look of the first one found, but not its identity.
    const { id: _id, cid: _cid, last_update: _stamp, ...look } = pattern.attrs
    for (const [i, [{ x: x1, y: y1 }, { x: x2, y: y2 }]] of next.entries()) {
      const line = lines[i]
      if (line) {
        line.replaceAttrs({ ...line.attrs, x1, y1, x2, y2 })
        changes.updateEntity(line)
      } else if (i >= old.length) {
        // Reached only beyond the old count. Had there been three posts with the second missing
        // and five now, the first and third move, the second stays missing, and the fourth and
        // fifth are created.
        const more = { ...look, x1, y1, x2, y2 }
        changes.newEntityByDbModel(part.drawing.createNormalEntity(pattern.typeName, more))
      }
    }
    for (const line of lines.slice(next.length)) if (line) changes.destroyEntity(line)
  }
  private fitHatch(changes: PendingChanges, hatch: DbEntity, outline: readonly Point[]): void {
    // Happens when a flight is no longer cut, for instance. Otherwise the hatch keeps its look and
    // gets the new outline as its only loop.
    if (!outline.length) {
      changes.destroyEntity(hatch)
      return
    }
    hatch.replaceAttrs({ ...hatch.attrs, pathGraphics: JSON.stringify([edgesOf(outline)]) })
    changes.updateEntity(hatch)
  }
}
