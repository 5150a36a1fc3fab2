import { Disposers } from '#common/disposers.ts'
import type { EventManager } from '#common/events.ts'
import type { CommandAttrs, MacroPort } from '#editor/ports.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import type { EditorHost, PointerLike } from '../framework/host.ts'
import { JigAcquireInputMode } from '../framework/input/vocabulary.ts'
import { DRAG_DISTANCE } from '../selection/pickGesture.ts'
import { AutoMacroOptionName as Option, AutoMacroType, type MacroNode, type MouseStep } from './vocabulary.ts'

type RunningJig = { acquireInputMode?: JigAcquireInputMode; mousePos?: Point }
export const jigOf = (editor: Pick<EditorHost, 'activeCmd'>): RunningJig | undefined =>
  (editor.activeCmd as { jig?: RunningJig } | undefined)?.jig

export interface RecordedEditor extends Pick<EditorHost, 'drawingView' | 'activeCmd'> {
  readonly commands?: { readonly started: EventManager<[name: string, attrs: CommandAttrs]> }
}

/** The first two say themselves when they are called; the others are no part of a macro. */
const notRecorded = new Set(['undo', 'redo', 'recordMacro', 'playMacro'])
/** Of a command's record, what another run gets by itself. */
const ownAttrs = new Set(['cmd', 'cmdName', 'view', 'drawing', 'externalUI', 'isCache'])

const isPlain = (value: unknown): boolean => {
  if (value === null || typeof value !== 'object') return typeof value !== 'function' && value !== undefined
  const prototype = Object.getPrototypeOf(value)
  return (Array.isArray(value) || prototype === Object.prototype) && Object.values(value).every(isPlain)
}

function plainAttrs(attrs: CommandAttrs): Record<string, unknown> | undefined {
  const kept = Object.entries(attrs).filter(([key, value]) => !ownAttrs.has(key) && isPlain(value))
  return kept.length ? Object.fromEntries(kept) : undefined
}

/** The last press, until the next one. */
interface Press {
  /** On the screen. */
  at: Point
  /** In the drawing; what the pointer had snapped to, when it was a click. */
  place: Point
  time: number
  /** What it has led to begins here among the steps. */
  index: number
  isHeld: boolean
  /** The script presses, pulls and releases as the user did; else it gives the point that was clicked. */
  isRaw: boolean
}

const onScreen = ({ clientX: x, clientY: y }: PointerLike): Point => ({ x, y })

/** Writes down what the user does. */
export class MacroRecorder {
  readonly steps: MacroNode[] = []
  private readonly ends = new Disposers()
  private press?: Press

  constructor(private readonly editor: RecordedEditor) {}

  start(): void {
    const { commands, drawingView: view } = this.editor
    this.ends.addAll([
      view.events.onMouseDown.addEventListener((event) => this.onDown(event)),
      view.events.onMouseMove.addEventListener((event) => this.onMove(event)),
      view.events.onMouseUp.addEventListener((event) => {
        const { press } = this
        if (!press?.isHeld) return
        if (press.isRaw) this.mouse('up', event)
        press.isHeld = false
      }),
    ])
    const started = commands?.started.addEventListener((name, attrs) => {
      // What a press starts, such as the drag of a grip, it starts again when it is played.
      if (notRecorded.has(name) || (this.press?.isRaw && this.press.isHeld)) return
      this.steps.push({ type: AutoMacroType.COMMAND, name, attrs: plainAttrs(attrs) })
    })
    if (started) this.ends.add(started)
  }

  private onDown(event: PointerEvent): void {
    if (event.button !== 0) return
    const mode = this.editor.activeCmd ? jigOf(this.editor)?.acquireInputMode : JigAcquireInputMode.SelectionSet
    const isRaw = mode === JigAcquireInputMode.SelectionSet || event.shiftKey
    const { length: index } = this.steps
    const place = this.editor.drawingView.getPosInViewportByEvent(event)
    this.press = { at: onScreen(event), place, time: event.timeStamp, index, isHeld: true, isRaw }
    if (isRaw) this.mouse('down', event)
  }

  private onMove(event: PointerEvent): void {
    const { press, steps } = this
    if (!press?.isHeld || (!press.isRaw && distance(press.at, onScreen(event)) <= DRAG_DISTANCE)) return
    if (!press.isRaw) {
      // It was taken for a click.
      steps.splice(press.index)
      press.isRaw = true
      this.option(Option.MOUSE, { event: 'down', x: press.place.x, y: press.place.y } satisfies MouseStep)
    }
    this.mouse('move', event)
  }

  stop(): void {
    this.ends.clear()
  }

  private option(name: string, attrs?: unknown): void {
    this.steps.push({ type: AutoMacroType.OPTION, name, attrs })
  }
  private mouse(kind: MouseStep['event'], event: PointerEvent): void {
    const { x, y } = this.editor.drawingView.getPosInViewportByEvent(event)
    const time = Math.round(event.timeStamp - (this.press?.time ?? event.timeStamp))
    const step = { event: kind, x, y, ...(event.shiftKey && { shiftKey: true }), ...(time && { time }) }
    this.option(Option.MOUSE, step satisfies MouseStep)
  }

  recordAction({ type, name, attrs }: Parameters<MacroPort['recorder']['recordAction']>[0]): void {
    const { press, steps } = this
    const isClick = type === AutoMacroType.OPTION && name === Option.CLICK
    const [x, y] = isClick ? String(attrs).split(',').map(Number) : []
    if (press && Number.isFinite(x + y)) press.place = { x, y }
    const last = steps.at(-1)
    if (isClick && press?.isRaw && last?.name === Option.MOUSE) Object.assign(last.attrs as MouseStep, press.place)
    else if (isClick) {
      // The point stands as text before the click that takes it.
      if (attrs !== undefined) this.option(Option.INPUT, attrs)
      this.option(Option.CLICK)
    } else if (type === AutoMacroType.OPTION && name === Option.INPUT) {
      // A length alone runs towards the pointer.
      const at = jigOf(this.editor)?.mousePos
      if (at) this.option(Option.MOUSE, { event: 'move', x: at.x, y: at.y } satisfies MouseStep)
      this.option(Option.INPUT, attrs)
      this.option(Option.ENTER)
    } else this.steps.push({ type, name, attrs })
  }

  recordSleep(milliseconds: number): void {
    this.steps.push({ type: AutoMacroType.SLEEP, attrs: milliseconds })
  }
}
