import { readAngle } from '#common/numbers/numberForms.ts'
import { plainSigns } from '#common/page/typing.ts'
import { directionAngle, toDegree, toRadian } from '#geometry/base/angle.ts'
import { CoordinateType } from '#editor/settings/defaults.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, distance, pointTowards, polar, samePoint } from '#geometry/base/vec.ts'
import type { ViewHost } from '../host.ts'
import type { InputPort, TypedPoint } from './inputPort.ts'
import { InputMode, JigAcquireInputMode } from './vocabulary.ts'

export interface AcquirePointOptions {
  /** Only a point that was clicked or typed, not the one that follows the pointer. */
  isEnsurePoint?: boolean
  /** Where a dragged end stood: an extension and typed points count from here. */
  extendFrom?: Point
  /** Only the distance from the last point counts, so that a typed length needs no direction. */
  isLengthEnough?: boolean
  /** The point only shows a length, such as a radius: what is typed is that, also with a decimal comma. */
  isLengthMeant?: boolean
  /** Where a typed length leads while the pointer rests at its start: the last direction, or the usual side. */
  onwards?: Point
  /** False lets the pointer go where it wants in this step. */
  isUseSnap?: boolean
  /** False leaves out only the fixed directions from the last point. */
  isUsePolar?: boolean
  [key: string]: unknown
}

export interface AcquireDistanceOptions {
  /** The pointer doesn't count, only what is typed. */
  isUseDynamicInputValueOnly?: boolean
  /** Empties the input afterwards. */
  clearInput?: boolean
  /** Where its point lies while the pointer rests at the start. */
  onwards?: Point
  /** The length only says where something stands, which a typed point does as well. */
  isPlace?: boolean
}

/** An angle as it was shown or typed. */
export interface AcquiredAngle {
  /** In degrees from the user's x axis; only a typed one may be negative. */
  angle: number
  /** The same direction in radians from the x axis of the drawing. */
  turn: number
  /** What it means as a turn by so much, in degrees: that begins nowhere, wherever the drawing has its 0. */
  amount: number
  text?: string
}

/** What was typed for the present step, read as that step needs it. */
export interface TypedValue {
  text: string
  point?: Point
  distance?: number
  /** Degrees. */
  angle?: number
  number?: number
  /** A length or a direction alone, while the pointer rests where it counts from. */
  isAimless?: boolean
}

export interface ValueHost {
  readonly inputViewController: InputPort
  readonly view: Pick<ViewHost, 'coordinate' | 'drawing'>
  startPos?: Point
  lastPos?: Point
  mousePos?: Point
  /** The point that was clicked. */
  nextPos?: Point
}

/**
 * The value that a step is waiting for. Nothing here waits: asking for a value says what the step needs, and gives what
 * pointer and keyboard say at this moment.
 */
export class ValueInput {
  mode = JigAcquireInputMode.Null
  typed?: TypedValue
  extendFrom?: Point
  private isLengthEnough?: boolean
  private onwards?: Point
  private isPlace = false
  private isLengthMeant = false
  /** How the pointer snaps in this step. */
  snapping: Pick<AcquirePointOptions, 'isUseSnap' | 'isUsePolar'> & { isUseOrtho?: boolean } = {}

  constructor(private readonly host: ValueHost) {}

  /** One number is asked for, so that a comma in it is a decimal sign and parts no coordinates. */
  get isValueAsked(): boolean {
    const { Number, Angle, Distance, Point } = JigAcquireInputMode
    const { mode, isPlace, isLengthMeant } = this
    if (mode === Distance) return !isPlace
    return mode === Number || mode === Angle || (mode === Point && isLengthMeant)
  }

  reset(): void {
    this.mode = JigAcquireInputMode.Null
    this.extendFrom = undefined
    this.snapping = {}
    this.forget()
  }
  forget(): void {
    this.typed = undefined
    this.host.nextPos = undefined
  }

  // ----- typing -----

