/*
 * Leads the user through placing a lift: two corners of the shaft, the wall with the door, then
 * the side of the counterweight. Pointer moves reach onUpdate, which refreshes the shaft, then the
 * front, then the finished result, and canMoveToNextStage judges what the last move left there.
 * Each stage rests on the fields the earlier ones filled, so they have to be cleared together. The
 * lift and its door are built as one pair, or not at all: build answers with the id of a message
 * when something is in the way. The last step submits the pair and starts again at the first
 * corner.
 */
import { ConstraintSnapEnum } from '#commands/snap/kinds.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { ApiService } from '#database/api/apiService.ts'
import { loadSymbols, symbolType } from '#database/library/symbolLibrary.ts'
import { toDegree, unitAt } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, dot, negate, sub } from '#geometry/base/vec.ts'
import { travelAt } from '#plugins/shared/joints/axis.ts'
import { SymbolJig } from '#plugins/shared/placing/symbolJig.ts'
import { LIFT_DOOR } from '../../objects/elevator/following.ts'
import { defaultElevator } from '../../objects/elevator/geoElevator.ts'
import { sizeNumber } from '../../objects/opening/numbering.ts'
import type { DbCustomDoorWindow } from '../../objects/opening/opening.ts'
import { clearStretch, freeStretches, hasRoom, lengthAlong, pointAlong } from '../../objects/wall/freeStretch.ts'
import type { Wall } from '../../objects/wall/wallProps.ts'
import { createPreviewLayerByFunction, LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { ArchObjectNameEnum, ArchType } from '../../shared/names.ts'
import { getNumberSetting, type NumberSettingProps } from '../../shared/numberSetting.ts'
import { doorWindowTypes } from '../../shared/openingKinds.ts'
import type { Placed } from '../shared/archCmd.ts'
import { wallNear, whyNoWall } from '../openings/hostWalls.ts'
import { freeNumbers, type NewOpening } from '../openings/newOpenings.ts'
import { OpeningPreviews } from '../openings/openingPreviews.ts'
import { prefixFor } from '../openings/openingSettings.ts'
import { elevatorFields, type ElevatorSettings } from './elevatorSettings.ts'
import { carIn, isShaftLargeEnough, middleOf, type Shaft, shaftBetween, sideTowards } from './shaft.ts'

export interface NewElevator {
  elevator: Placed
  door: NewOpening
}

/**
 * The stages in their order. They also index the prompts below, and awaitsSymbol compares them by
 * size, so a new stage has to be fitted into both.
 */
const CORNER = 0
const OTHER_CORNER = 1
const DOOR = 2
const SIDE = 3
const prompts = ['corner', 'otherCorner', 'doorWall', 'counterweight'].map((name) => `arch.elevator.${name}`)

/** The wall with the door, and the way out through it. */
interface Front {
  wall: Wall & DbEntity
  /**
   * Stands at right angles to the wall and leads from the middle of the shaft towards it.
   */
  out: Point
}

/** The shaft between two corners, the wall with its door, and the side of the counterweight. */
export class ElevatorJig extends SymbolJig<ElevatorSettings, NewElevator> {
  readonly fields = elevatorFields
  protected override readonly panelKey = 'CREATE_ELEVATOR'
  private readonly doors = new OpeningPreviews(this.drawing)
  private corner?: Point
  private shaft?: Shaft
  private front?: Front
  private result?: NewElevator
  /**
   * Id of the hint that is shown now, empty when there is none.
   */
  private reason = ''
  /** Said after a click beside the walls, until the pointer is over one. */
  private missed = ''
  /** Symbols of doors. */
  private symbolIds: string[] = []
  /**
   * True until the attempt to load doors has ended, whether it worked or not. It decides between
   * "still loading" and "no symbol" when no door is found.
   */
  private isComing = true

  override onPrepare(): void {
    super.onPrepare()
    // Held to one axis, the opposite corner would leave the shaft without width or depth.
    this.view.snapUtil.disableSnapOptions?.([ConstraintSnapEnum.ortho])
    // Not awaited, since the first two stages need no door and the user can draw the shaft
    // meanwhile.
    void this.bringDoors()
  }
  private async bringDoors(): Promise<void> {
    try {
      // The ids are kept even if loading the symbols fails afterwards; doorSymbol passes over
      // those the drawing doesn't have.
      this.symbolIds = await ApiService.instance.getSymbolIdsByType(symbolType.ElevatorDoor)
      await loadSymbols(this.drawing, this.symbolIds)
    } catch (error) {
      console.warn('Doors of lifts have to wait for the connection', error)
    }
    this.isComing = false
    // The panel shows the door as well.
    if (this.isRunning) this.changeParams({})
  }
  /** Without a connection one that a lift of this drawing has. */
  private get doorSymbol(): string | undefined {
    const { drawing, symbolIds, params } = this
    const known = drawing
      .getModelsByTypeName('customDoorWindow')
      .flatMap(({ attrs }) => (attrs.customedProps.type === LIFT_DOOR ? [attrs.symbolId as string] : []))
    // Library symbols come before those already in use, so the latter matter when none of the
    // library suits or could be loaded.
    const loaded = [...symbolIds, ...known].filter((id) => drawing.getSymbol(id))
    const suits = (id: string) => drawing.getSymbol(id)?.attrs.description?.includes(params.doorType)
    // A door that opens the other way is better than none. The result is undefined only if no
    // symbol is loaded at all.
    return loaded.find(suits) ?? loaded[0]
  }

  /** Its door is numbered as the one that was placed last, and the first of a drawing as its setting has it. */
  private get numberOrder(): NumberSettingProps['numberRule'] {
    const doors = this.drawing.getModelsByTypeName(ArchType.DOOR_WINDOW) as DbCustomDoorWindow[]
    const last = doors.findLast(
      ({ customedProps }) => customedProps.name === doorWindowTypes.door && customedProps.isAutoTag,
    )
    return last?.customedProps.numberSettingParams.numberOrder ?? getNumberSetting(this.drawing).properties.numberRule
  }

  // ----- where the door is -----

  private frontAt(point: Point, shaft: Shaft): Front | undefined {
    // Half the width of the selection box is the search distance, so it follows the zoom as
    // picking does.
    const wall = wallNear(this.drawing, point, this.view.getSelectRect(point).width / 2) as Front['wall'] | undefined
    if (!wall || wall.wallType === 'arc') return undefined
    const { axis } = clearStretch(wall)
    const middle = middleOf(shaft)
    // The wall is measured from the middle of the shaft and not from the pointer, so it makes no
    // difference where along the wall the user clicks.
    const foot = axis.getNearest(middle).snapPos
    const travel = travelAt(axis, foot)
    const normal = { x: -travel.y, y: travel.x }
    // The normal may point either way, depending on how the wall was drawn. It is turned where it
    // leads from the shaft to the wall.
    const out = dot(sub(foot, middle), normal) < 0 ? negate(normal) : normal
    const reach = Math.max(...shaft.map((corner) => dot(sub(corner, middle), out)))
    // Corners may lie on either face of the wall or on its axis, hence the full thickness as
    // tolerance. With a shaft 2000 deep the reach is 1000; an axis 1100 from the middle differs by
    // 100, which a wall of 100 + 100 allows.
    const isBeside = Math.abs(dot(sub(foot, middle), out) - reach) <= wall.leftWidth + wall.rightWidth
    // The nearest point must also lie straight opposite the middle, within 1 along the wall. A
    // wall that ends before the middle of the shaft is refused this way.
    return isBeside && Math.abs(dot(sub(foot, middle), travel)) < 1 ? { wall, out } : undefined
  }

  /**
   * Returns the lift with its door, or the id of the message that explains why there is none. The
   * order of the checks decides which reason the user sees first.
   */
  private build(shaft: Shaft, { wall, out }: Front, pointer: Point): NewElevator | string {
    const { autoSize, ...car } = this.params
    const symbolId = this.doorSymbol
    if (!symbolId) return this.isComing ? 'tips.symbolLoading' : 'arch.opening.noSymbol'
    // With autoSize the width of the car isn't known yet, so the door is cut to fit further down
    // instead.
    if (!autoSize && car.doorWidth > car.elevatorWidth) return 'arch.elevator.doorTooWide'
    const place = carIn(shaft, out, sideTowards(shaft, out, pointer), { ...defaultElevator, ...car }, autoSize)
    // A shaft 1000 wide with autoSize and the counterweight beside the car leaves a car of 1000 -
    // 50 - 250 = 700, so a door of 900 becomes 700.
    const width = Math.min(car.doorWidth, place.customedProps.elevatorWidth)
    const { axis } = clearStretch(wall)
    // The door follows the car and not the middle of the shaft. In a shaft 2000 wide, a car of
    // 1600 with the counterweight at its right moves (50 + 150) / 2 = 100 to the left, and the
    // door with it.
    const at = lengthAlong(axis, place.position)
    // Other openings may already take up the wall, so the whole width of the door has to fit into
    // one free stretch.
    if (!freeStretches(wall).some((stretch) => hasRoom(stretch, at, width))) return 'arch.elevator.noDoor'
    const height = 2100
    const prefixStr = prefixFor(this.drawing, { name: doorWindowTypes.door, type: LIFT_DOOR })
    const { numberOrder } = this
    // Running numbers need a prefix to count under. Without one the tag is made from the size,
    // whatever the order says.
    const isRunning = numberOrder === 'ORDER' && Boolean(prefixStr)
    return {
      elevator: { typeName: ArchObjectNameEnum.Elevator, ...place },
      door: {
        symbolId,
        position: pointAlong(axis, at),
        // Towards the shaft: its number stands outside.
        rotate: toDegree(Math.atan2(out.x, -out.y)),
        ...{ sx: width, sy: width, sz: width },
        customedProps: {
          ...{ name: doorWindowTypes.door, type: LIFT_DOOR, width, height, wallId: wall.selId, isAutoTag: true },
          tag: isRunning ? freeNumbers(this.drawing, prefixStr, 1)[0] : sizeNumber(prefixStr, width, height),
          numberSettingParams: { prefixStr, numberOrder },
          drawingRatio: this.editor.systemSetting.globalScale,
          twistAngle: this.view.twistAngle,
        },
      },
    }
  }

  // ----- steps -----

  private explain(id = ''): void {
    // This runs on every pointer move that shows the lift; an unchanged hint is left alone.
    if (id === this.reason) return
    this.reason = id
    if (id) this.setHint(this.text(id))
    else this.clearHint()
  }

  override onStartStage(stage: number): void {
    // Forgetting the last reason lets the same hint be given again in the new stage.
    this.reason = ''
    this.missed = ''
    const OppositeCorner = stage === OTHER_CORNER
    this.startPos = OppositeCorner ? this.corner : undefined
    this.setCursor('cross')
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true, OppositeCorner })
    this.setMessage(this.text(prompts[stage] ?? prompts[CORNER]))
  }

  override onUpdate(stage: number): void {
    const point = this.acquirePoint()?.point
    if (!point) return
    // The corner can be missing if no point was acquired when the first stage ended; then no shaft
    // is formed.
    if (stage === OTHER_CORNER && this.corner) {
      this.shaft = shaftBetween(this.corner, point, unitAt(this.view.coordinate.currentAngle))
      this.showShaft()
    } else if (stage === DOOR && this.shaft) {
      this.front = this.frontAt(point, this.shaft)
      this.showLift(point)
    } else if (stage === SIDE) this.showLift(point)
  }
  private showShaft(): void {
    const { shaft } = this
    // The remainder joins the fourth corner to the first. Without a shaft dataArray is undefined,
    // and so is the preview entity.
    const dataArray = shaft?.map((startPoint, i) => ({
      ...{ type: 'line', startPoint, endPoint: shaft[(i + 1) % 4], startWidth: 0, endWidth: 0 },
    }))
    this.setPreviewEntity('shaft', dataArray && { typeName: ObjectNameEnum.PolylinePlus, dataArray, closed: true })
  }
  private showLift(pointer: Point): void {
    const { shaft, front } = this
    // While the wall is being looked for, the counterweight is behind the car.
    const towards = this.currentStage === SIDE || !shaft || !front ? pointer : sub(middleOf(shaft), front.out)
    const built = shaft && front ? this.build(shaft, front, towards) : undefined
    // Replaced on each call, so a failed build also drops an earlier result and the click that
    // would have placed it.
    this.result = typeof built === 'object' ? built : undefined
    const { selId: layerId } = createPreviewLayerByFunction(LayerTranslateKeyEnum.ELEVATOR, this.drawing)
    const look = { color: 'ByLayer', lineType: 'ByLayer', layerId }
    this.setPreviewEntity('lift', this.result && { ...look, ...this.result.elevator })
    this.doors.show(this.result ? [this.result.door] : [])
    if (front) this.missed = ''
    this.explain(typeof built === 'string' ? built : this.missed)
  }

  /** The lengths of two sides that meet. */
  private get shaftSize(): readonly [number, number] {
    // Call it only once the shaft is there; canMoveToNextStage checks that first. Corners (0, 0)
    // and (2000, 1800) along straight axes give 2000 and 1800.
    const [a, b, c] = this.shaft as Shaft
    return [distance(a, b), distance(b, c)]
  }

  protected override get awaitsSymbol(): boolean {
    return this.isComing && this.currentStage >= DOOR && !this.doorSymbol
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // Enter alone doesn't count as a point: there has to be a click or typed input.
    if (source !== 'click' && !this.values.typed) return false
    if (stage === CORNER) return true
    if (stage === OTHER_CORNER) {
      if (!this.shaft) return false
      const size = this.shaftSize
      // A car that adapts has no size to compare with, so each side of the shaft just needs 500.
      const isLarge = this.params.autoSize ? Math.min(...size) >= 500 : isShaftLargeEnough(size, this.params)
      if (!isLarge) this.explain('arch.elevator.shaftTooSmall')
      return isLarge
    }
    if (stage === DOOR && !this.front) {
      // Kept in missed, because the next pointer move calls explain again and would otherwise wipe
      // the hint at once.
      this.missed = whyNoWall(this, this.acquirePoint()?.point, 'arch.elevator.noWallBeside')
      this.explain(this.missed)
    }
    // The result dates from the last pointer move, and the wall may have been erased since.
    return this.result !== undefined && !this.front?.wall.isDestroyed()
  }

  override onStopStage(stage: number): void {
    if (stage === CORNER) this.corner = this.acquirePoint()?.point
    if (stage !== SIDE || !this.result) return
    // Has to come before startAgain, which clears the result.
    void this.submit(this.result)
    this.startAgain()
  }
  private startAgain(): void {
    this.corner = undefined
    this.shaft = undefined
    this.front = undefined
    this.result = undefined
    // The shaft is already cleared here, so this call takes its outline away.
    this.showShaft()
    this.setPreviewEntity('lift')
    this.doors.clear()
    this.resetStage(CORNER)
  }

  /** Back to the first corner before the command ends. */
  override onEsc(): void {
    if (this.currentStage === CORNER) super.onEsc()
    else this.startAgain()
  }
  override cleanup(): void {
    this.doors.clear()
    super.cleanup()
  }
}
