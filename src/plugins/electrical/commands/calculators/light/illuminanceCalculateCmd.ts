/*
 * Measures rooms in the drawing and passes their length and width in metres to `changed`, which
 * works out the fixtures. There is one stage, 0, run again and again: `canMoveToNextStage` finds
 * the entity or checks the rectangle, `onStopStage` takes the size, and `startAnew` opens the next
 * round. A rectangle needs two runs of the stage, told apart by `first`. `pointed` carries the
 * entity from the check to the measuring, so the check has to come before.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { roundTo } from '#common/numbers/rounding.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DbBasePolyline } from '#database/entities/base/outline.ts'
import { type DbPolyline, isDbPolyline } from '#database/entities/polyline/polyline.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Bbox, Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { itemsOf } from '#plugins/arch/objects/spaces/loops.ts'
import { rectangleAround, turnedRectangle } from '#plugins/shared/placing/arranging.ts'
import { outlineOf } from '../../devices/inRectangle.ts'
import { isRoom } from '../../layouts/plan.ts'
import { changed, ILLUMINANCE, illuminanceFields, type IlluminanceOptions, RoomType } from './illuminance.ts'

/** From drawing units to metres. */
const calculateRatio = 1000
const PREVIEW = 'room'

/** From inside: the box of a room reaches over its walls. */
function borderOf(entity: DbEntity): PolylineItem[] {
  if (isRoom(entity)) return itemsOf(entity.border?.loops[0] ?? [])
  // A polyline hands over its own items; other outlines are measured by the points of their
  // tessellation.
  return isDbPolyline(entity) ? entity.dataArray() : itemsThrough((entity as DbPolyline).getTessellationPoints())
}
/**
 * Without a border there is no loop to measure, so such a room can't be picked as one.
 */
const isClosedRoom = (entity: DbEntity): boolean => isRoom(entity) && entity.border !== undefined
const isOutline = (entity: DbEntity): boolean => isDbPolyline(entity) || entity instanceof DbBasePolyline
const holds = (entity: DbEntity, point: Point): boolean =>
  isRoom(entity) ? entity.isPtInside(point) : pointInPolygon(point, (entity as DbPolyline).getTessellationPoints())
/**
 * Only ranks entities that lie inside each other; the area for the calculation comes from
 * `takeRoom`.
 */
const areaOf = ({ minX, minY, maxX, maxY }: Bbox): number => (maxX - minX) * (maxY - minY)

/** Takes the size of rooms from the drawing, one after the other, for the panel beside it. */
export class IlluminanceCalculateJig extends ParamsJig<IlluminanceOptions> {
  readonly fields = illuminanceFields
  protected override readonly panelKey = 'ILLUMINANCE_CALCULATE'
  /**
   * The first corner of a rectangle; undefined while that corner is still being asked for.
   */
  private first?: Point
  private pointed?: DbEntity
  /**
   * The type that the running stage was set up for, so that a switch in the panel can be noticed.
   */
  private shownType?: RoomType

  protected override get storageKey(): string {
    return 'illuminanceCalculate'
  }
  private get isPicking(): boolean {
    return this.params.selectRoomType !== RoomType.rectangle
  }

  // ----- steps -----

  override onPrepare(): void {
    // Even without changes `changed` calculates again, so the results fit the parameters from the
    // start. With the default area of 0 it only sets `unfit` to 'area'.
    this.changeParams(changed(this.params, {}))
    super.onPrepare()
  }
  override onStartStage(): void {
    const { isPicking, first } = this
    this.shownType = this.params.selectRoomType
    this.setIsUseSnapControls(!isPicking)
    this.setCursor(isPicking ? 'rect' : 'cross')
    this.setUserInputControls({
      ...{ DrawAcquireInputLine: false, HideDynamicInputInfo: true, PressEnterToCancelJig: true },
      ReserveMessageOnly: isPicking,
      OppositeCorner: first !== undefined,
    })
    this.updateTips(first ? 'inputAnotherPoint' : undefined)
  }
  updateTips(prompt?: string): void {
    const { selectRoomType: type } = this.params
    const way = (abbreviation: string, selectRoomType: RoomType, label: string): Keyword => ({
      ...{ abbreviation, intlId: `${ILLUMINANCE}.${label}`, skipEnter: true },
      // Changes nothing but the type; `onParamsChanged` notices the difference and restarts the
      // stage.
      handle: () => this.changeParams({ selectRoomType }),
    })
    const asked = {
      [RoomType.polyline]: 'closedPLine',
      [RoomType.room]: 'selectARoom',
      [RoomType.rectangle]: 'inputPointDrawRect',
    }
    const toPolyline = way('P', RoomType.polyline, 'roomPLine')
    const toOther = this.isPicking
      ? way('R', RoomType.rectangle, 'drawRoomPLine')
      : way('R', RoomType.room, 'from.room')
    // R depends on the type: it leads from a rectangle to rooms, and from rooms or polylines back
    // to a rectangle. While polylines are picked P is left out, and after the first corner no
    // keyword is offered.
    const words = type === RoomType.polyline ? [toOther] : [toPolyline, toOther]
    this.setMessage(this.text(`${ILLUMINANCE}.${prompt ?? asked[type]}`), prompt ? [] : words)
  }

