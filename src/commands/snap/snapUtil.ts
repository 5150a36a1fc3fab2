/*
 * Turns a pointer position into the point it stands for and remembers the answer. `getPos` packs
 * position, scale and settings into a question; a new question goes through `solve`, which gathers
 * near entities, tries an object snap and otherwise falls back to the free point with its guide
 * lines. The remembered answer in `last` is shared state, so methods that alter what it depends on
 * call `forget`. A click then clears the marks and the kinds set for one point, and prepares
 * tangent, polar and tracking state for the next.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { IconEnum, OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import type { SnapAnswer, SnapOptions } from '#editor/ports.ts'
import { DbBaseBlockEntity } from '#database/entities/block/blockEntity.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, pointTowards, samePoint } from '#geometry/base/vec.ts'
import { linesCrossing } from '#geometry/line/lineMath.ts'
import type { NearGrip, SnapHost, ViewHost } from '../framework/host.ts'
import { filterSnapModels, getNearModels, type NearModel } from './candidates.ts'
import { chooseSnap } from './choice.ts'
import { type Axis, findGridSnap, orthoPos } from './constraints.ts'
import type { SnapCandidate } from './finders.ts'
import type { SnapInfo } from '../framework/input/inputPort.ts'
import { FreePoint } from './freePoint.ts'
import { Intersections } from './intersections.ts'
import { ActiveKinds, isClick } from './kinds.ts'
import { MarkList, SnapMark } from './marks.ts'
import { PolarTracking } from './polar.ts'
import { segmentAt } from './segmentAt.ts'
import { TangentStart } from './tangentStart.ts'
import { TempTracking } from './tracking.ts'

/** From the pointer, in pixels. */
const SNAP_RANGE = 10
const MAX_CENTER_MARKS = 6

/** Points from which guide lines run when the pointer rests there. */
const tracked = new Set<OsnapKind>([
  OsnapEnum.point,
  OsnapEnum.end,
  OsnapEnum.mid,
  OsnapEnum.center,
  OsnapEnum.quadrant,
  OsnapEnum.insert,
  OsnapEnum.intersection,
])

/**
 * All that `solve` needs for one answer. `switches` also carries `isPolar` and `isOrtho`, so
 * comparing that one number covers both.
 */
interface Question {
  pos: Point
  scale: number
  startPos: readonly Point[]
  excluded: readonly DbEntity[]
  actionType?: string
  kinds: readonly OsnapKind[]
  isPolar: boolean
  isOrtho: boolean
  /** What else is switched on, a bit for each. */
  switches: number
  /** What the command tells the entities. */
  options: Readonly<Record<string, unknown>>
}

/** The point that the pointer stands for: snapped to entities, guide lines, axes or the grid. One for each view. */
export class SnapUtil implements SnapHost {
  /** An extra point to track from is being asked for; nothing holds it to the last point. */
  tempTrackActive = false
  /**
   * Entity of the current object snap. It is undefined while the point is free, and survives a
   * click so that the command can still read it.
   */
  snapModel?: DbEntity
  snapPos?: Point
  /**
   * While set, `getPos` returns it at once: no search, no marks, and no handling of clicks.
   */
  fixedPos?: Point
  activeCmdName?: string
  private readonly kinds: ActiveKinds
  private readonly mark: SnapMark
  /** Centres that the pointer has passed; those of arcs lie where no search finds them. */
  private readonly centers: MarkList<SnapCandidate>
  private readonly free: FreePoint
  private readonly tracking: TempTracking
  private readonly polar: PolarTracking
  private readonly intersections = new Intersections()
  private readonly tangentStart = new TangentStart()
  /** Previews of the running command that count as entities. */
  private readonly temp = { models: new Set<DbEntity>(), owner: undefined as unknown }
  /**
   * Undefined forces the next `getPos` to solve again, even for an unmoved pointer.
   */
  private last?: { question: Question; answer: SnapAnswer }

