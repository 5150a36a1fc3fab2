/*
 * Runs the interactive placing of standpipes, as a loop of one or two clicks. The first click
 * finds a place, free or beside a wall, for a new standpipe or picks the one that stands there;
 * with labels on, it waits in pending until the second click sets the label. Then the result is
 * submitted, the number moves on and the loop starts again. Next numbers are kept for each system
 * in numberMap, which holds for one drawing only. Subclasses supply the settings, the first number
 * and the test for walls.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { type Counted, numberAgain, type Numbered, NumberTrail, withCounted } from '../placing/numberTrail.ts'
import { symbolRatio } from '../placing/symbolRatio.ts'
import { standpipeAt, standpipeNumbers } from './finding.ts'
import { sideAway, type StandpipeLabelProps } from './labelShape.ts'
import { increaseNumber } from '../numbers.ts'
import {
  boxAround,
  type IsWall,
  placeAlongWall,
  placeInBox,
  placeInCorner,
  wallAt,
  wallsNear,
} from '../placing/besideWalls.ts'
import type { DbStandpipe, StandpipeProps } from './standpipe.ts'

/**
 * The values also end message keys of the panel, so they can't be renamed alone.
 */
export const StandpipeArrangementType = {
  ANYWHERE: 'anywhere',
  IN_THE_WALL_CORNER: 'inTheWallCorner',
  ALONG_THE_WALL: 'alongTheWall',
} as const
export type StandpipeArrangementType = (typeof StandpipeArrangementType)[keyof typeof StandpipeArrangementType]

/** What the panel asks for. */
export interface StandpipeParams {
  pipeType: string
  number: string
  /** The next number of each system. */
  numberMap: Record<string, string>
  /** Whose numbers these are. */
  numberedIn?: { drawing?: string }
  /** Those that were placed lately. */
  counted?: readonly Counted[]
  diameter: number
  /** Metres. */
  bottomElevation: number
  topElevation: number
  arrangementType: StandpipeArrangementType
  /**
   * From 0 to 8, row by row from the upper left of the box; 4 is the middle.
   */
  arrangePosition: number
  borderWidth: number
  borderHeight: number
  distanceToWall: number
  isDimension: boolean
  buildingCode: string
}

/** What the setting has for the standpipes of a system. */
export interface StandpipeSetting {
  /** With which their labels begin. */
  dimCode: string
  look: Pick<StandpipeProps, 'material' | 'radius' | 'radiusOfSmallCircle'>
}

export interface PlacedStandpipe {
  position: Point
  props: Partial<StandpipeProps>
  /** Without the link to its standpipe. */
  label?: Partial<StandpipeLabelProps>
  /** One that stands there already, and only gets a label. */
  known?: DbStandpipe
}

const PLACE = 0
const LABEL = 1

/** Places standpipes one after the other; with labels every second click says where the label stands. */
export abstract class StandpipeJig extends ParamsJig<StandpipeParams, PlacedStandpipe> {
  protected abstract readonly standpipeType: string
  protected abstract readonly isWall: IsWall
  protected abstract getSettingByPipeType(pipeType: string): StandpipeSetting
  /** The number with which a system begins in this drawing. */
  protected abstract firstNumber(pipeType: string): string
  /** The standpipe that waits for its label. */
  private pending?: PlacedStandpipe
  private readonly numbers = new NumberTrail<Numbered & { system: string }>()
  /**
   * The parameters that were last acted on, to tell in onParamsChanged what is new. Unset until
   * onPrepare is through with its own changes.
   */
  private inForce?: Pick<StandpipeParams, 'pipeType' | 'arrangementType' | 'isDimension'>

  override onPrepare(): void {
    const { pipeType, numberedIn } = this.params
    const { id: drawing } = this.drawing
    const isOther = numberedIn && numberedIn.drawing !== drawing
    // Numbers of another drawing don't count here, so the map starts empty; without numberedIn the
    // map is taken as it is.
    const numberMap = (!isOther && this.params.numberMap) || {}
    // A system that has a next number goes on with it, after a check for standpipes that are gone;
    // one without starts at its first number.
    const number = numberMap[pipeType] ? this.withoutGone(this.params.number, pipeType) : this.firstNumber(pipeType)
    this.changeParams({ numberMap, number, numberedIn: { drawing } })
    // Set after changeParams, so the changes above don't pass as input of the user.
    this.inForce = { ...this.params }
    super.onPrepare()
  }

  private withoutGone(next: string, system: string): string {
    const { drawing, standpipeType, params } = this
    // The numbers now in the drawing let numberAgain tell which recent ones are free again, for
    // instance after an undo.
    const there = new Set(standpipeNumbers(drawing, { standpipeType, system }))
    return numberAgain(next, { drawing: drawing.id, system }, params.counted, (number) => there.has(number))
  }