  /**
   * Takes a typed text for the step. A direction alone, such as "<45", only holds the pointer to it; "aimless" is a
   * length that leads nowhere, and nothing comes back when the text can't be what the step needs.
   */
  accept(text: string): 'value' | 'direction' | 'aimless' | undefined {
    const { mode, host } = this
    const { inputViewController: input } = host
    if (mode !== JigAcquireInputMode.String && mode !== JigAcquireInputMode.Angle && plainSigns(text).startsWith('<')) {
      const parsed = input.getInputObject(text)
      if (parsed.type !== 'angle' || !host.startPos) return undefined
      input.lockAngle(parsed.value)
      return 'direction'
    }
    const typed = this.read(text)
    if (typed?.isAimless) return typed.angle === undefined ? 'aimless' : 'direction'
    this.typed = typed
    return typed && 'value'
  }

  read(text: string): TypedValue | undefined {
    const { mode, host } = this
    const { inputViewController: input, startPos } = host
    if (mode === JigAcquireInputMode.String) return { text }
    const isAngle = mode === JigAcquireInputMode.Angle || input.inputMode === InputMode.ANGLE
    const parsed = input.getInputObject(text, { isAngle, isValue: this.isValueAsked })
    if (parsed.type === 'text') return undefined
    const point = parsed.type === 'point' ? this.pointOf(parsed) : undefined
    const number = parsed.type === 'point' ? undefined : parsed.value
    switch (mode) {
      case JigAcquireInputMode.Number:
        return number === undefined ? undefined : { text, number }
      case JigAcquireInputMode.Angle:
        return { text, point, angle: number ?? (startPos && point && this.angleTo(startPos, point)) }
      case JigAcquireInputMode.Distance:
        return { text, point, distance: number ?? (startPos && point && distance(startPos, point)) }
      case JigAcquireInputMode.SelectionSet:
        return undefined
      default:
        if (point) return { text, point }
        return this.towardsPointer(text, number as number, parsed.type === 'angle')
    }
  }

  /** Where a typed point lies. Before there is a point in this command, "@" counts from the last one of any. */
  readonly pointOf = (typed: TypedPoint): Point => {
    const { inputViewController: input, startPos } = this.host
    const last = typed.coordinate === CoordinateType.RELATIVE ? input.lastPoint : undefined
    return input.getPosition(this.extendFrom ?? startPos ?? last, typed)
  }

  /** A length or a direction alone: the pointer gives the other. Before it was over the drawing, the user's x axis. */
  private towardsPointer(text: string, typed: number, isAngle: boolean): TypedValue | undefined {
    const { inputViewController: input, startPos, view } = this.host
    if (!startPos) return undefined
    const axis = view.coordinate.currentAngle
    const mousePos = this.host.mousePos ?? polar(startPos, 1, axis)
    const isExtension = !isAngle && input.inputMode === InputMode.EXTEND_LENGTH && this.extendFrom
    const value = isExtension ? typed + distance(startPos, isExtension) : typed
    if (isAngle) {
      input.lockAngle(value)
      const point = input.getEndPos(startPos, mousePos)
      return { text, angle: value, point, ...(samePoint(startPos, point) && { isAimless: true }) }
    }
    const point = this.pointAt(startPos, mousePos, value)
    if (point) return { text, distance: value, point }
    return this.isLengthEnough
      ? { text, distance: value, point: polar(startPos, value, axis) }
      : { text, isAimless: true }
  }
  /** Nothing when neither the pointer nor the step says where it leads. */
  private pointAt(start: Point, mouse: Point, length: number): Point | undefined {
    const { inputViewController: input } = this.host
    const { onwards } = this
    if (!samePoint(start, input.getPointAt(start, mouse, 1))) return input.getPointAt(start, mouse, length)
    return onwards && pointTowards(start, add(start, onwards), length)
  }

  // ----- values -----

  private angleTo(from: Point, to: Point): number {
    return toDegree(directionAngle(from, to) - this.host.view.coordinate.currentAngle)
  }