  constructor(
    readonly view: ViewHost,
    info?: SnapInfo,
  ) {
    const { drawing } = view
    // A function rather than a value, so that settings are read at the time of use.
    const settings = () => view.editor.systemSetting.snapSetting
    this.kinds = new ActiveKinds(settings)
    this.mark = new SnapMark(drawing)
    this.centers = new MarkList(drawing, MAX_CENTER_MARKS)
    // Tracking adds points from a timer while the pointer rests. The question is then unchanged,
    // so without this callback the old answer, lacking the new guide lines, would be given again.
    this.tracking = new TempTracking(drawing, () => this.forget())
    this.polar = new PolarTracking(
      () => settings().polar,
      () => view.coordinate.currentAngle,
    )
    this.free = new FreePoint(view, this.kinds, this.tracking, this.polar, this.mark, info)
    this.followDrawing()
  }

  /** An answer holds until something that it may rest on changes. */
  private followDrawing(): void {
    const { events } = this.view.drawing
    const drop = (changed: DbEntity | DbEntity[]) => {
      // Entities of another status, such as previews, count only if they were added to
      // `temp.models`; otherwise a command redrawing its preview would discard the answer each
      // time.
      const matters = (entity: DbEntity) => entity.status === 'normal' || this.temp.models.has(entity)
      if (this.last && (Array.isArray(changed) ? changed.some(matters) : matters(changed))) this.forget()
    }
    events.onAddEntity.addEventListener(drop)
    events.onUpdateEntity.addEventListener(drop)
    events.onRerenderEntity.addEventListener(() => this.forget())
    events.onDestroyEntity.addEventListener((gone) => {
      // Has to run before the deletion below, because `drop` looks in `temp.models` to see whether
      // a preview matters.
      drop(gone)
      for (const entity of gone) this.temp.models.delete(entity)
    })
  }

  private forget(): void {
    this.last = undefined
  }

  // ----- what commands set -----

  addModelsToSnap(models: DbEntity | DbEntity[]): void {
    this.dropForeignModels()
    for (const model of [models].flat()) this.temp.models.add(model)
    this.forget()
  }
  /** Those of an earlier command. */
  private dropForeignModels(): void {
    const { activeCmd } = this.view.editor
    // The set belongs to one command. The first use under another command empties it, so that old
    // previews are not snapped to.
    if (this.temp.owner !== activeCmd) this.temp.models.clear()
    this.temp.owner = activeCmd
  }

  enableSnapOptions(kinds: readonly string[]): void {
    this.kinds.enable(kinds)
    this.forget()
  }
  disableSnapOptions(kinds: readonly string[]): void {
    this.kinds.disable(kinds)
    this.forget()
  }
  onlyEnableSomeObjSnap(kinds: readonly string[]): void {
    this.kinds.limitTo(kinds)
    this.forget()
  }
  resetSnapOptions(): void {
    this.kinds.reset()
    this.forget()
  }
  /** The kinds for the next point alone; an empty list means none. */
  get nextKinds(): readonly OsnapKind[] | undefined {
    return this.kinds.override
  }
  set nextKinds(kinds: readonly OsnapKind[] | undefined) {
    this.kinds.override = kinds
    this.forget()
  }
  /** Entities are looked for again at the next move. */
  clearViewBbox(): void {
    this.forget()
  }

  // ----- the point -----

  /** In drawing units. */
  getTol(scale: number): number {
    // The pixel range divided by the scale: at scale 2 the 10 pixels are 5 drawing units, at scale
    // 0.5 they are 20.
    return SNAP_RANGE / scale
  }

  getPos(pos: Point, scale: number, options: SnapOptions = {}, actionType?: string): SnapAnswer {
    if (this.fixedPos) return { snapPos: this.fixedPos }
    const { startPos = [], excluded = [], isUsePolar = true, isUseOrtho = true, isOnCurve = false, ...rest } = options
    // `rest` is spread last, so a `cmd` given in the options wins over the active command name.
    const told = { cmd: this.activeCmdName, ...rest }
    const { kinds } = this
    // On a curve both polar and ortho are off, since either could pull the point away from the
    // curve.
    const isPolar = kinds.polar && isUsePolar && !isOnCurve
    const isOrtho = kinds.ortho && isUseOrtho && !isOnCurve
    const switches = this.switches(isPolar, isOrtho)
    const list = isOnCurve ? kinds.listOnCurve : kinds.list
    const about = { pos, scale, startPos, excluded, actionType }
    const question = { ...about, switches, kinds: list, isPolar, isOrtho, options: told }
    if (!this.last || !isSameQuestion(this.last.question, question)) {
      const answer = this.solve(question)
      this.last = { question, answer }
    }
    // Read out before `take`, which empties `last` by way of `resetSnapStatus`.
    const { answer } = this.last
    if (isClick(actionType)) this.take(answer, question)
    return answer
  }

