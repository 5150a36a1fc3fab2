/*
 * Turns one click on the side of a column or wall into a dimension of the stirrups there. The jig
 * finds the outline of what was hit, the straight edge nearest to the click, the stirrup pieces
 * inside and a row that no other dimension occupies. `drawWallHoopDimension` makes a
 * `HoopDimension` of these, and the command's `onEnd` writes it as lines, polylines and one
 * aligned dimension. The jig restarts its stage after every click, so one run can serve many
 * sides.
 */
import { paperRatio } from '#commands/draw/paperRatio.ts'
import { BaseJig } from '#commands/framework/stages/baseJig.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbPolyline } from '#database/entities/polyline/polyline.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import { bboxContain, expandBbox, getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { PolylineItem } from '#geometry/base/types.ts'
import { distance, midPoint, polar } from '#geometry/base/vec.ts'
import { distanceToSegment, footOnLine, type TwoPoints } from '#geometry/line/lineMath.ts'
import { isClosed, itemsThrough, lineItem } from '#geometry/polyline/items.ts'
import { entitiesHere } from '#plugins/shared/lines/beside.ts'
import { ArchCmd } from '../../../arch/commands/shared/archCmd.ts'
import { DbWall } from '../../../arch/objects/wall/wall.ts'
import { LayerFuncEnum } from '../../names.ts'
import { getLayerAttrsByType } from '../../settings/layers.ts'
import { type Drawn, queueDrawn } from '../../shared/drawn.ts'
import { thinLayer } from '../../shared/thinLayer.ts'
import { layersFor } from '../bars/detailLayers.ts'
import { isOutlineType, isPillar } from '../columns/columnTest.ts'
import { closedOutline } from '../bars/outlines/outlinesJig.ts'
import {
  drawWallHoopDimension,
  EXTENSION,
  findFocusLine,
  type HoopDimension,
  type RebarSegment,
  type Side,
  straightEdges,
} from './hoops.ts'
import { lookOf, styleIn } from './look.ts'

/** Of the stirrups that go on to a dimension. */
const HOOP_LAYER = { name: 'WCOL_DE_REINL', desc: '暗柱详图箍筋' }
/** Millimetres on paper that a text takes between the ends of its dimension, and between the line and the column. */
const TEXT_WIDTH = 8
const TEXT_HEIGHT = 12
/** Between two rows of dimensions, as details have them. */
const ROW = 200
/**
 * The last row tried lies 9 * 200 = 1800 beyond `EXTENSION`.
 */
const MOST_ROWS = 10

/** Of a straight wall that is joined to no other. */
export function getWallPolyline(wall: DbWall): PolylineItem[] {
  // An empty list stands for a wall that has no outline of its own: one that isn't straight, or
  // has a neighbour at any of its four corners. The corners are listed going round, because along
  // both sides from the start the outline would cross itself.
  const { startLeftId, startRightId, endLeftId, endRightId } = wall.customedProps
  if (wall.wallType !== 'line' || startLeftId || startRightId || endLeftId || endRightId) return []
  const { startLeft, endLeft, endRight, startRight } = wall.widthData
  return itemsThrough([startLeft, endLeft, endRight, startRight], true)
}

/** Nothing of what isn't closed. */
const outlineOf = (entity: DbEntity): readonly PolylineItem[] =>
  (entity instanceof DbWall ? getWallPolyline(entity) : closedOutline(entity)?.dataArray) ?? []

/** The line on which a linear dimension stands. */
function dimensionLineOf({ isDimension, attrs }: DbEntity): TwoPoints | undefined {
  // Drops the two measured points onto the line through `dimLinePoint`. Where there is no
  // rotation, that line runs parallel to the measured points; a rotation of 0 counts as given.
  // From (0, 0) to (100, 50) with the line at (0, 200) and rotation 0, the result is (0, 200) to
  // (100, 200).
  const { linePoint1: from, linePoint2: to, dimLinePoint: at, rotation } = attrs
  if (!isDimension || !from || !to || !at) return undefined
  const along = polar(at, 1, rotation ?? directionAngle(from, to))
  return { p1: footOnLine(at, along, from), p2: footOnLine(at, along, to) }
}

