import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { toRadian, unitAt } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, rotateVector, sub } from '#geometry/base/vec.ts'
import type { Placed } from './placed.ts'
import { SymbolJig } from './symbolJig.ts'

const ORIGIN = { x: 0, y: 0 }

interface PlacedAttrs {
  position: Point
  rotate: number
  sx: number
  sy: number
  customedProps?: object
}

const isMirrored = ({ sx, sy }: PlacedAttrs): boolean => sx * sy < 0
/** Of its own x axis, in degrees. */
const directionOf = ({ rotate, sx }: PlacedAttrs): number => rotate + (sx < 0 ? 180 : 0)

/**
 * An object hangs on the pointer, where keys turn and mirror it. A click leaves it there as it is shown, and the next one
 * hangs on the pointer. `sample` says what it is, unturned.
 */
export abstract class HeldJig<P extends object> extends SymbolJig<P, Placed[]> {
  /** The identifier of the layer on which it is shown meanwhile. */
  protected abstract previewLayer(): string | undefined
  /** What is said while it hangs on the pointer; else that its place is asked for. */
  protected placePrompt?: string
  private held?: DbEntity
  /** As it lay when it was taken into the hand. */
  private unturned?: PlacedAttrs
  /** Its symbol was still on its way when it was looked for. */
  private isLate = false
  /** From the pointer to the place of the object. */
  private offset: Point = ORIGIN
  private at: Point = ORIGIN
  /** While the pointer says how far to turn, or where to hold the object. */
  private asking?: 'angle' | 'base'

  /** Nothing while there is nothing to place. */
  protected abstract sample(): Placed | undefined
  /** In degrees, where something there says how it has to lie. */
  protected angleAt?(point: Point): number | undefined
  /** Lays it into what is below the pointer. */
  protected layIn?(held: DbEntity, point: Point): void
  /** The same with other values, which lies as the one before did. */
  protected onHeldAgain?(held: DbEntity): void

  private get place(): PlacedAttrs | undefined {
    return this.held?.attrs as PlacedAttrs | undefined
  }

  // ----- what hangs on the pointer -----

  /** A new one, unturned as the user sees the drawing. */
  protected hold(): void {
    const record = this.sample()
    this.isLate = !record && super.awaitsSymbol
    this.offset = ORIGIN
    this.asking = undefined
    const look = { layerId: this.previewLayer(), color: 'ByLayer', lineType: 'ByLayer', parent_id: this.drawing.id }
    const { currentRotate: rotate } = this.view.coordinate
    this.held = this.setPreviewEntity('held', record && { ...look, position: this.at, rotate, ...record })
    this.unturned = this.place
  }
  /** Whoever changes a value of it has not turned it back. */
  private holdAsTurned(): void {
    const { place: former, unturned, offset } = this
    this.hold()
    const { held } = this
    if (!held || !former || !unturned) return
    this.offset = offset
    this.change((one) => {
      if (isMirrored(former) !== isMirrored(unturned)) one.mirror?.(this.at, add(this.at, unitAt(0)))
      const turned = directionOf(former) - directionOf(unturned)
      const own = directionOf(one.attrs as PlacedAttrs) - directionOf(this.unturned as PlacedAttrs)
      if (turned !== own) one.rotate?.(toRadian(turned - own), this.at)
      one.translate?.(offset)
    })
    this.onHeldAgain?.(held)
  }
  protected drop(): void {
    this.held = this.setPreviewEntity('held')
  }

  private change(change: (held: DbEntity) => void): void {
    const { held } = this
    if (!held) return
    change(held)
    this.drawing.updateEntity(held)
  }
  private follow(point: Point): void {
    this.at = point
    this.change((held) => held.translate?.(sub(add(point, this.offset), this.place?.position ?? point)))
    const angle = this.angleAt?.(point)
    const place = this.place
    if (place && angle !== undefined && angle !== place.rotate)
      this.change((held) => held.rotate?.(toRadian(angle - place.rotate), place.position))
    if (this.layIn) this.change((held) => this.layIn?.(held, point))
  }
  /** About the pointer, or where that was when something drew the object to itself. */
  private turn(change: (held: DbEntity, at: Point) => void): void {
    const at = this.layIn && this.place ? sub(this.place.position, this.offset) : this.at
    this.change((held) => change(held, at))
    if (this.place) this.offset = sub(this.place.position, at)
    if (this.layIn) this.change((held) => this.layIn?.(held, this.at))
  }
  private mirror(along: number): void {
    const way = unitAt(this.view.coordinate.currentAngle + along)
    this.turn((held, at) => held.mirror?.(at, add(at, way)))
  }