  private begin(mode: JigAcquireInputMode, base?: Point): void {
    const { host } = this
    const { inputViewController: input } = host
    const isAngle = mode === JigAcquireInputMode.Angle
    const isNew = this.mode !== mode
    const isFirst = base && !host.startPos
    // Where a stage asks for an angle, a number stays one, though it looks where the pointer is as well.
    const isLooking = this.mode === JigAcquireInputMode.Angle && mode === JigAcquireInputMode.Point
    if (!isLooking) this.mode = mode
    if (base) host.startPos = base
    const isUnset = isFirst && input.inputMode === InputMode.INPUT
    // Of a segment only its angle is shown then, and what is typed has to go there.
    const isOther = isNew && isAngle && input.inputMode === InputMode.LENGTH
    if (isUnset || isOther) input.setInputMode(isAngle ? InputMode.ANGLE : InputMode.LENGTH)
  }

  /** Where the pointer is, or what it stands for while something is locked. */
  private get cursor(): Point | undefined {
    const { nextPos, mousePos, startPos, inputViewController } = this.host
    return nextPos ?? (mousePos && inputViewController.getEndPos(startPos, mousePos))
  }

  acquirePoint(
    base?: Point,
    {
      isEnsurePoint,
      extendFrom,
      isLengthMeant = false,
      isLengthEnough = isLengthMeant,
      onwards,
      isUseSnap,
      isUsePolar,
    }: AcquirePointOptions = {},
  ): { point: Point; text?: string } | undefined {
    this.begin(JigAcquireInputMode.Point, base)
    this.extendFrom = extendFrom
    this.isLengthEnough = isLengthEnough
    this.isLengthMeant = isLengthMeant
    this.onwards = onwards
    this.snapping = { isUseSnap, isUsePolar }
    const { typed, host } = this
    const point = typed?.point ?? (isEnsurePoint ? host.nextPos : this.cursor)
    if (!point) return undefined
    host.lastPos = point
    return typed?.point ? { point, text: typed.text } : { point }
  }

  /** With the point at that distance in the direction of the pointer. */
  acquireDistance(
    base?: Point,
    { isUseDynamicInputValueOnly = false, clearInput = false, onwards, isPlace = false }: AcquireDistanceOptions = {},
  ): { distance: number; point?: Point; text?: string } | undefined {
    this.begin(JigAcquireInputMode.Distance, base)
    this.onwards = onwards
    this.isPlace = isPlace
    const { host, cursor } = this
    const { startPos, mousePos, inputViewController: input } = host
    // What the program writes into the field follows the pointer.
    const isPending = isUseDynamicInputValueOnly && !this.typed && !input.inputFromProgram
    const typed = isPending ? this.read(input.acquireString()) : this.typed
    if (clearInput) input.clearAcquireInput()
    if (typed?.distance !== undefined) {
      const point = typed.point ?? (startPos && this.pointAt(startPos, mousePos ?? startPos, typed.distance))
      return { distance: typed.distance, point, text: typed.text }
    }
    if (!startPos || !cursor || isUseDynamicInputValueOnly) return undefined
    host.lastPos = cursor
    return { distance: distance(startPos, cursor), point: cursor }
  }

  /** Nothing while the pointer rests where the angle counts from, and nobody has typed one. */
  acquireAngle(base?: Point): AcquiredAngle | undefined {
    this.begin(JigAcquireInputMode.Angle, base)
    const { host, cursor } = this
    const { startPos, inputViewController: input } = host
    const isShown = startPos !== undefined && cursor !== undefined && !samePoint(startPos, cursor)
    const typed = this.typed ?? (isShown || input.inputFromProgram ? undefined : this.read(input.acquireString()))
    if (typed?.angle !== undefined) return { ...this.turned(typed.angle, typed), text: typed.text }
    if (!isShown) return undefined
    host.lastPos = cursor
    return this.turned(this.angleTo(startPos, cursor))
  }
  private turned(angle: number, typed?: TypedValue): AcquiredAngle {
    const { coordinate, drawing } = this.host.view
    const { angleUnits, angleDir, angleBase = 0 } = drawing.systemVariable
    const turn = toRadian(angle) + coordinate.currentAngle
    if (!typed || typed.point) return { angle, turn, amount: angle - angleBase }
    const counted = readAngle(plainSigns(typed.text).replace('<', ''), { angleUnits })
    return { angle, turn, amount: angleDir ? -counted : counted }
  }
}
