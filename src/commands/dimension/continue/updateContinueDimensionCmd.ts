/*
 * Adds one measured point per run to an existing chain and then restarts itself on the same chain.
 * The jig takes a chain from its attributes or from a click, shows a clone with the point
 * inserted, and ends with both; onEnd works out the tie of the new point, writes the items into
 * the original and restarts the command. The start points travel from run to run, which lets undo
 * step back through points that earlier runs added.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { measuredPoints } from '#database/entities/dimension/continued/chain.ts'
import { DbContinueDimension } from '#database/entities/dimension/continued/continueDimension.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint, sub } from '#geometry/base/vec.ts'
import { direction } from '#geometry/line/lineMath.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { InputMode, type StepSource } from '../../framework/input/vocabulary.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import { atLength, endBeyond, insertPoint } from './chainPoints.ts'
import { nameChain, tiedItems } from './chainTies.ts'
import { GUIDE_LINE } from './continueDimensionJig.ts'

export interface ChainUpdate {
  original: DbContinueDimension
  /** The chain with the new point. */
  update: DbContinueDimension
  /** What was clicked for it. */
  at: Point
  /** Where the next guide line begins. */
  point: Point
  /**
   * Starts of the guide lines so far, oldest first, with point as the last one. A first point
   * added at B, with the guide beginning at A, gives [A, B].
   */
  startPts: Point[]
}

const GUIDE = 'guide'
const CHAIN = 'chain'

const isChain = (entity: unknown): entity is DbContinueDimension =>
  entity instanceof DbContinueDimension && !entity.isDestroyed()

/** Asks for a chain, unless it was started on one, and for the place of one more measured point. */
export class UpdateContinueDimensionJig extends BaseJig<ChainUpdate> {
  private chain?: DbContinueDimension
  private startPts: Point[] = []
  private pending?: Omit<ChainUpdate, 'original' | 'startPts'>

  override onPrepare(): void {
    const { entityId, entity, point, startPts } = this.attrs
    const given = entity ?? (entityId && this.drawing.getObject(entityId))
    // Anything but a living chain, or a locked one, leaves chain unset, and the stage then asks
    // for one.
    if (!isChain(given) || given.locked) return
    this.take(given, point, startPts)
    this.drawing.selectSet.reset()
  }

  override get ableToEditLocked(): boolean {
    return false
  }
  private take(chain: DbContinueDimension, point?: Point, startPts?: Point[]): void {
    this.chain = chain
    // The list is copied, so that of the caller stays as it was. Without one the guide begins at
    // the given point, or else at the first head point of the chain.
    this.startPts = startPts?.length ? [...startPts] : [point ?? chain.getHeadPoints()[0]]
  }

