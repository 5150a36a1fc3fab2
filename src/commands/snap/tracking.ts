import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, OsnapPoint } from '#database/core/objects/entity.ts'
import { IconEnum, OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import type { CoordinateService } from '#editor/ports.ts'
import type { ParallelReference } from '#database/entities/base/snapResults.ts'
import { itemCenter } from '#geometry/polyline/segments.ts'
import type { ArcRecord, EllipseArcRecord, Point, PolylineItem } from '#geometry/base/types.ts'
import { cross, distance, samePoint, side, sub, unit } from '#geometry/base/vec.ts'
import type { NearModel } from './candidates.ts'
import type { SnapCandidate } from './finders.ts'
import { type GuideLine, GuideMark, unitVector } from './guides.ts'
import { MarkList } from './marks.ts'

/** How long the pointer has to rest on a point, in milliseconds, until lines run from it. */
const HOVER_DELAY = 300
const MAX_TRACK_POINTS = 6
/** Directions whose unit vectors span less than this are parallel. */
const PARALLEL_TOL = 1e-6

export interface TrackPoint {
  snapPos: Point
  snapMode: OsnapKind
  /** Entities that end there, and may be drawn out. */
  connectModels: readonly DbEntity[]
}

type WithParallel = DbEntity & { getParallelPoint?(pos: Point, tol: number): ParallelReference | undefined }

/** Points from which guide lines run, and directions that can be repeated. */
export class TempTracking {
  private readonly points: MarkList<TrackPoint>
  private readonly parallelObjs: MarkList<ParallelReference>
  private timer?: ReturnType<typeof setTimeout>
  /** What will be tracked when the pointer rests on it long enough. */
  private pending?: { place: Point; since: number; run(): void }

  constructor(
    drawing: DbDrawing,
    /** Guide lines are there that were not there when the pointer last moved. */
    private readonly changed: () => void,
  ) {
    this.points = new MarkList(drawing, MAX_TRACK_POINTS)
    this.parallelObjs = new MarkList(drawing, MAX_TRACK_POINTS)
  }

  get hasGuides(): boolean {
    return this.points.size + this.parallelObjs.size > 0
  }
  get tempTrackData(): readonly TrackPoint[] {
    return this.points.values
  }

  addTemporaryTrackingPoint(snapPos: Point): void {
    this.track({ snapPos, snapMode: OsnapEnum.end, connectModels: [] })
  }

  private track(point: TrackPoint): void {
    if (this.points.add(IconEnum.tempTracking, point.snapPos, point)) this.changed()
  }

  private after(place: Point, run: () => void): void {
    if (this.pending && samePoint(this.pending.place, place)) return
    this.pending = { place, since: performance.now(), run }
    // A timer for every point that the pointer passes would cost more than finding it.
    this.timer ??= setTimeout(() => this.rested(), HOVER_DELAY)
  }
  private rested(): void {
    const { pending } = this
    this.timer = undefined
    const left = pending ? pending.since + HOVER_DELAY - performance.now() : 0
    if (left > 0) this.timer = setTimeout(() => this.rested(), left)
    else pending?.run()
  }

  /** The pointer is on a snap point. */
  hover({ snapPos, snapMode }: SnapCandidate, near: readonly NearModel[]): void {
    this.after(snapPos, () => {
      const connectModels = snapMode === OsnapEnum.end ? this.connectedAt(snapPos, near) : []
      this.track({ snapPos, snapMode, connectModels })
    })
  }

  private connectedAt(end: Point, near: readonly NearModel[]): DbEntity[] {
    return near
      .flatMap(({ targets }) => targets)
      .filter((entity) => entity.getEndPoints().some((p) => samePoint(p, end, DEFAULT_TOL)))
  }

  /** The pointer is on a line, whose direction may be wanted from the point `currPos`. */
  addParallelObj(near: readonly NearModel[], pos: Point, tol: number, currPos: Point): void {
    if (distance(currPos, pos) <= tol) return
    for (const { targets } of near)
      for (const target of targets) {
        const found = (target as WithParallel).getParallelPoint?.(pos, tol)
        if (!found || !this.isAddParallelObj(found)) continue
        this.after(found.snapPos, () => {
          if (this.parallelObjs.add(IconEnum.parallePointSnap, found.snapPos, found)) this.changed()
        })
        return
      }
  }

  /** Each direction once. */
  private isAddParallelObj({ start, end }: ParallelReference): boolean {
    if (samePoint(start, end)) return false
    const v = unit(sub(end, start))
    return !this.parallelObjs.values.some(
      (known) => Math.abs(cross(v, unit(sub(known.end, known.start)))) < PARALLEL_TOL,
    )
  }

  /** Forgets the point that the pointer has left. */
  clearTempTrackTimer(pos: Point, tol: number): void {
    if (this.pending && distance(this.pending.place, pos) > tol) this.pending = undefined
  }

  destroyTempTrackPoints(): void {
    clearTimeout(this.timer)
    this.timer = undefined
    this.pending = undefined
    this.points.clear()
    this.parallelObjs.clear()
  }

  // ----- guide lines -----

  /** Along the user's axes through every tracked point. */
  axisGuides(system: CoordinateService): GuideLine[] {
    const { x, y } = unitVector(system.currentAngle)
    return this.tempTrackData.flatMap(({ snapPos: start, snapMode: of }): GuideLine[] => [
      { start, v: { x, y }, mark: GuideMark.hLine, of },
      { start, v: { x: -y, y: x }, mark: GuideMark.vLine, of },
    ])
  }

  parallelGuides(from: Point): GuideLine[] {
    return this.parallelObjs.values.map(({ start, end }) => ({
      start: from,
      v: sub(end, start),
      mark: GuideMark.parallel,
    }))
  }

  /** Lines and arcs drawn out beyond their tracked ends. `near` are those on which the pointer is still. */
  getExtensions(pos: Point, tol: number, near: readonly NearModel[]): GuideLine[] {
    const touched = new Set(near.flatMap(({ touched, targets }) => (touched ? targets : [])))
    return this.tempTrackData.flatMap(({ snapPos: from, snapMode: of, connectModels }) =>
      connectModels.flatMap((model): GuideLine[] => {
        const found = touched.has(model) ? undefined : model.getExtensionWithStartPoints(pos, tol, [from])
        if (!found) return []
        const { snapPos } = found
        const shown = drawnOut(model, found, from)
        const curve = shown && { snapPos, shown }
        return [{ start: from, v: sub(snapPos, from), mark: GuideMark.extension, of, curve }]
      }),
    )
  }
}

/** The piece of an arc between its end and the pointer, the short way. Nothing for what is drawn out straight. */
function drawnOut(model: DbEntity, { snapPos: end, dataItem }: OsnapPoint, start: Point) {
  const item = dataItem as PolylineItem | undefined
  const { typeName } = model
  if (typeName === ObjectNameEnum.Line || item?.type === 'line') return undefined
  const center = item?.type === 'arc' ? itemCenter(item) : (model.center() as Point)
  const isSweep = side(center, start, end) < 0
  const { radius, rx, ry, angle } = { ...model.attrs, ...item } as Partial<ArcRecord & EllipseArcRecord>
  const shape = typeName === ObjectNameEnum.EllipseArc ? { rx, ry, angle } : { radius }
  const shownAs = typeName === ObjectNameEnum.EllipseArc ? typeName : ObjectNameEnum.Arc
  return { typeName: shownAs, start, end, isLargeArc: false, isSweep, ...shape }
}
