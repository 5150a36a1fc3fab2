/*
 * Adds leaders to a multileader, or deletes chosen ones. Both jigs share a base that works in two
 * phases: as long as target is unset, a step selects the multileader, and after that steps belong
 * to the change itself. A jig does not touch the entity; it ends with the complete new leaders,
 * and the command's onEnd commits them. After an addition the command restarts with the same
 * multileader, so the next leader can follow at once.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { equal } from '#common/objects.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { type DbMLeader, isDbMLeader } from '#database/entities/mleader/mleader.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges } from '../framework/commitChanges.ts'
import { InputMode } from '../framework/input/vocabulary.ts'
import type { PreviewRecord } from '../framework/previews/previewSet.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import { keepSuited } from '../selection/suited.ts'

export interface ChangedLeaders {
  mleader: DbMLeader
  /**
   * Nested as groups, then leaders, then the points of a leader. Additions and deletions concern
   * the first group; later ones are passed on.
   */
  leaders: Point[][][]
  /** Whether the command goes on with the same multileader. */
  addMLeader: boolean
}

const PREVIEW = 'leaders'
const LEAST_POINTS = 2

/** Without leaders there is still one empty line. */
export function withoutLeaders(leaders: readonly Point[][][], indexes: ReadonlySet<number>): Point[][][] {
  // The indexes count within the first group. Removing {1} from [[a, b, c]] leaves [[a, c]].
  const left = leaders.map((group, g) => (g ? group : group.filter((_, i) => !indexes.has(i))))
  return left[0]?.length ? left : [[[]]]
}
/**
 * An empty first line is only a placeholder and gives way to the new leader: [[[]]] becomes
 * [[line]], while [[a]] becomes [[a, line]]. The arrays passed in are not changed.
 */
export function withLeader(leaders: readonly Point[][][], line: Point[]): Point[][][] {
  const [first = [], ...rest] = leaders
  return [first[0]?.length ? [...first, line] : [line, ...first.slice(1)], ...rest]
}

/** Asks for a multileader, unless the command was started on one. */
abstract class BaseChangeMLeaderJig extends BaseJig<ChangedLeaders> {
  /**
   * Unset until a multileader is known. This decides which of the two phases a step belongs to.
   */
  protected target?: DbMLeader

  /**
   * Sets up the cursor, the input and the prompt for a step of the change; it is called once
   * target is set.
   */
  protected abstract onStartChange(): void

  override onPrepare(): void {
    const { mleader, entity } = this.attrs
    const { selectSet } = this.drawing
    // A multileader passed to the command comes first, which is how a restart goes on with the
    // same one. Only without one is the selection searched.
    const given = mleader ?? entity ?? selectSet.data.find(isDbMLeader)
    if (!mleader && !entity) this.selection.leftOut = keepSuited(selectSet, isDbMLeader)
    // One that is destroyed or locked is not taken, and the command then asks for another.
    if (isDbMLeader(given) && !given.isDestroyed() && !given.locked) this.target = given
    // Has to come after the search above. Left filled, the selection would make hasPicked true
    // before anything was picked.
    selectSet.reset()
  }

  override get ableToEditLocked(): boolean {
    return false
  }
  override onStartStage(): void {
    if (this.target) {
      this.onStartChange()
      return
    }
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('cmd.select.A', { A: 'cmd.mleader.target' }))
    void this.acquireSelectionSet([], undefined, {
      isReset: true,
      filterFunction: isDbMLeader,
      maxSelectionCount: 1,
      onlySelectByClick: true,
      cancelWithoutSelection: true,
      hideSelectedGripPoints: true,
    })
  }

  /** False when there is nothing left to change: a colleague or an undo has taken it away. */
  protected get isThere(): boolean {
    // Also true while no target has been chosen, since there is nothing yet that could have gone.
    if (!this.target?.isDestroyed()) return true
    this.cancel()
    return false
  }

  /** True when the step that has just ended chose the multileader. */
  protected takeTarget(): boolean {
    // With a target already set, the step was a point or a click on a leader, and the caller goes
    // on to handle it.
    if (this.target) return false
    this.target = this.drawing.selectSet.data.find(isDbMLeader)
    // The multileader is held in target from here on, so the selection is no longer needed.
    this.drawing.selectSet.reset()
    return true
  }
  protected get hasPicked(): boolean {
    return this.drawing.selectSet.getSelectNum() > 0
  }
}