class WallHoopDimensionJig extends BaseJig<HoopDimension> {
  override onStartStage(): void {
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true, PressEnterToCancelJig: true })
    this.setMessage(this.text('structure.dimensions.pickHoopSide'))
    const { drawing } = this
    // Stirrups lie so near to the outline that they would be hit instead.
    const within = new Set([...layersFor('hoopTendons', drawing), ...layersFor('verticalTendons', drawing)])
    // The layers of the bars rule out outlines only. Walls and pillars are accepted by the filter
    // below whatever their layer.
    const isOutline = (entity: DbEntity) => isOutlineType(entity) && !within.has(entity.layer?.name ?? '')
    // A single entity by a single click: the place of that click later decides which edge is
    // meant.
    void this.acquireSelectionSet([], undefined, {
      filterFunction: (entity) => isOutline(entity) || entity instanceof DbWall || isPillar(entity),
      ...{ isReset: true, isAskedAnew: true, hideSelectedGripPoints: true },
      ...{ onlySelectByClick: true, maxSelectionCount: 1 },
    })
  }
  override canMoveToNextStage(): boolean {
    return this.drawing.selectSet.getSelectNum() > 0
  }
  override onStopStage(): void {
    // The click and the entity are taken first, since the selection is then emptied and the stage
    // restarted for the next side, whether or not this one succeeds.
    const { lastSelectionClickPos: click, view } = this
    const { selectSet } = this.drawing
    const [entity] = selectSet.data
    selectSet.reset()
    this.resetStage()
    if (!entity || !click) return
    const outline = outlineOf(entity)
    // An edge counts as hit within half the width of the selection box at the click, so the reach
    // follows the view.
    const focus = findFocusLine(straightEdges(outline), click, view.getSelectRect(click).width / 2)
    if (focus) {
      const rebars = this.getRebarsFromLines(entity, outline)
      void this.submit(drawWallHoopDimension(focus, rebars, this.freeExtension(focus)))
    } else
      this.setHint(this.text(outline.length ? 'structure.dimensions.straightSide' : 'structure.selectClosedPolyline'))
  }
  /** Beyond the dimensions that stand on this side already. */
  private freeExtension(focus: Side): number {
    // Tries the rows from the column outwards and takes the first free one. If all ten are
    // occupied it falls back to the first, and the dimensions then overlap.
    const rows = Array.from({ length: MOST_ROWS }, (_, i) => EXTENSION + i * ROW)
    const isFree = (extension: number) => {
      // Drawn without bars, because just the place of the dimension line matters here.
      const { dimensionLine: line } = drawWallHoopDimension(focus, [], extension)
      const around = expandBbox(getBboxFromPoints([line.p1, line.p2]), ROW / 2)
      // One may reach beyond the other at either end.
      const isBeside = (one: TwoPoints, other: TwoPoints) =>
        distanceToSegment(one.p1, one.p2, midPoint(other.p1, other.p2)) < ROW / 2
      // A row is taken if the middle of one line comes within 100 of the other. Both directions
      // are tested, because the middle of a long line can be far from a short one that lies beside
      // it. A parallel line one row further is 200 away and leaves its row free.
      return !entitiesHere(this.drawing, around).some((entity) => {
        const drawn = dimensionLineOf(entity)
        return drawn && (isBeside(drawn, line) || isBeside(line, drawn))
      })
    }
    return rows.find(isFree) ?? EXTENSION
  }

  /** The straight pieces of the stirrups in the column. */
  private getRebarsFromLines(column: DbEntity, outline: readonly PolylineItem[]): RebarSegment[] {
    const { drawing } = this
    const layers = layersFor('hoopTendons', drawing)
    // The start points of a closed outline are all its corners. The box is widened by 1 so that
    // stirrups touching the edge still fit.
    const inside = expandBbox(getBboxFromPoints(outline.map(({ startPoint }) => startPoint)), 1)
    return entitiesHere(drawing, inside).flatMap((entity) => {
      // The column may itself be a polyline in this box, so it is left out first.
      if (entity === column || !isDbPolyline(entity) || !layers.has(entity.layer?.name ?? '')) return []
      const items = entity.dataArray()
      // A stirrup is closed by its flag or by ends that meet, and lies wholly within the box. Of
      // its pieces the bends are dropped and the straight ones kept.
      const isStirrup = (entity.closed() || isClosed(items)) && bboxContain(inside, entity.bbox())
      return isStirrup ? items.filter(({ type }) => type === 'line') : []
    })
  }
}

/** Gives the size of a stirrup beside the edge of a column that is clicked, one after the other. */
export default class WallHoopDimensionCmd extends ArchCmd<HoopDimension> {
  protected readonly label = 'WallHoopDimensionCmd'

  override initJig(attrs: this['attrs']) {
    return new WallHoopDimensionJig(attrs)
  }
  override onEnd(made?: HoopDimension): void {
    if (!made) return
    const { drawing, view } = this
    const { extensionLines, rebars, dimensionLine } = made
    const thin = thinLayer(drawing)
    // Takes the look of the layer for detail hoops without its name and description, so that the
    // pieces go on `HOOP_LAYER` but look the same.
    const { name: _name, desc: _desc, ...hoopLook } = getLayerAttrsByType(LayerFuncEnum.DETAIL_HOOP_BARS, drawing)
    const line = ({ p1, p2 }: TwoPoints): Drawn => ({
      ...{ typeName: ObjectNameEnum.Line, layer: thin },
      ...{ x1: p1.x, y1: p1.y, x2: p2.x, y2: p2.y },
    })
    // Each piece becomes an open polyline of its own and keeps its widths.
    const rebar = ({ startPoint, endPoint, startWidth, endWidth }: RebarSegment): Drawn => ({
      ...{ typeName: ObjectNameEnum.PolylinePlus, layer: { ...hoopLook, ...HOOP_LAYER }, closed: false },
      dataArray: [lineItem(startPoint, endPoint, startWidth, endWidth)],
    })
    const { p1: linePoint1, p2: linePoint2 } = dimensionLine
    // The scale of the paper, unless the text would then be too large for its place. At 100 with a
    // dimension 400 long, 400 / 8 = 50 is the smaller, and a text 8 wide on paper takes just those
    // 400. The distance to the column limits it likewise.
    const ratio = Math.min(
      ...[paperRatio(drawing), distance(linePoint1, linePoint2) / TEXT_WIDTH, EXTENSION / TEXT_HEIGHT],
    )
    const { currentRotate } = view.coordinate
    const look = { ...lookOf(drawing, '', ratio, 0), ...(currentRotate && { readAxis: currentRotate }) }
    // `styleIn` may have to queue a style, so the dimension can be completed only inside the
    // transaction. Its line passes through the measured points themselves, as the extension lines
    // are drawn separately.
    void this.commit((transaction) => {
      queueDrawn(transaction, [
        ...extensionLines.map(line),
        ...rebars.map(rebar),
        {
          ...{ typeName: ObjectNameEnum.AlignedDimension, layer: thin, linePoint1, linePoint2 },
          ...{ dimLinePoint: linePoint2, ...look, styleId: styleIn(transaction, look.styleId) },
        },
      ])
    })
  }
}