  protected override onParamsChanged(changes: Partial<StandpipeParams>): void {
    const { params, inForce } = this
    if (!inForce || !this.isRunning) return
    const isOtherSystem = params.pipeType !== inForce.pipeType
    const isOtherWay = params.arrangementType !== inForce.arrangementType || params.isDimension !== inForce.isDimension
    // Stored before changeParams below, which may lead back into this method; a second pass then
    // finds no other system.
    this.inForce = { ...params }
    if (isOtherSystem) {
      const { pipeType, numberMap } = params
      const known = numberMap[pipeType]
      this.changeParams({ number: known ? this.withoutGone(known, pipeType) : this.firstNumber(pipeType) })
    }
    // Another arrangement or a switch of labels makes the current stage meaningless, so the
    // waiting standpipe is dropped and placing starts anew.
    if (isOtherWay) this.drop()
    else super.onParamsChanged(changes)
  }

  // ----- the standpipe -----

  private placeAt(pointer: Point): Point | undefined {
    const { params, view, drawing, isWall } = this
    const { arrangementType, distanceToWall } = params
    if (arrangementType === StandpipeArrangementType.ANYWHERE)
      return placeInBox(params, pointer, view.coordinate.currentAngle)
    // The pointer may be as far from the wall as the standpipe will be. With a select box of 50
    // and a distance of 200, the search reaches 250.
    const reach = view.getSelectRect(pointer).width + distanceToWall
    const wall = wallAt(pointer, reach, { drawing, isWall })
    if (!wall) return undefined
    if (arrangementType === StandpipeArrangementType.ALONG_THE_WALL)
      return placeAlongWall(wall, pointer, distanceToWall)
    // A corner needs a second wall, so walls within 1 of either end of the axis are gathered.
    const joined = [wall.axis.start, wall.axis.end].flatMap((joint) => wallsNear(joint, 1, { drawing, isWall }))
    return placeInCorner(wall, joined, pointer, distanceToWall)
  }

  private get frame() {
    return {
      drawingRatio: symbolRatio(this),
      drawingRotate: this.view.coordinate.currentRotate,
    }
  }
  /** Where one diameter doesn't tell its size, what does. */
  protected sizeOf(_params: StandpipeParams): object {
    return {}
  }
  /** The size as its label says it, in place of the diameter. */
  protected getDimensionText(): string | undefined {
    return undefined
  }
  private standpipeTo(pointer: Point): PlacedStandpipe | undefined {
    const { pipeType: type, number, diameter, bottomElevation, topElevation } = this.params
    const position = this.placeAt(pointer)
    const { look } = this.getSettingByPipeType(type)
    const heights = { bottomElevation, topElevation }
    // What sizeOf returns is spread last and so wins over the plain diameter.
    const size = { diameter, ...this.sizeOf(this.params) }
    const known = position && standpipeAt(position, this.drawing, { standpipeType: this.standpipeType, system: type })
    const its = known?.customedProps
    // Only a real overlap in height makes it the same standpipe. From 0 to 3 and from 2 to 5
    // overlap, while 0 to 3 and 3 to 6 merely touch and give a new one above.
    if (known && its && its.bottomElevation < topElevation && bottomElevation < its.topElevation)
      return { position: known.position, props: its, known }
    return position && { position, props: { ...this.frame, ...look, ...heights, type, number, ...size } }
  }

  // ----- its label -----

  private prefixOf(pipeType: string): string {
    // With dimCode X and building 3 this gives 3-XL; a blank building leaves XL. The exchange of
    // codes in linking.ts relies on the code being the last part.
    const code = `${this.getSettingByPipeType(pipeType).dimCode}L`
    return [this.params.buildingCode.trim(), code].filter(Boolean).join('-')
  }
  private labelTo(turnPoint: Point, { position: startPoint, props }: PlacedStandpipe): Partial<StandpipeLabelProps> {
    // The panel may have gone on to another system.
    const { type = '', number: standpipeNumber = '', diameter: pipeDiameter = 0 } = props
    const label = {
      ...{ ...this.frame, startPoint, turnPoint, standpipeNumber, pipeDiameter },
      ...{ dimensionPrefix: this.prefixOf(type), pipeDim: this.getDimensionText() },
    }
    // The side is needed before the end is known, so the turn point stands in for the end.
    const away = sideAway({ ...label, endPoint: turnPoint } as StandpipeLabelProps)
    const turn = (label.drawingRotate * Math.PI) / 180
    // A stub of one unit on paper that gives the direction: at ratio 100 it is 100 long, to the
    // side that away tells.
    const length = away * label.drawingRatio
    // Its line is as long as its texts.
    return {
      ...label,
      endPoint: { x: turnPoint.x + length * Math.cos(turn), y: turnPoint.y + length * Math.sin(turn) },
    }
  }

  // ----- steps -----

