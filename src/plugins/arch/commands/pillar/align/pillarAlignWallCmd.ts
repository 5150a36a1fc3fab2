/*
 * Asks for a wall face, then for pillars, then for one edge of those pillars, and moves them all
 * by one offset that brings the edge onto the line of the face. The jig keeps the answer of each
 * stage when that stage stops, and the last stage turns face and edge into the offset. The command
 * then moves the pillars in one transaction and starts again with what was moved. The wall itself
 * is only read.
 */
import { transformModels } from '#commands/framework/previews/motion.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { BaseJig } from '#commands/framework/stages/baseJig.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { tell } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, dot, leftNormal, midPoint, mul, sub, unit } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { distanceToSegment } from '#geometry/line/lineMath.ts'
import { type DbPillar, isDbPillar } from '../../../objects/pillar/pillar.ts'
import type { Wall } from '../../../objects/wall/wallProps.ts'
import { wallBeside } from '../../openings/hostWalls.ts'
import { ArchCmd } from '../../shared/archCmd.ts'

/** What is asked for, one after the other. */
const WALL = 0
const PILLARS = 1
const EDGE = 2

interface Aligned {
  models: DbEntity[]
  offset: Point
}

/**
 * Compared with the sine of the angle between two directions, so 1e-4 allows about 0.006 degrees.
 */
const PARALLEL = 1e-4

/**
 * Entities that aren't lines drop out, so a curved piece can be neither a face nor an edge.
 */
const linesOf = (entities: readonly DbEntity[]): GeoLine[] =>
  entities.flatMap((entity) => (entity.typeName === ObjectNameEnum.Line ? (entity.toGeo?.() as GeoLine) : []))

/** At right angles to the wall, until the edge lies on its face. Nothing when they aren't parallel. */
export function offsetOnto(face: GeoLine, edge: GeoLine): Point | undefined {
  const way = unit(sub(face.end, face.start))
  // The absolute value lets an edge count as parallel when it runs the opposite way to the face.
  if (Math.abs(cross(way, unit(sub(edge.end, edge.start)))) > PARALLEL) return undefined
  const across = leftNormal(way)
  // Only the part across the wall is kept, so pillars never slide along it. With a face from (0,
  // 0) to (10, 0) and an edge whose middle is (3, 2), the distance across is 2 and the offset is
  // (0, -2). The side to which the normal points doesn't matter, as its sign cancels out.
  return mul(across, dot(sub(face.start, midPoint(edge.start, edge.end)), across))
}

class PillarAlignWallJig extends BaseJig<Aligned> {
  private wall?: Wall
  /**
   * Taken over from edge when the wall stage stops, because the last stage uses edge for the side
   * of a pillar.
   */
  private face?: GeoLine
  private pillars: DbPillar[] = []
  /** Under the pointer. */
  private edge?: GeoLine

  override onStartStage(stage: number): void {
    this.setIsUseSnapControls(false)
    // Enter cancels while a line is asked for, but among the pillars it confirms the selection.
    this.setUserInputControls({
      DrawAcquireInputLine: false,
      ReserveMessageOnly: true,
      PressEnterToCancelJig: stage !== PILLARS,
    })
    const asked = ['noun.selectWallEdge', 'noun.SelectMultiplePillarsWithTheSameAlignment', 'noun.selectPillarEdge']
    this.setMessage(this.text(asked[stage]))
    this.setCursor(stage === PILLARS ? 'rect' : 'cross')
    if (stage === PILLARS)
      void this.acquireSelectionSet([], undefined, {
        filterFunction: (entity) => isDbPillar(entity) && !entity.locked,
        cancelWithoutSelection: true,
        hideSelectedGripPoints: true,
        isReset: true,
      })
  }

  /** The nearest of some lines, when the pointer is at it. */
  private nearest(lines: readonly GeoLine[], point: Point, reach = this.view.getSelectRect(point).width / 2) {
    // Distances are to the segment, not to the endless line, so a short edge isn't found from far
    // beyond its ends.
    const found = lines.map((line) => ({ line, away: distanceToSegment(line.start, line.end, point) }))
    return found.filter(({ away }) => away <= reach).sort((a, b) => a.away - b.away)[0]?.line
  }