/** From the text outwards: the last point is that of the arrow. */
export class AddMLeaderJig extends BaseChangeMLeaderJig {
  /**
   * The newest point comes first: picking p1, then p2, gives [p2, p1].
   */
  private points: Point[] = []
  private next?: Point

  private get maxPoints(): number {
    const { maxLeaderSegmentsPoints } = (this.target as DbMLeader).mergeLeaderInfo().leaderStructure
    // How many points the user may pick, one fewer than the style's number. A style with 3 allows
    // 2; a missing or zero limit counts as 2 and allows 1, so the result is never below 1.
    return Math.max(maxLeaderSegmentsPoints || LEAST_POINTS, LEAST_POINTS) - 1
  }

  protected override onStartChange(): void {
    // The point picked last, from which the next one is measured; undefined before the first, when
    // a length would have no start.
    this.startPos = this.points[0]
    this.setCursor('cross')
    this.inputViewController.setInputMode(this.startPos ? InputMode.LENGTH : InputMode.INPUT)
    this.setUserInputControls({ DrawAcquireInputLine: false })
    // Counts the point about to be picked. With room for 2 points and 1 already there, the next is
    // the arrow.
    const isArrow = this.points.length + 1 >= this.maxPoints
    this.setMessage(this.text('cmd.specify.A', { A: isArrow ? 'cmd.mleader.arrow' : 'noun.point.next' }))
  }

  override onUpdate(): void {
    const { target } = this
    if (!target || !this.isThere) return
    this.next = this.acquirePoint()?.point
    const line = this.next ? [this.next, ...this.points] : this.points
    // The preview takes over the look of the multileader but not its id and cid, and shows the new
    // leader alone.
    const { id: _id, cid: _cid, ...attrs } = target.attrs
    this.setPreviewEntity(
      PREVIEW,
      line.length ? ({ ...attrs, leaders: [[line]], typeName: ObjectNameEnum.MLeader } as PreviewRecord) : undefined,
    )
  }

  override canMoveToNextStage(): boolean {
    // In the first phase the step may end as soon as something is selected.
    if (!this.target) return this.hasPicked
    const { next, points, nextPos, values } = this
    if (!next || !(nextPos || values.typed)) return false
    // A point on top of the previous one would make a segment without length, so it is refused
    // with a hint. The first point has nothing to be compared with.
    if (!points[0] || !samePoint(points[0], next)) return true
    this.setHint(this.text('tips.draw.impossible'))
    return false
  }

  override onStopStage(): void {
    // The step that chose the multileader adds no point.
    if (this.takeTarget() || !this.next) return
    this.points.unshift({ x: this.next.x, y: this.next.y })
    // Reaching the limit ends the leader without Enter.
    if (this.points.length >= this.maxPoints) this.finish()
  }
  private finish(): void {
    const mleader = this.target as DbMLeader
    // The leaders are read from the multileader now, not when the jig began, so changes made to
    // them meanwhile are kept.
    this.end({ mleader, leaders: withLeader(mleader.attrs.leaders, this.points), addMLeader: true })
  }

  /** Takes the last point back; before the first one, the leader that was added last. */
  override undo(): void {
    // Points are stored newest first, so shift removes the one picked last.
    if (this.points.length) {
      this.points.shift()
      this.resetStage()
    } else void this.editor.undo(true).then(() => this.isRunning && this.update())
  }

  /** A leader may have fewer points than its style allows. */
  override onEnterEmpty(): void {
    if (this.points.length) this.finish()
    else this.cancel()
  }
}

/** Leaders are chosen by clicks; a second one leaves them. */
export class DeleteMLeaderJig extends BaseChangeMLeaderJig {
  /** The leaders themselves: their numbers change when an undo or a colleague takes others away meanwhile. */
  private chosen: Point[][] = []
  /**
   * The leader under the pointer, found anew by onUpdate and used by the click that follows.
   */
  private hit?: Point[]

