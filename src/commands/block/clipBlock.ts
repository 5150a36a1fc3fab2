/*
 * Clips block references with a rectangle or a closed polygon, or takes their clipping away. The
 * jig first collects the references, unless suited ones were selected beforehand, and then gathers
 * a boundary from two corners, from a polyline or from points clicked one by one. Which of these
 * is under way is held in clipStatus, which the stage methods read and onStopStage moves on; the
 * stage number merely tells selecting from what follows it. Once a boundary passes its checks or
 * deletion is chosen, the jig ends with a request, which the command writes into the references in
 * one commit.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbBlockReference, isDbBlockReferenceOrExternalReference } from '#database/entities/block/reference.ts'
import { isDbExternalReference } from '#database/entities/externalReference/externalReference.ts'
import { isDbPolyline } from '#database/entities/polyline/polyline.ts'
import { chainSelfCrossings } from '#geometry/polyline/intersect.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, rotateVector, samePoint, sub } from '#geometry/base/vec.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges } from '../framework/commitChanges.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import type { Keyword, StepSource } from '../framework/input/vocabulary.ts'
import { keepSuited } from '../selection/suited.ts'

export interface ClipRequest {
  blocks: DbBlockReference[]
  /** Shows what lies outside. */
  inverse: boolean
  action: 'create' | 'delete'
  /** References that are clipped already stay as they are. */
  keepOldBoundary: boolean
  boundary?: { type: 'rect' | 'polygon'; points: Point[] }
}

/** What the jig waits for once the blocks are selected. */
export const ClipStatus = { rectStart: 2, rectEnd: 3, polyline: 4, polygonStart: 5, polygonNext: 6 } as const
/**
 * The order of the numbers matters: onEnterEmpty takes a status at or above polygonStart, thus 5
 * and 6, as a polygon being drawn.
 */
type ClipStatus = (typeof ClipStatus)[keyof typeof ClipStatus]

const prompts: Record<ClipStatus, string> = {
  [ClipStatus.rectStart]: 'cmd.clipBlock.firstCorner',
  [ClipStatus.rectEnd]: 'cmd.clipBlock.oppositeCorner',
  [ClipStatus.polyline]: 'cmd.clipBlock.selectPolyline',
  [ClipStatus.polygonStart]: 'cmd.clipBlock.firstPoint',
  [ClipStatus.polygonNext]: 'cmd.clipBlock.nextPoint',
}

/** Of a rectangle that lies level in a coordinate system at this angle. */
function cornersBetween(a: Point, b: Point, angle: number): Point[] {
  // The diagonal is turned back by the angle, so that x and y are the signed sides along the axes
  // of that system. At angle 0, a = (1, 1) and b = (4, 3) give x = 3 and y = 2, hence the corners
  // (1, 1), (4, 1), (4, 3) and (1, 3).
  const { x, y } = rotateVector(sub(b, a), -angle)
  return [
    { x: 0, y: 0 },
    { x, y: 0 },
    { x, y },
    { x: 0, y },
  ].map((corner) => add(a, rotateVector(corner, angle)))
}
const SELECT = 0

export class ClipBlockJig extends BaseJig<ClipRequest> {
  blocks: DbBlockReference[] = []
  polygonPoints: Point[] = []
  rectStartPoint?: Point
  inverse: boolean = this.attrs.inverse ?? false
  keepOldBoundary: boolean = this.attrs.keepOldBoundary ?? false
  clipStatus: ClipStatus = ClipStatus.rectStart
  /**
   * Where the pointer was at the last update. It is cleared when a stage starts, so that a point
   * of the previous stage can't be taken twice.
   */
  private pointed?: Point

  /** Referenced drawings stand on a locked layer, which only keeps them from being moved. */
  private readonly canClip = (entity: DbEntity): boolean =>
    isDbBlockReferenceOrExternalReference(entity) &&
    (isDbExternalReference(entity) ? !this.drawing.blockEditing.shuts(entity) : !entity.locked)

  override onPrepare(): void {
    const { selectSet } = this.drawing
    this.selection.leftOut = keepSuited(selectSet, this.canClip, true)
    // With nothing suited in the selection, the jig begins by asking for blocks. Otherwise it
    // starts one stage later, and the blocks have to be taken over here instead of in onStopStage.
    if (!selectSet.getSelectNum()) return
    this.blocks = selectSet.data as DbBlockReference[]
    this.initialStage = SELECT + 1
  }