  /** Of a wall the face on whose side the pointer is. */
  private faceAt(point: Point): GeoLine | undefined {
    // Kept even when the wall is an arc and gives no face, so that a click on it can be answered
    // with a warning.
    this.wall = wallBeside(this.drawing, point, this.view.getSelectRect(point).width / 2)
    if (this.wall?.wallType !== 'line') return undefined
    const { start, end } = this.wall.axis
    // The axis serves only to test for parallels, which leaves out lines that cross the wall, such
    // as its ends. An offset of zero length is still an object and passes the filter.
    const along = linesOf(this.wall.originEntities()).filter((line) => offsetOnto(new GeoLine(start, end), line))
    // The wall is already known to be near, so its closest face is taken at any distance.
    return this.nearest(along, point, Number.POSITIVE_INFINITY)
  }

  override onUpdate(stage: number): void {
    if (stage === PILLARS) return
    const point = this.acquirePoint()?.point
    if (!point) return
    this.edge =
      stage === WALL
        ? this.faceAt(point)
        : this.nearest(
            this.standing.flatMap((one) => linesOf(one.outline())),
            point,
          )
    const { edge } = this
    const line = edge && { x1: edge.x1, y1: edge.y1, x2: edge.x2, y2: edge.y2 }
    this.setPreviewEntity(
      'edge',
      line && { typeName: ObjectNameEnum.Line, ...line, color: DEFAULT_COLOR.selectColor, lineWeight: 30 },
    )
  }
  private get standing(): DbPillar[] {
    // Read anew at each use, since pillars can be erased after they were selected.
    return this.pillars.filter((pillar) => !pillar.isDestroyed())
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage === PILLARS) return source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
    if (source !== 'click') return false
    // The edge is undefined over an arc wall, so the stage doesn't advance; the message tells why.
    if (stage === WALL && this.wall?.wallType === 'arc') tell('noun.arcWallNotSupportedSelect', {}, 'warning')
    return this.edge !== undefined
  }

  override onStopStage(stage: number): void {
    const { edge, face, wall } = this
    if (stage === WALL) this.face = edge
    else if (stage === PILLARS) this.pillars = this.drawing.selectSet.data.filter(isDbPillar)
    else if (wall?.isDestroyed()) {
      // The stored face belonged to the erased wall, so the wall must be picked again.
      this.resetStage(WALL)
      this.setHint(this.text('arch.fittings.wallGone'))
      return
    }
    this.setPreviewEntity('edge')
    // The first two stages only store their answer; the offset needs all three.
    if (stage !== EDGE || !edge || !face) return
    const offset = offsetOnto(face, edge)
    if (offset) this.end({ models: this.standing, offset })
    else {
      // Only the edge is asked for again; the wall face and the pillars stay as chosen.
      this.resetStage(EDGE)
      this.setHint(this.text('arch.pillar.notParallel'))
    }
  }

  override cleanup(): void {
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

/** Moves pillars until their edge lies on the face of a wall, then begins anew. */
export default class PillarAlignWallCmd extends ArchCmd<Aligned> {
  protected readonly label = 'MoveCmd'

  override initJig(attrs: this['attrs']) {
    return new PillarAlignWallJig({ ...attrs, ableToEditLocked: false })
  }
  override onEnd(aligned?: Aligned): void {
    // The list is empty when all the chosen pillars were erased meanwhile; then nothing is
    // committed and the command doesn't start again.
    if (!aligned?.models.length) return
    const { models, offset } = aligned
    const moved = this.commit((transaction) => {
      transaction.addPassiveModelsBeforeOperation(models)
      transformModels(transaction, models, [{ translate: offset }])
      transaction.disconnectRefModel()
    }, models)
    this.again(moved)
  }
}
