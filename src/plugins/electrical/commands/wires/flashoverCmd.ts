/*
 * Asks for a chain of straight and round pieces and commits it as one wire, a ground wire or a
 * lightning conductor depending on the command name. The jig has a single stage that is restarted
 * after an answer, so its fields decide what the next answer means: first points of the path,
 * then, for a lightning conductor, a point on one side, and last a typed distance. The finished
 * path is handed to the command, which creates the wire in one transaction.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { BaseJig } from '#commands/framework/stages/baseJig.ts'
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { GeoPolyline, getPolylineOffsetCurves } from '#geometry/polyline/polyline.ts'
import { sectionBetween } from '#plugins/arch/commands/shared/pathJig.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import { createWires } from '../../objects/wires/createWires.ts'
import { WiringPosition } from '../../objects/wires/props.ts'
import { JDFL } from '../../settings/wireLayers.ts'

interface Path {
  dataArray: PolylineItem[]
}

/** The path beside the drawn one, towards a point. At no distance it stays. */
export function besidePath(dataArray: PolylineItem[], towards: Point | undefined, distance: number): PolylineItem[] {
  // A negative distance counts as 0, so -5 leaves the path where it is. The same array comes back
  // in that case, as it does without a side or without pieces.
  const away = Math.max(0, distance)
  if (!towards || !away || !dataArray.length) return dataArray
  // Only the first offset curve is used. If the offset yields no pieces, the drawn path is kept,
  // because an empty one would make onEnd commit nothing.
  const [moved] = getPolylineOffsetCurves(new GeoPolyline(dataArray), away, towards)
  return moved?.dataArray.length ? moved.dataArray : dataArray
}

/** Draws a path of straight and round pieces. That of a lightning conductor may then be moved to one side. */
class FlashoverJig extends BaseJig<Path> {
  /**
   * Finished pieces only, each beginning where the one before it ended.
   */
  private readonly dataArray: PolylineItem[] = []
  /**
   * Where the next piece begins; undefined until the first point is given.
   */
  private from?: Point
  /**
   * End of an arc whose through point is still to come. It is set only between those two clicks.
   */
  private arcEnd?: Point
  private isRound = false
  /** The path is drawn, and its distance is asked for. */
  private isDrawn = false
  private side?: Point

  private get isGroundWire(): boolean {
    return this.attrs.cmd.attrs.cmdName === ElecObjectNameEnum.GROUND_WIRE
  }

  override onStartStage(): void {
    const { isDrawn, arcEnd, from } = this
    this.setUserInputControls({ DrawAcquireInputLine: false })
    if (isDrawn) {
      this.setMessage(this.text(this.side ? 'electrical.path.distance' : 'electrical.path.side'))
      return
    }
    // While an arc waits for its through point both arcEnd and from are set, so arcEnd has to be
    // tested first.
    const prompt = arcEnd ? 'arch.path.through' : from ? 'electrical.path.next' : 'electrical.path.start'
    this.setMessage(this.text(prompt), this.words())
  }
  private words(): Keyword[] {
    // The pending arc end is dropped with the change of mode. If it stayed, the next point would
    // still be taken as a through point although straight pieces are now being drawn.
    const turn = () => {
      this.isRound = !this.isRound
      this.arcEnd = undefined
      this.resetStage(0)
    }
    const exit = () => this.finish()
    return [
      this.isRound
        ? { intlId: 'electrical.wires.line', abbreviation: 'L', skipEnter: true, handle: turn }
        : { intlId: 'arch.path.arc', abbreviation: 'A', skipEnter: true, handle: turn },
      ...(this.from ? [{ intlId: 'cmd.undo', abbreviation: 'U', skipEnter: true, handle: () => this.back() }] : []),
      { intlId: 'cmd.exit', abbreviation: 'X', handle: exit },
    ]
  }