  // ----- keywords -----

  private go(status: ClipStatus): void {
    this.clipStatus = status
    this.resetStage()
  }

  /**
   * Built anew whenever a prompt for the boundary is set, since the label for inside or outside
   * depends on inverse, and deletion is offered just when at least one of the blocks has a
   * boundary.
   */
  private get clipWays(): Keyword[] {
    const way = (intlId: string, abbreviation: string, status: ClipStatus) => ({
      intlId,
      abbreviation,
      handle: () => this.go(status),
    })
    if (this.clipStatus !== ClipStatus.rectStart) return []
    return [
      way('cmd.clipBlock.polygon', 'P', ClipStatus.polygonStart),
      way('word.polyline', 'S', ClipStatus.polyline),
      {
        intlId: this.inverse ? 'cmd.clipBlock.inside' : 'cmd.clipBlock.outside',
        abbreviation: 'I',
        handle: () => {
          this.inverse = !this.inverse
          this.resetStage()
        },
      },
      ...(this.blocks.some(({ attrs }) => attrs.boundary?.length)
        ? [{ intlId: 'cmd.clipBlock.delete', abbreviation: 'D', handle: () => this.finish('delete') }]
        : []),
    ]
  }

  private finish(action: ClipRequest['action'], boundary?: ClipRequest['boundary']): void {
    const { blocks, inverse, keepOldBoundary } = this
    this.end({ blocks, inverse, action, keepOldBoundary, boundary })
  }

  // ----- stages -----

  override onStartStage(stage: number): void {
    const isPick = stage === SELECT || this.clipStatus === ClipStatus.polyline
    const { polygonPoints, rectStartPoint } = this
    this.pointed = undefined
    this.startPos = isPick ? undefined : (polygonPoints.at(-1) ?? rectStartPoint)
    this.setCursor(isPick ? 'rect' : 'rectCross0')
    this.setUserInputControls({
      DrawAcquireInputLine: false,
      UpdateSelectedModelsTips: isPick,
      ReserveMessageOnly: isPick,
      OppositeCorner: rectStartPoint !== undefined && !polygonPoints.length,
    })
    if (stage === SELECT) this.setMessage(this.text('cmd.clipBlock.select'))
    else this.setMessage(this.text(prompts[this.clipStatus]), this.clipWays)
    if (!isPick) return
    const isMeant = stage === SELECT ? this.canClip : isDbPolyline
    void this.acquireSelectionSet([], undefined, {
      isReset: true,
      hideSelectedGripPoints: true,
      filterFunction: isMeant,
      cancelWithoutSelection: stage === SELECT,
    })
  }

  override onUpdate(stage: number): void {
    if (stage === SELECT || this.clipStatus === ClipStatus.polyline) return
    this.pointed = this.acquirePoint(this.startPos)?.point
    this.showBoundary()
  }