  private get lines(): Point[][] {
    return this.target?.attrs.leaders[0] ?? []
  }
  /** The present numbers of those that are still there. */
  private get indexes(): Set<number> {
    // Leaders are matched by their points, not by identity. One that is no longer there gives -1
    // and is dropped.
    const found = this.chosen.map((line) => this.lines.findIndex((one) => equal(one, line)))
    return new Set(found.filter((index) => index >= 0))
  }

  protected override onStartChange(): void {
    this.setCursor('rect')
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('cmd.select.A', { A: 'cmd.mleader.leadersToDelete' }))
  }

  override onUpdate(): void {
    const { target } = this
    if (!target || !this.isThere) return
    const point = this.acquirePoint()?.point
    // The tolerance is half the width of the selection box at this point.
    const tol = point && this.view.getSelectRect(point).width / 2
    const index = point && tol ? target.getLeadersItem(point, tol) : null
    const isNear = point && tol && target.getNearest(point, tol)
    // Set only when the pointer is near the multileader and a valid leader number was found.
    // Otherwise the hit is cleared, and canMoveToNextStage refuses the click.
    this.hit = isNear && index !== null && index >= 0 ? this.lines[index] : undefined
  }

  override canMoveToNextStage(): boolean {
    if (!this.target) return this.hasPicked
    return this.nextPos !== undefined && this.hit !== undefined
  }

  override onStopStage(): void {
    const { chosen, hit } = this
    if (this.takeTarget() || !hit) return
    const others = chosen.filter((line) => !equal(line, hit))
    // A shorter list means the hit was already chosen, so it is dropped; otherwise it is added.
    this.chosen = others.length < chosen.length ? others : [...chosen, hit]
    this.showChosen()
  }
  private showChosen(): void {
    const { lines, leaders } = (this.target as DbMLeader).toMLeaderGeo().parts
    const { indexes } = this
    // For each drawn line, leaders holds the number of its leader at the same position, so every
    // line of a chosen leader is marked.
    const marked = lines.filter((_, i) => indexes.has(leaders[i]))
    this.setPreviewEntities(
      PREVIEW,
      marked.map(
        (line) => ({ ...line.attrs, typeName: line.typeName, color: DEFAULT_COLOR.previewColor }) as PreviewRecord,
      ),
    )
  }

  override onEnterEmpty(): void {
    const { target, indexes } = this
    // If the chosen leaders have all gone meanwhile, nothing is left to delete and the command is
    // cancelled.
    if (!target || !indexes.size) this.cancel()
    else if (this.isThere)
      this.end({ mleader: target, leaders: withoutLeaders(target.attrs.leaders, indexes), addMLeader: false })
  }
}

abstract class ChangeMLeaderCmd extends BaseCmd<ChangedLeaders> {
  protected abstract readonly commitName: string
  protected abstract readonly key: string

  override onEnd(changed?: ChangedLeaders): void {
    // A jig that ends without a result changes nothing.
    if (!changed) return
    const { mleader, leaders, addMLeader } = changed
    void commitChanges(this, this.commitName, [mleader], (transaction) => {
      // Replaces the leaders and carries the other attributes over unchanged.
      mleader.replaceAttrs({ ...mleader.attrs, leaders })
      transaction.updateEntity(mleader)
    })
    // With the multileader passed on, onPrepare finds its target and the new run starts with the
    // first point.
    if (addMLeader) this.restartCmd(this.key, { mleader })
  }
}

export class AddMLeaderCmd extends ChangeMLeaderCmd {
  protected readonly commitName = 'AddMLeaderCmd'
  protected readonly key = 'addMLeader'
  override initJig(attrs: this['attrs']): AddMLeaderJig {
    return new AddMLeaderJig(attrs)
  }
  /**
   * Leaves undo to the jig, which takes back a point of the unfinished leader before it turns to
   * the editor's undo.
   */
  override undo(): void {
    this.jig?.undo?.()
  }
}
export class DeleteMLeaderCmd extends ChangeMLeaderCmd {
  protected readonly commitName = 'DeleteMLeaderCmd'
  protected readonly key = 'deleteMLeader'
  override initJig(attrs: this['attrs']): DeleteMLeaderJig {
    return new DeleteMLeaderJig(attrs)
  }
}
