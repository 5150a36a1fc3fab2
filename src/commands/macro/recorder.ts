import type { EventManager } from '#common/events.ts'
import type { MacroPort } from '#editor/ports.ts'
import type { Point } from '#geometry/types.ts'
import type { EditorHost } from '../framework/host.ts'
import { JigAcquireInputMode } from '../framework/vocabulary.ts'
import { AutoMacroOptionName as Option, AutoMacroType, type MacroNode, type MouseStep } from './vocabulary.ts'

type RunningJig = { acquireInputMode?: JigAcquireInputMode; mousePos?: Point }
export const jigOf = (editor: Pick<EditorHost, 'activeCmd'>): RunningJig | undefined =>
  (editor.activeCmd as { jig?: RunningJig } | undefined)?.jig

export interface RecordedEditor extends Pick<EditorHost, 'drawingView' | 'activeCmd'> {
  readonly events?: { activeCmdChanged: EventManager<[spec: { cmd: string } | undefined]> }
}

/** These say themselves when they are called. */
const recordedElsewhere = new Set(['undo', 'redo'])
/** Of a command's record, what another run gets by itself. */
const ownAttrs = new Set(['cmd', 'cmdName', 'view', 'drawing', 'externalUI', 'isCache'])

const isPlain = (value: unknown): boolean => {
  if (value === null || typeof value !== 'object') return typeof value !== 'function' && value !== undefined
  const prototype = Object.getPrototypeOf(value)
  return (Array.isArray(value) || prototype === Object.prototype) && Object.values(value).every(isPlain)
}

function attrsOf({ activeCmd }: RecordedEditor): Record<string, unknown> | undefined {
  const kept = Object.entries(activeCmd?.attrs ?? {}).filter(([key, value]) => !ownAttrs.has(key) && isPlain(value))
  return kept.length ? Object.fromEntries(kept) : undefined
}

/** Writes down what the user does. */
export class MacroRecorder {
  readonly steps: MacroNode[] = []
  private ends: (() => void)[] = []
  /** A press that picks entities; its release belongs to it, whatever the command does in between. */
  private isPicking = false

  constructor(private readonly editor: RecordedEditor) {}

  start(): void {
    const { events, drawingView: view } = this.editor
    this.ends = [
      view.events.onMouseDown.addEventListener((event) => {
        const mode = this.editor.activeCmd ? jigOf(this.editor)?.acquireInputMode : JigAcquireInputMode.SelectionSet
        this.isPicking = event.button === 0 && mode === JigAcquireInputMode.SelectionSet
        if (this.isPicking) this.mouse('down', view.getPosInViewportByEvent(event), event.shiftKey)
      }),
      view.events.onMouseUp.addEventListener((event) => {
        if (this.isPicking) this.mouse('up', view.getPosInViewportByEvent(event), event.shiftKey)
        this.isPicking = false
      }),
    ]
    const changed = events?.activeCmdChanged.addEventListener((spec) => {
      if (spec && !recordedElsewhere.has(spec.cmd))
        this.steps.push({ type: AutoMacroType.COMMAND, name: spec.cmd, attrs: attrsOf(this.editor) })
    })
    if (changed) this.ends.push(changed)
  }

  stop(): void {
    for (const end of this.ends) end()
    this.ends = []
  }

  private option(name: string, attrs?: unknown): void {
    this.steps.push({ type: AutoMacroType.OPTION, name, attrs })
  }
  private mouse(event: MouseStep['event'], { x, y }: Point, shiftKey = false): void {
    this.option(Option.MOUSE, { event, x, y, ...(shiftKey && { shiftKey }) } satisfies MouseStep)
  }

  recordAction({ type, name, attrs }: Parameters<MacroPort['recorder']['recordAction']>[0]): void {
    if (type === AutoMacroType.OPTION && name === Option.CLICK) {
      // The point stands as text before the click that takes it.
      if (attrs !== undefined) this.option(Option.INPUT, attrs)
      this.option(Option.CLICK)
    } else if (type === AutoMacroType.OPTION && name === Option.INPUT) {
      // A length alone runs towards the pointer.
      const at = jigOf(this.editor)?.mousePos
      if (at) this.mouse('move', at)
      this.option(Option.INPUT, attrs)
      this.option(Option.ENTER)
    } else this.steps.push({ type, name, attrs })
  }

  recordSleep(milliseconds: number): void {
    this.steps.push({ type: AutoMacroType.SLEEP, attrs: milliseconds })
  }
}