  private showBoundary(): void {
    const { pointed, rectStartPoint, polygonPoints } = this
    const points =
      pointed && rectStartPoint
        ? cornersBetween(rectStartPoint, pointed, this.view.coordinate.currentAngle)
        : polygonPoints.length && pointed
          ? [...polygonPoints, pointed]
          : undefined
    this.setPreviewEntity('boundary', points && { typeName: ObjectNameEnum.Polygon, points, closed: true })
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage === SELECT || this.clipStatus === ClipStatus.polyline)
      return source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
    const { pointed, startPos } = this
    // Two clicks on one place enclose nothing.
    return pointed !== undefined && !(startPos && samePoint(startPos, pointed))
  }

  override onStopStage(stage: number): void {
    const { pointed, drawing } = this
    if (stage === SELECT) {
      this.blocks = drawing.selectSet.data as DbBlockReference[]
      return
    }
    if (this.clipStatus === ClipStatus.polyline) {
      const [picked] = drawing.selectSet.data
      const points = isDbPolyline(picked) ? this.outlineOf(picked) : []
      if (this.isArea(points)) this.finish('create', { type: 'polygon', points })
      return
    }
    if (!pointed) return
    if (this.clipStatus === ClipStatus.rectStart) {
      this.rectStartPoint = pointed
      this.clipStatus = ClipStatus.rectEnd
    } else if (this.clipStatus === ClipStatus.rectEnd && this.rectStartPoint) {
      const points = cornersBetween(this.rectStartPoint, pointed, this.view.coordinate.currentAngle)
      const [first, second, third] = points
      // Two different clicks can still enclose nothing: (0, 0) and (5, 0) at angle 0 make the
      // second and third corner coincide. The status then stays at rectEnd and the first corner is
      // kept, so that the opposite one can be given again.
      if (!samePoint(first, second) && !samePoint(second, third)) this.finish('create', { type: 'rect', points })
    } else {
      this.polygonPoints.push(pointed)
      this.clipStatus = ClipStatus.polygonNext
    }
  }

  /**
   * A closed polyline may come back to its first point at the end. That repeat is dropped, because
   * isArea closes the chain itself: a square given as five points comes out as four.
   */
  private outlineOf(polyline: DbEntity): Point[] {
    const points = polyline.getTessellationPoints()
    return points.length > 1 && samePoint(points[0], points[points.length - 1]) ? points.slice(0, -1) : points
  }

  /**
   * Accepts three or more points whose closed chain doesn't cross itself, and leaves a hint for
   * the user otherwise. A figure eight has a second crossing besides the closing corner and is
   * refused.
   */
  private isArea(points: readonly Point[]): boolean {
    // The closing corner is one of the crossings.
    const isFine = points.length > 2 && chainSelfCrossings([...points, points[0]]).length <= 1
    if (!isFine) this.setHint(this.text('tips.clip.crossing'))
    return isFine
  }

  /**
   * Enter without input closes a polygon if its points enclose an area; if not, isArea shows its
   * hint and drawing goes on. While entities are being picked the base class decides, and while a
   * rectangle is being drawn nothing happens.
   */
  override onEnterEmpty(source: StepSource = 'enter'): void {
    const isDrawing = this.clipStatus >= ClipStatus.polygonStart && this.currentStage !== SELECT
    if (!isDrawing && (this.currentStage === SELECT || this.clipStatus === ClipStatus.polyline))
      super.onEnterEmpty(source)
    else if (isDrawing && this.isArea(this.polygonPoints))
      this.finish('create', { type: 'polygon', points: this.polygonPoints })
  }

  /**
   * Takes back one accepted point. From the opposite corner it returns to the first; in a polygon
   * the last point goes, and if that was the sole one, the status falls back to polygonStart, so
   * that a first point is asked for again.
   */
  override undo(): void {
    const { polygonPoints } = this
    if (this.clipStatus === ClipStatus.rectEnd) this.clipStatus = ClipStatus.rectStart
    this.rectStartPoint = undefined
    polygonPoints.pop()
    if (this.clipStatus === ClipStatus.polygonNext && !polygonPoints.length) this.clipStatus = ClipStatus.polygonStart
    if (this.currentStage !== SELECT) this.resetStage()
    this.showBoundary()
  }
}

export class ClipBlockCmd extends BaseCmd<ClipRequest> {
  override initJig(attrs: this['attrs']) {
    return new ClipBlockJig(attrs)
  }
  override undo(): void {
    this.jig?.undo?.()
  }

  override onEnd(data?: ClipRequest): void {
    const { drawing } = this
    drawing.selectSet.reset()
    if (!data) return
    const { blocks, boundary, inverse, action, keepOldBoundary } = data
    // A block may have been destroyed since it was picked. With keepOldBoundary, a reference that
    // has a boundary is passed over on 'create', whereas 'delete' reaches it regardless.
    const changed = blocks.filter(
      (block) => !block.isDestroyed() && !(keepOldBoundary && action === 'create' && block.attrs.boundary?.length),
    )
    void commitChanges(this, 'ClipBlockCmd', changed, (transaction) => {
      for (const block of changed) {
        // Both cases write the same four attributes, so that nothing of a former clip is left
        // over: a polygon that follows a rectangle replaces its type too, and deletion empties the
        // points and switches the filter off.
        const clip =
          action === 'create' && boundary
            ? {
                boundary: boundary.points,
                boundaryType: boundary.type,
                filterEnabled: true,
                filterInverted: inverse,
              }
            : { boundary: [], boundaryType: undefined, filterEnabled: false, filterInverted: false }
        block.replaceAttrs({ ...block.attrs, ...clip })
        transaction.updateEntity(block)
      }
    })
  }
}