  override onStartStage(): void {
    const { chain } = this
    this.startPos = this.startPts.at(-1)
    this.setCursor(chain ? 'cross' : 'rect')
    this.inputViewController.setInputMode(this.startPos ? InputMode.LENGTH : InputMode.INPUT)
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true })
    if (chain) {
      this.setMessage(this.text('arch.pointwiseDimension.addPosition'))
      return
    }
    this.setMessage(this.text('arch.pointwiseDimension.selectOne'))
    void this.acquireSelectionSet([], undefined, {
      isReset: true,
      filterFunction: isChain,
      maxSelectionCount: 1,
      onlySelectByClick: true,
      cancelWithoutSelection: true,
      hideSelectedGripPoints: true,
    })
  }

  override onUpdate(): void {
    const { chain, startPos } = this
    if (!chain || !startPos) return
    const point = this.acquirePoint(undefined, { isLengthEnough: true })?.point
    this.pending = point && this.withPoint(chain, startPos, point)
    this.setPreviewEntity(
      GUIDE,
      point && {
        typeName: ObjectNameEnum.Line,
        x1: startPos.x,
        y1: startPos.y,
        x2: point.x,
        y2: point.y,
        lineType: GUIDE_LINE,
      },
    )
    this.setPreviewEntity(CHAIN, this.pending?.update)
  }

  private withPoint(chain: DbContinueDimension, from: Point, point: Point): typeof this.pending {
    const [a, b] = chain.getHeadPoints()
    const { mousePos = point } = this
    const length = this.values.typed?.distance
    // A typed length beside the chain counts from its end.
    const place =
      length === undefined ? point : atLength(endBeyond([a, b], mousePos) ?? from, direction(a, b), length, mousePos)
    // The clone takes the new point, so the original stays unchanged until onEnd, however often
    // the pointer moves.
    const update = chain.clone() as DbContinueDimension
    // Who has moved the block has moved the points.
    update.translate({ x: 0, y: 0 })
    const [head] = update.items
    // Leads from the dimension line to the measured side. With dimLinePoint (10, 5) and linePoint2
    // (10, 0) it is (0, -5), so a place at (4, 5) goes into insertPoint as (4, 0).
    const toMeasured = sub(head.linePoint2, head.dimLinePoint)
    const inserted = insertPoint(update.items, { x: place.x + toMeasured.x, y: place.y + toMeasured.y })
    // Without a result pending is undefined, and canMoveToNextStage refuses the answer with a
    // hint.
    if (!inserted) return undefined
    update.updateCustomedProps((props) => {
      props.alignedDimensions = inserted.items
    })
    return { update, at: point, point: inserted.end }
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    if (!this.chain) return this.drawing.selectSet.getSelectNum() > 0
    // The pending chain follows the pointer, so its presence alone is no answer; it takes a click
    // or a typed value.
    if (this.pending && (source === 'click' || this.values.typed)) return true
    this.setHint(this.text('tips.draw.impossible'))
    return false
  }

  override onStopStage(): void {
    const { chain, pending, startPts } = this
    // The pass that picks a chain does not end the jig: it only fills chain, and the point is
    // asked for afterwards.
    if (!chain) {
      const [picked] = this.drawing.selectSet.data
      if (isChain(picked)) this.take(picked)
      this.drawing.selectSet.reset()
    } else if (pending) this.end({ original: chain, ...pending, startPts: [...startPts, pending.point] })
  }

  /** Takes back the point that an earlier pass has added. */
  override undo(): void {
    const { chain, startPts, editor } = this
    // A single start means that no point of this series is left to take back.
    if (startPts.length < 2) return
    this.startPts = startPts.slice(0, -1)
    void editor.undo(true).then(() => {
      // The undo is asynchronous: meanwhile the jig may have ended, or the chain may have been
      // destroyed.
      if (!this.isRunning) return
      if (isChain(chain)) this.resetStage()
      else this.cancel()
    })
  }
}

/** Adds measured points to a chain, each a step of its own. */
export default class UpdateContinueDimensionCmd extends BaseCmd<ChainUpdate> {
  override initJig(attrs: this['attrs']): UpdateContinueDimensionJig {
    return new UpdateContinueDimensionJig(attrs)
  }
  override undo(): void {
    this.jig?.undo?.()
  }

  override onEnd(made?: ChainUpdate): void {
    if (!made) return
    const { original, update, at, point, startPts } = made
    const before = measuredPoints(original.items)
    // With measured points at 0, 10 and 20 and a new one at 14, just 14 is left here. The old
    // points get no pick, so tiedItems keeps the ties they have.
    const added = measuredPoints(update.items).filter((one) => !before.some((old) => samePoint(old, one)))
    const items = tiedItems(
      this,
      update.items,
      added.map((one) => ({ point: one, at })),
    )
    void commitChanges(this, 'UpdateContinueDimensionCmd', [original], (transaction) => {
      // The same call as on the clone in withPoint, so that the new items meet the original in the
      // same state.
      original.translate({ x: 0, y: 0 })
      original.updateCustomedProps((props) => {
        // A copy, so that the entity does not share its objects with items, which nameChain still
        // reads.
        props.alignedDimensions = structuredClone(items)
      })
      transaction.updateEntity(original)
      nameChain(transaction, original, items)
    })
    // Goes on with the same chain until the user cancels, which brings no result to onEnd. Since
    // startPts is not empty here, take uses it and not point.
    this.restartCmd('updateContinueDimension', { entityId: original.selId, point, startPts })
  }
}