  override onStartStage(stage: number): void {
    const isFree = this.params.arrangementType === StandpipeArrangementType.ANYWHERE
    this.startPos = stage === LABEL ? this.pending?.position : undefined
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true })
    this.view.snapUtil.enableSnapOptions?.([OsnapEnum.end, OsnapEnum.intersection, OsnapEnum.nearest])
    this.setMessage(
      this.text(stage === LABEL ? 'standpipe.placeLabel' : isFree ? 'standpipe.place' : 'standpipe.atWall'),
    )
  }

  override onUpdate(stage: number): void {
    // After an undo the trail gives back the number to go on with. It isn't asked while a label is
    // being placed.
    const back = stage === PLACE ? this.numbers.afterUndo() : undefined
    if (back) this.goOnWith(back.number, back.step.system)
    const pointer = this.acquirePoint()?.point
    // During the label stage the standpipe stays where it was clicked and only the label follows
    // the pointer.
    const standpipe = stage === LABEL ? this.pending : pointer && this.standpipeTo(pointer)
    const look = { color: DEFAULT_COLOR.previewColor, parent_id: this.drawing.id }
    this.setPreviewEntity(
      'standpipe',
      standpipe && {
        ...{ ...look, typeName: this.standpipeType, position: standpipe.position, customedProps: standpipe.props },
      },
    )
    const label = stage === LABEL && pointer && standpipe ? this.labelTo(pointer, standpipe) : undefined
    this.setPreviewEntity('label', label && { ...look, typeName: 'standpipeDimension', customedProps: label })
    this.setPreviewEntities('box', stage === PLACE && standpipe ? this.box(standpipe.position) : [])
  }
  private box(center: Point) {
    const { arrangementType, borderWidth, borderHeight } = this.params
    if (arrangementType !== StandpipeArrangementType.ANYWHERE || !(borderWidth > 0 && borderHeight > 0)) return []
    const corners = boxAround(center, { borderWidth, borderHeight }, this.view.coordinate.currentAngle)
    return corners.map(({ x: x1, y: y1 }, i) => {
      const { x: x2, y: y2 } = corners[(i + 1) % corners.length]
      return { typeName: ObjectNameEnum.Line, x1, y1, x2, y2, color: DEFAULT_COLOR.grey, lineType: 'DASHED' }
    })
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (source !== 'click' && !this.values.typed) return false
    const point = this.acquirePoint()?.point
    if (!point) return false
    // A label on the standpipe itself would have a leader without length.
    if (stage === LABEL) return this.pending !== undefined && !samePoint(point, this.pending.position)
    const standpipe = this.standpipeTo(point)
    // One that stands there already can only get a label, so with labels off the click would
    // achieve nothing.
    const isUseless = standpipe?.known && !this.params.isDimension
    if (standpipe && !isUseless) return true
    this.setHint(this.text(standpipe ? 'standpipe.isThere' : 'standpipe.noWall'))
    return false
  }
  override onStopStage(stage: number): void {
    const point = this.acquirePoint()?.point as Point
    const standpipe = stage === LABEL ? this.pending : this.standpipeTo(point)
    if (!standpipe) return
    if (stage === PLACE && this.params.isDimension) {
      this.pending = standpipe
      this.resetStage(LABEL)
    } else this.finish({ ...standpipe, ...(stage === LABEL && { label: this.labelTo(point, standpipe) }) })
  }

  private finish(standpipe: PlacedStandpipe): void {
    void this.submit(standpipe)
    this.recordNumber(standpipe)
    this.drop()
  }
  private recordNumber({ position, props, known }: PlacedStandpipe): void {
    // One that stood there already used up no number.
    if (known) return
    const { type: system = '', number: first = '' } = props
    const { drawing, standpipeType } = this
    const next = increaseNumber(first)
    // Asked later, not now: it tells whether the standpipe is still in the drawing.
    const stands = () => Boolean(standpipeAt(position, drawing, { standpipeType, system }))
    this.numbers.add({ first, next, stands, system })
    this.changeParams({ counted: withCounted(this.params.counted, { drawing: drawing.id, system, first, next }) })
    this.goOnWith(next, system)
  }
  private goOnWith(number: string, system: string): void {
    // The panel may show another system by now; then only the map changes, and the number shown
    // stays.
    const { numberMap, pipeType } = this.params
    this.changeParams({ ...(pipeType === system && { number }), numberMap: { ...numberMap, [system]: number } })
  }
  private drop(): void {
    this.pending = undefined
    for (const key of ['standpipe', 'label']) this.setPreviewEntity(key)
    this.setPreviewEntities('box', [])
    this.resetStage(PLACE)
  }

  // ----- a standpipe that was clicked stays, also without its label -----

  override onEsc(): void {
    // The first press stores the waiting standpipe without a label; with nothing waiting it ends
    // the command.
    if (this.pending) this.finish(this.pending)
    else this.cancel()
  }
  override onEnterEmpty(): void {
    this.onEsc()
  }
  override confirmed(): PlacedStandpipe | undefined {
    return this.pending
  }
  override end(standpipe?: PlacedStandpipe): void {
    // A standpipe handed over here hasn't gone through finish, so its number is counted now,
    // before the base class ends the jig.
    if (standpipe && !this.isStoped) this.recordNumber(standpipe)
    super.end(standpipe)
  }
}