  /** As it is shown. */
  protected placed(): Placed[] {
    const record = this.sample()
    if (!record || !this.place) return []
    const { rotate, sx, sy, customedProps } = this.place
    // Moving there step by step has rounded it.
    const position = add(this.at, this.offset)
    return [{ ...record, position, rotate, sx, sy, ...(customedProps && { customedProps }) }]
  }

  // ----- keys -----

  protected get turningKeywords(): Keyword[] {
    const key = (abbreviation: string, name: string, handle: () => void): Keyword => ({
      intlId: `arch.dRunStair.${name}`,
      abbreviation,
      skipEnter: true,
      handle,
    })
    const ask = (asking: 'angle' | 'base') => () => {
      this.asking = asking
      this.resetStage(0)
    }
    return [
      key('A', 'turn90', () => this.turn((held, at) => held.rotate?.(Math.PI / 2, at))),
      key('S', 'turnLR', () => this.mirror(Math.PI / 2)),
      key('D', 'turnUD', () => this.mirror(0)),
      key('R', 'changeAngle', ask('angle')),
      key('T', 'changeBasePoint', ask('base')),
    ]
  }

  // ----- steps -----

  override onStartStage(_stage: number): void {
    if (!this.held) this.hold()
    const { asking } = this
    const isAngle = asking === 'angle'
    this.startPos = isAngle ? this.place?.position : undefined
    this.setUserInputControls({ DrawAcquireInputLine: isAngle, PressEnterToCancelJig: !asking })
    if (isAngle) this.setMessage(this.text('cmd.specify.A', { A: 'arch.dRunStair.angle' }))
    else if (asking) this.setMessage(this.text('cmd.specify.A', { A: 'noun.point.base' }))
    else if (this.placePrompt) this.setMessage(this.text(this.placePrompt), this.turningKeywords)
    else {
      const values = { A: 'arch.dRunStair.pointPos', B: '[]' }
      this.setMessage(this.text('cmd.specify.AorB', values), this.turningKeywords)
    }
  }

  override onUpdate(_stage: number): void {
    // The panel may have brought the symbol before anybody was told.
    if (this.isLate && !this.awaitsSymbol) this.hold()
    const { asking, held } = this
    if (asking === 'angle') this.turnTo(this.acquireAngle(this.startPos)?.turn)
    else {
      const point = this.acquirePoint()?.point
      if (point && !asking && held) this.follow(point)
      else if (point) this.at = point
    }
  }
  /** It turns about its own place, and the pointer goes on holding it where it did. */
  private turnTo(turn: number | undefined): void {
    const place = this.place
    if (!place || turn === undefined) return
    const by = turn - toRadian(place.rotate)
    this.change((held) => held.rotate?.(by, place.position))
    this.offset = rotateVector(this.offset, by)
  }

  protected override get awaitsSymbol(): boolean {
    return !this.held && !this.asking && super.awaitsSymbol
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    if (!this.held || (source !== 'click' && !this.values.typed)) return false
    if (this.asking === 'angle') {
      const isShown = this.acquireAngle() !== undefined
      if (!isShown) this.setHint(this.text('tips.noDirection'))
      return isShown
    }
    return !!this.acquirePoint()?.point
  }

  override onStopStage(_stage: number): void {
    const { asking, at } = this
    if (asking === 'base' && this.place) this.offset = sub(this.place.position, at)
    if (asking) this.asking = undefined
    else {
      void this.submit(this.placed())
      this.hold()
    }
    this.resetStage(0)
  }

  /** Whoever gives up turning still has the object in hand. */
  override onEsc(): void {
    if (this.asking) this.holdAgain()
    else super.onEsc()
  }
  override onEnterEmpty(source?: StepSource): void {
    if (this.asking) this.holdAgain()
    else super.onEnterEmpty(source)
  }
  private holdAgain(): void {
    this.asking = undefined
    this.resetStage(0)
  }

  protected override onParamsChanged(_changes: Partial<P>): void {
    if (!this.isRunning) return
    this.holdAsTurned()
    this.resetStage(0)
  }
}