  private switches(isPolar: boolean, isOrtho: boolean): number {
    const { osnapTrack, grid } = this.view.editor.systemSetting.snapSetting
    const all = [this.tempTrackActive, osnapTrack.isActive, grid.isActive, isOrtho, isPolar]
    // Builds a binary number, first entry highest: with only tracking and ortho on, the steps are
    // 0, 1, 2, 5, 10.
    return all.reduce((bits, isOn) => 2 * bits + Number(isOn), 0)
  }

  /** The point was clicked: what led to it has done its work. */
  private take({ snapPos, kind }: SnapAnswer, { startPos, actionType }: Question): void {
    // Kept aside because `resetSnapStatus` clears the field; it is put back two steps later.
    const { snapModel } = this
    this.kinds.override = undefined
    this.resetSnapStatus()
    this.snapModel = snapModel
    // A click that sets an extra tracking point is not a point of the command, so the tangent
    // start, polar state and tracked points stay as they are.
    if (this.tempTrackActive) return
    // Done for the first point alone, as `getTangentPoint` needs the start when the second one
    // comes. A first point of another kind passes undefined and so drops an earlier curve.
    if (!startPos.length) this.tangentStart.begin(kind === OsnapEnum.tangentPoint ? snapModel : undefined, snapPos)
    this.polar.updateRelativePolar(snapPos, actionType, snapModel && segmentAt(snapModel, snapPos))
    this.clearTracking()
  }

  private solve(question: Question): SnapAnswer {
    const { pos, scale, startPos, actionType, isPolar, isOrtho } = question
    const tol = this.getTol(scale)
    // Comes first, so that a point the pointer has left by more than the tolerance is no longer
    // waiting to be tracked.
    this.tracking.clearTempTrackTimer(pos, tol)
    const near = this.findNear(question, tol)
    const found = this.findObjectSnap(near, question, tol)
    // Ortho can restrict a snap only when there is a start point to run the axis from. If `onAxis`
    // rejects the snap, the free point is looked for instead.
    const snap = found && startPos.length && isOrtho ? this.onAxis(found, question, tol) : found
    if (snap) {
      this.free.hide()
      return this.showObjectSnap(snap, near, question)
    }
    this.mark.hide()
    this.snapModel = undefined
    // Without an object snap, the insertion point of a near block can still become a tracked
    // point.
    this.trackPlace(near, pos, tol)
    // With no start point, the extra tracking point is free of the last one.
    const from = this.tempTrackActive ? [] : startPos
    return this.free.find({ pos, scale, tol, near, actionType, isPolar, isOrtho, startPos: from })
  }

  /** What the user hasn't asked for doesn't lead away from the axis of Ortho: it counts where that crosses the curve. */
  private onAxis(snap: SnapCandidate, { pos, startPos }: Question, tol: number): SnapCandidate | undefined {
    const { grade, model, snapMode, snapPos } = snap
    if (grade === -1) return undefined
    // These snaps are kept as found, even when they lie off the axis.
    if (grade === 1 || !this.kinds.isOfCommand(snapMode)) return snap
    const stretch = model && segmentAt(model, snapPos)
    const crossing = stretch && linesCrossing(startPos[0], this.orthoPos(pos, startPos), ...stretch)
    // The crossing may lie up to twice the tolerance from the pointer: with a tolerance of 5, one
    // 9 away is taken and one 10 away is not. A missing model, stretch or crossing also ends in
    // undefined.
    return crossing && distance(crossing, pos) < 2 * tol ? { ...snap, snapPos: crossing } : undefined
  }