  protected override onParamsChanged(changes: Partial<IlluminanceOptions>): void {
    // Before the first stage `shownType` is still unset, which mustn't count as a switch; hence
    // the test of `isRunning`.
    if (!this.isRunning || this.shownType === this.params.selectRoomType) super.onParamsChanged(changes)
    else this.startAnew()
  }
  private startAnew(): void {
    // A corner from before the switch would otherwise count as the start of the next rectangle.
    this.first = undefined
    this.shownType = this.params.selectRoomType
    this.setPreviewEntity(PREVIEW)
    this.resetStage(0)
  }

  private corners(to: Point) {
    // The sides follow the rotation of the view. Without a first corner both ends are `to`, and
    // the rectangle shrinks to a point.
    return turnedRectangle(this.first ?? to, to, toRadian(this.view.coordinate.currentRotate))
  }
  private isFlat(to: Point): boolean {
    // Three corners in a row span both sides, so one coinciding pair is enough to make it flat.
    const [from, beside] = this.corners(to)
    return samePoint(from, beside) || samePoint(beside, to)
  }
  override onUpdate(): void {
    const point = this.acquirePoint(this.first)?.point
    if (point && this.first) this.updatePreviewRect(point)
  }
  updatePreviewRect(pos: Point): void {
    this.setPreviewEntities(PREVIEW, outlineOf(this.corners(pos)))
  }

  /** The one whose line is clicked; of rooms also that in which one clicks. Where there is none an outline does as well. */
  private entityAt(point: Point): DbEntity | undefined {
    const isForRooms = this.params.selectRoomType === RoomType.room
    // Rooms with a border go first; outlines get their turn only when no such room is on or around
    // the point.
    for (const isWanted of isForRooms ? [isClosedRoom, isOutline] : [isOutline]) {
      const clicked = this.view.getSelectUtil().setFilterFunction(isWanted).getEntityByPos(point)
      // When polylines are asked for, only a hit on the line counts, so the search ends here even
      // with nothing found.
      if (clicked || !isForRooms) return clicked
      const around = this.drawing.activeEntities.filter((one) => isWanted(one) && one.display && holds(one, point))
      // The innermost one.
      const [inner] = around.sort((a, b) => areaOf(a.bbox()) - areaOf(b.bbox()))
      if (inner) return inner
    }
    return undefined
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    // A step from another source, with nothing typed, brings no point and is refused.
    const isGiven = source === 'click' || this.values.typed !== undefined
    const point = isGiven ? this.acquirePoint(this.first)?.point : undefined
    // The first corner is free; the second must give both sides a length.
    if (!this.isPicking) return point !== undefined && !(this.first && this.isFlat(point))
    this.pointed = point && this.entityAt(point)
    if (point && !this.pointed) this.setHint(this.text(`${ILLUMINANCE}.nothingHere`))
    return this.pointed !== undefined
  }
  override onStopStage(): void {
    const point = this.acquirePoint(this.first)?.point
    if (this.pointed) this.genRoom(this.pointed)
    else if (point && this.first) {
      const [from, beside, to] = this.corners(point)
      // The side from the second to the third corner is the length, the one before it the width,
      // as in `genRoom`.
      this.genRoomBySize(distance(beside, to), distance(from, beside))
    } else if (point) {
      this.first = point
      this.resetStage(0)
      // Leaves before `startAnew`, which would forget the corner just taken.
      return
    }
    // Rectangles never set `pointed`, so an entity left here would be measured again in place of
    // the next rectangle.
    this.pointed = undefined
    this.startAnew()
  }

  // ----- the size of the room -----

  private genRoom(entity: DbEntity): void {
    // The box lies along the axes of the view, so an L-shaped room that reaches 6 m by 4 m counts
    // as 24 m².
    const [from, beside, to] = rectangleAround(borderOf(entity), toRadian(this.view.coordinate.currentRotate))
    this.genRoomBySize(distance(beside, to), distance(from, beside))
  }
  private genRoomBySize(long: number, wide: number): void {
    // 6254.4 units become 6.254 m. A side below half a unit becomes 0, and `changed` then reports
    // the area as unfit.
    const [roomLong, roomWidth] = [long, wide].map((length) => roundTo(length / calculateRatio, 3))
    const size = { roomLong, roomWidth }
    this.changeParams(changed(this.params, size))
  }
}

/** Tells how many lamps a room needs. The drawing stays as it is. */
export default class IlluminanceCalculateCmd extends BaseCmd {
  override initJig(attrs: this['attrs']) {
    return new IlluminanceCalculateJig(attrs)
  }
}