  /**
   * Without a start there is no piece. In round mode, before the arc's end is fixed, this gives a
   * straight piece, which serves as the preview towards that end.
   */
  private sectionTo(point: Point): PolylineItem | undefined {
    const { from, arcEnd } = this
    return from && (arcEnd ? sectionBetween(from, arcEnd, point) : sectionBetween(from, point))
  }
  private show(dataArray: PolylineItem[]): void {
    const look = { color: DEFAULT_COLOR.previewColor, lineType: 'Continuous', closed: false }
    const record = { typeName: ObjectNameEnum.PolylinePlus, dataArray, ...look }
    this.setPreviewEntity('path', dataArray.length ? record : undefined)
  }
  override onUpdate(): void {
    if (this.isDrawn && this.side) {
      this.acquireNumber({ clearInput: false })
      return
    }
    const point = this.acquirePoint()?.point
    if (this.isDrawn || !point) return
    const section = this.sectionTo(point)
    this.show(section ? [...this.dataArray, section] : [...this.dataArray])
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    // Once the side is known only a typed number counts; a click cannot give the distance.
    if (this.isDrawn && this.side) return this.values.typed?.number !== undefined
    if (source !== 'click' && !this.values.typed) return false
    const point = this.acquirePoint()?.point
    // A straight piece or an arc's end on the starting point is refused, since the piece would
    // have no length. The through point and the side are not compared with the start.
    return point !== undefined && !(this.from && !this.isDrawn && !this.arcEnd && samePoint(this.from, point))
  }
  override onStopStage(): void {
    if (this.isDrawn && this.side) {
      this.end({ dataArray: besidePath(this.dataArray, this.side, this.values.typed?.number ?? 0) })
      return
    }
    // The cast relies on canMoveToNextStage, which lets this branch be reached only with a point.
    const point = this.acquirePoint()?.point as Point
    if (this.isDrawn) this.side = point
    else if (this.from && this.isRound && !this.arcEnd) this.arcEnd = point
    else {
      // An arc is clicked as start, end, through point. With from (0,0), arcEnd (10,0) and a click
      // at (5,5), the piece runs to (10,0), and the next one begins there, not at the click. The
      // very first point makes no piece and only sets from.
      const section = this.sectionTo(point)
      if (section) this.dataArray.push(section)
      this.from = this.arcEnd ?? point
      this.arcEnd = undefined
      this.startPos = this.from
    }
    this.resetStage(0)
  }

  /**
   * Takes back one answer: a pending arc end first, otherwise the last piece, whose start becomes
   * the current point again. When no piece is left, pop gives undefined and the path waits for a
   * new first point.
   */
  private back(): void {
    if (this.arcEnd) this.arcEnd = undefined
    else this.from = this.dataArray.pop()?.startPoint
    this.startPos = this.from
    this.show([...this.dataArray])
    this.resetStage(0)
  }

  /** An empty Enter: the path is drawn, then it stays where it is. */
  private finish(): void {
    // A pending arc end is not in dataArray and is lost here. Once isDrawn is set, a further empty
    // Enter ends with the path unmoved, even if a side was already chosen.
    const { dataArray, isDrawn, isGroundWire } = this
    if (!dataArray.length) this.cancel()
    else if (isDrawn || isGroundWire) this.end({ dataArray })
    else {
      this.isDrawn = true
      this.startPos = undefined
      // Shows the finished pieces alone, without the one that followed the cursor.
      this.show(dataArray)
      this.resetStage(0)
    }
  }
  override onEnterEmpty(): void {
    this.finish()
  }
}

/** Draws a lightning conductor or a ground wire, on the layer of its kind. */
export default class FlashoverCmd extends BaseCmd<Path> {
  override initJig(attrs: this['attrs']) {
    return new FlashoverJig(attrs)
  }
  override onEnd(path?: Path): Promise<unknown> | undefined {
    if (!path?.dataArray.length) return undefined
    const isGroundWire = this.attrs.cmdName === ElecObjectNameEnum.GROUND_WIRE
    const [name, category, wiringName] = isGroundWire
      ? (['GroundWireCmd', JDFL.jd, ElecObjectNameEnum.GROUND_WIRE] as const)
      : (['FlashoverCmd', JDFL.js, ElecObjectNameEnum.FLASHOVER] as const)
    return commitChanges(this, name, [], (transaction) => {
      createWires([{ path: path.dataArray, category, wiringName, wiringPosition: WiringPosition.none }], transaction)
    })
  }
}