  // ----- entities -----

  private findNear({ pos, excluded, options, kinds }: Question, tol: number): NearModel[] {
    const { view } = this
    // With no kinds there is nothing to snap to, so the search is spared.
    if (!kinds.length) return []
    // Repeated here because a new command may ask for points without ever adding models of its
    // own.
    this.dropForeignModels()
    const extra = [...this.temp.models]
    const models = filterSnapModels(view.drawing, pos, tol, { view: view.viewBbox, extra, excluded })
    return getNearModels(models, pos, tol, options)
  }

  private findObjectSnap(near: readonly NearModel[], { pos, startPos, options, kinds }: Question, tol: number) {
    const others: SnapCandidate[] = []
    // The stored distance dates from when the centre was marked, so it is measured again from the
    // present position.
    if (kinds.includes(OsnapEnum.center))
      for (const center of this.centers.values) others.push({ ...center, distance: distance(center.snapPos, pos) })
    if (kinds.includes(OsnapEnum.intersection)) {
      // Crossings are sought among the entities that the pointer touches, not among all that are
      // near.
      const touched = near.flatMap((one) => (one.touched ? one.targets : []))
      const crossing = this.intersections.getIntersectSnap(touched, pos, tol)
      if (crossing) others.push(crossing)
    }
    // The tangent offer is for the first point of a line; with a start point given,
    // `firstTangentModel` below carries the earlier choice into the search.
    const isFirstOfLine = !startPos.length && this.activeCmdName === 'drawLine'
    const tangent = isFirstOfLine ? this.tangentStart.offer(kinds, near) : undefined
    if (tangent) others.push(tangent)
    const query = { pos, tol, startPos, options, firstTangentModel: this.tangentStart.model }
    return chooseSnap(near, query, { kinds, isChosen: this.kinds.isChosen, others })
  }

  /** Where a line really begins that was started as a tangent, now that its other end is known. */
  getTangentPoint([start, end]: readonly [Point, Point]): Point | undefined {
    return this.tangentStart.getTangentPoint(start, end, this.snapModel)
  }

  private showObjectSnap(snap: SnapCandidate, near: readonly NearModel[], { pos, scale }: Question): SnapAnswer {
    const { snapPos, snapMode, model } = snap
    const tol = this.getTol(scale)
    this.mark.show(snapMode, snapPos)
    this.snapModel = model
    // A centre beyond the tolerance means that the pointer is elsewhere, as on the rim, so the
    // centre is marked to stay reachable. Otherwise a near block's own place goes first, and the
    // snap point itself is tracked only if there is none.
    if (snapMode === OsnapEnum.center && snap.distance > tol) this.centers.add(IconEnum.centerTrackPoint, snapPos, snap)
    else if (!this.trackPlace(near, pos, tol) && this.isTracking && tracked.has(snapMode))
      this.tracking.hover(snap, near)
    return { snapPos, minDist: snap.distance, model, kind: snapMode }
  }

  // ----- corrections alone -----

  /** Those that the pointer touches. */
  getNearModels(pos: Point, models: readonly DbEntity[]): DbEntity[] {
    // Callers give no scale here, so it is calculated from the transform of the active viewport.
    const tol = this.getTol(Matrix.calcScaleValue(this.view.getTransformInActiveViewport()))
    return getNearModels(models, pos, tol).flatMap(({ model, touched }) => (touched ? model : []))
  }
  orthoPos(pos: Point, startPos: readonly Point[]): Point {
    return orthoPos(pos, startPos, this.view.coordinate)
  }
  findGridSnap(pos: Point, skip?: Axis): Point {
    const { catchSpace } = this.view.editor.systemSetting.snapSetting.grid
    return findGridSnap(pos, catchSpace, this.view.coordinate, skip)
  }
  /** The shown grip nearest to the place, with its entity. */
  getNearGripPointInfo(pos: Point): NearGrip | undefined {
    const { drawing } = this.view
    const { gripPointMap } = drawing.selectSet
    const found = this.view.getSelectUtil().selectGripPoints(pos, undefined, gripPointMap)
    if (!found) return undefined
    const { modelId, icon } = found
    const index = gripPointMap.get(modelId)?.indexOf(icon) ?? 0
    // The position is copied, so changing the result does not move the icon.
    return { entity: drawing.getObject(modelId), index, gripPoint: { ...icon.position } }
  }

