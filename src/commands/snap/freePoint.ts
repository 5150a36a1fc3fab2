/*
 * Settles where the pointer snaps by trying tracked guide lines, polar directions and last the
 * grid. `find` collects the guides first, then either holds the point to the ortho axis or lets it
 * follow a guide within `tol`. Both ways end in drawing the followed lines with their text or in
 * hiding them, so nothing stays on the screen from the pointer's last place.
 */
import { OsnapEnum } from '#database/core/objects/enums.ts'
import type { SnapAnswer } from '#editor/ports.ts'
import type { Point } from '#geometry/base/types.ts'
import type { ViewHost } from '../framework/host.ts'
import type { NearModel } from './candidates.ts'
import { type Axis, findGridSnap, orthoAxis, orthoPos } from './constraints.ts'
import { GuidePreview } from './guidePreview.ts'
import { crossGuides, followGuides, type GuideLine, GuideMark, type GuideSnap } from './guides.ts'
import { guideText } from './guideText.ts'
import type { ActiveKinds } from './kinds.ts'
import type { SnapMark } from './marks.ts'
import type { PolarTracking } from './polar.ts'
import type { SnapInfo } from '../framework/input/inputPort.ts'
import type { TempTracking } from './tracking.ts'

export interface FreeQuestion {
  pos: Point
  /**
   * Pixels per drawing unit, needed here only to draw the guides; `tol` is already in drawing
   * units.
   */
  scale: number
  tol: number
  startPos: readonly Point[]
  actionType?: string
  /** Whether the fixed directions from the last point count. */
  isPolar: boolean
  /** Whether the point stays on an axis through the last one. */
  isOrtho: boolean
  near: readonly NearModel[]
}

/** The coordinate that stays as it is along a guide line. */
const fixedBy: Partial<Record<GuideMark, Axis>> = { [GuideMark.hLine]: 'y', [GuideMark.vLine]: 'x' }

/** The point that the pointer stands for where no entity has one: on an axis, a guide line or the grid. */
export class FreePoint {
  private readonly preview: GuidePreview

  constructor(
    private readonly view: ViewHost,
    private readonly kinds: ActiveKinds,
    private readonly tracking: TempTracking,
    private readonly polar: PolarTracking,
    private readonly mark: SnapMark,
    private readonly info?: SnapInfo,
  ) {
    this.preview = new GuidePreview(view.drawing)
  }

  private get settings() {
    return this.view.editor.systemSetting.snapSetting
  }

  find(question: FreeQuestion): SnapAnswer {
    const { pos, tol, startPos, actionType, isPolar, isOrtho } = question
    // Collected before the ortho branch, because the call also hands the entities near the pointer
    // to parallel tracking, and both branches use the lines.
    const guides = this.guides(question)
    if (startPos.length && isOrtho) return this.onAxis(question, guides)
    const polar = isPolar && this.polar.getPolarAuxiliaryLines(false, actionType, startPos, tol, pos)
    const followed = followGuides(polar ? [...guides, polar] : guides, pos, tol)
    if (followed) return this.follow(followed, question)
    this.hide()
    return this.onGrid(pos)
  }

  private guides({ pos, tol, startPos, near }: FreeQuestion): GuideLine[] {
    const { tracking, view } = this
    const base = startPos.at(-1)
    // Comes before the `hasGuides` check, so that a parallel added now can count in the same call.
    if (base && this.kinds.list.includes(OsnapEnum.parallelPoint)) tracking.addParallelObj(near, pos, tol, base)
    if (!tracking.hasGuides) return []
    return [
      ...(this.settings.osnapTrack.isActive ? tracking.axisGuides(view.coordinate) : []),
      ...(base ? tracking.parallelGuides(base) : []),
      ...tracking.getExtensions(pos, tol, near),
    ]
  }

  /** Nothing takes the point off the axis; a guide line may say where on it. */
  private onAxis(question: FreeQuestion, guides: readonly GuideLine[]): SnapAnswer {
    const { pos, startPos, tol } = question
    const { coordinate } = this.view
    const snapPos = orthoPos(pos, startPos, coordinate)
    // On the axis a guide counts only through its crossing. From (50, 20) with the pointer at
    // (306, 60) the axis point is (306, 20); an upright guide at x = 300 moves it to (300, 20) if
    // `tol` is 10.
    const crossing = crossGuides(guides, startPos[0], snapPos, tol)
    if (crossing) return this.follow(crossing, question)
    this.hide()
    return this.onGrid(snapPos, orthoAxis(pos, startPos[0], coordinate))
  }

  private follow({ snapPos, lines, isCrossing }: GuideSnap, { pos, scale }: FreeQuestion): SnapAnswer {
    const { view, polar } = this
    const { drawing, editor, coordinate } = view
    const [{ mark }] = lines
    this.preview.show(lines, snapPos, scale)
    // The first line decides: unless it is polar, angles count from the current axes even in
    // relative mode.
    const isRelative = polar.isRelative && mark === GuideMark.polar
    const base = isRelative ? polar.baseAngle : coordinate.currentAngle
    this.info?.update(guideText(lines, snapPos, { drawing, intl: editor.intl, base, isRelative }), pos)
    // Level and upright guides leave one coordinate free for the grid, while other guides keep
    // their exact point. `kind` follows the spread so that it replaces 'grid'.
    if (!isCrossing) return { ...(fixedBy[mark] ? this.onGrid(snapPos, fixedBy[mark]) : { snapPos }), kind: mark }
    this.mark.show(OsnapEnum.guidesIntersection, snapPos)
    return { snapPos, kind: OsnapEnum.guidesIntersection }
  }

  /** `skip` is the coordinate that something else has fixed. */
  private onGrid(pos: Point, skip?: Axis): SnapAnswer {
    // With steps of 50 and `skip` 'y', (163, 110) becomes (150, 110).
    const { isActive, catchSpace } = this.settings.grid
    if (!isActive) return { snapPos: pos }
    return { snapPos: findGridSnap(pos, catchSpace, this.view.coordinate, skip), kind: 'grid' }
  }

  /**
   * Leaves the mark of a crossing in place; that is up to whoever shares `mark`.
   */
  hide(): void {
    this.preview.hide()
    this.info?.reset()
  }
}