  // ----- tracking -----

  private get isTracking(): boolean {
    const { osnapTrack } = this.view.editor.systemSetting.snapSetting
    // Extensions are drawn from tracked points, so that kind needs tracking even when the tracking
    // setting is off.
    return osnapTrack.isActive || this.kinds.list.includes(OsnapEnum.extensionPoint)
  }

  /**
   * From an object such as a vent or a cabinet lines run from its own place, and not from some inner line of its picture:
   * what is placed beside it is to be level with it.
   */
  private trackPlace(near: readonly NearModel[], pos: Point, tol: number): boolean {
    if (!this.isTracking) return false
    const places = near.flatMap(({ model }) =>
      model instanceof DbBaseBlockEntity ? model.getOsnapPoints(OsnapEnum.insert, pos, tol) : [],
    )
    const [nearest] = places.sort((a, b) => distance(a.snapPos, pos) - distance(b.snapPos, pos))
    // False lets `showObjectSnap` track the snap point instead. It covers both no block nearby and
    // an insertion point out of range.
    if (!nearest || distance(nearest.snapPos, pos) > tol) return false
    this.tracking.hover({ snapPos: nearest.snapPos, distance: 0, snapMode: OsnapEnum.insert }, near)
    return true
  }

  addTemporaryTrackingPoint(point: Point): void {
    this.tracking.addTemporaryTrackingPoint(point)
  }
  /** A typed point, or one at a typed distance from the last point towards the pointer. */
  newTrackPointByPoint(input: string, lastPos: Point = { x: 0, y: 0 }, mousePos?: Point): Point | undefined {
    const { type, value } = this.view.editor.inputViewController.getInputObject(input)
    // A typed number needs `mousePos` for its direction: from (0, 0) with the pointer at (50, 0),
    // 20 gives (20, 0). Other input adds nothing and returns undefined.
    const point = type === 'point' ? value : type === 'number' && mousePos && pointTowards(lastPos, mousePos, value)
    if (point) this.addTemporaryTrackingPoint(point)
    return point || undefined
  }
  destroyTempTrackPoints(): void {
    this.tracking.destroyTempTrackPoints()
    // The remembered answer may lie on a guide line that has just gone.
    this.forget()
  }

  // ----- state -----

  /** Everything that stands on the screen for this move. */
  resetSnapStatus(): void {
    this.mark.hide()
    this.free.hide()
    this.snapModel = undefined
    this.forget()
  }
  private clearTracking(): void {
    this.tracking.destroyTempTrackPoints()
    this.centers.clear()
  }
  /**
   * Goes further than `resetSnapStatus`: it also ends tracking, centre marks, polar history, a
   * tangent start and the kinds for the next point. Enabled kinds, added models and `fixedPos`
   * remain.
   */
  cleanupAllSnapStatus(): void {
    this.resetSnapStatus()
    this.clearTracking()
    this.polar.polarLastPoints = []
    this.tangentStart.begin()
    this.kinds.override = undefined
  }
  destroy(): void {
    this.cleanupAllSnapStatus()
    this.free.hide()
  }
}

/**
 * Positions must match exactly, and `kinds` is compared by reference, so a new array with equal
 * contents counts as a change. The lengths are compared because `every` looks no further than the
 * first list: an empty one would match anything.
 */
const isSameQuestion = (a: Question, b: Question): boolean =>
  a.pos.x === b.pos.x &&
  a.pos.y === b.pos.y &&
  a.scale === b.scale &&
  a.switches === b.switches &&
  a.kinds === b.kinds &&
  a.startPos.length === b.startPos.length &&
  a.startPos.every((p, i) => samePoint(p, b.startPos[i], 0)) &&
  a.excluded.length === b.excluded.length &&
  a.excluded.every((entity, i) => entity === b.excluded[i])
