/*
 * Carries out the nodes of a script one after another on an editor. Each step is awaited, and its
 * type decides between a delay, an action, a command and an option. Typed input gathers in `text`,
 * which Enter passes on as a keyword, a value or a hot key, and which a click reads as a point.
 * Mouse steps become pointer events for the running jig or, without one, for the idle pointer. An
 * error thrown by a step ends the play.
 */
import { UserError } from '#common/program/notify.ts'
import { sleep } from '#common/page/page.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { IdlePointer } from '#editor/ports.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import type { BaseJig } from '../framework/stages/baseJig.ts'
import type { EditorHost, ViewHost } from '../framework/host.ts'
import {
  AutoMacroOptionName as Option,
  AutoMacroType,
  type MacroNode,
  type MouseStep,
  WRITE_TEXT,
} from './vocabulary.ts'

export interface PlayedEditor extends EditorHost {
  readonly idlePointer: IdlePointer
  readonly drawingView: ViewHost & { setTransform?(matrix: MatrixRecord): void; onKeyEsc?(): void }
}

/** What scripts may ask for besides commands, by name. Nothing else of a script is run. */
export type MacroActions = ReadonlyMap<string, (editor: PlayedEditor, attrs: unknown) => unknown>

const pointOf = (text: string): Point => {
  const [x, y] = text.split(',').map(Number)
  // The sum tests both numbers at once: for `5` y is undefined and the sum NaN, as it is for
  // `a,1`.
  if (!Number.isFinite(x + y)) throw new UserError('tips.macro.unreadable')
  return { x, y }
}

type Writing = { write?(text: unknown): void }

/** What every macro may ask for. */
const builtIn: MacroActions = new Map([
  [WRITE_TEXT, ({ activeCmd }, text) => (activeCmd as { jig?: Writing } | undefined)?.jig?.write?.(text)],
])

/** Does what a script says, as a user would do it. */
export class MacroPlayer {
  /** Typed and not yet entered. */
  private text = ''
  /** While the button is held. */
  private pressTime?: number

  constructor(
    private readonly editor: PlayedEditor,
    private readonly actions: MacroActions,
    private readonly pause: () => Promise<void>,
  ) {}

  private get jig(): BaseJig | undefined {
    return (this.editor.activeCmd as { jig?: BaseJig } | undefined)?.jig
  }

  async play(steps: readonly MacroNode[], isStopped: () => boolean): Promise<void> {
    for (const step of steps) {
      if (isStopped()) return
      await this.step(step)
      // What a step leaves for the next turn comes before the next step.
      await sleep(0)
    }
  }

  private step({ type, name = '', attrs }: MacroNode): unknown {
    switch (type) {
      case AutoMacroType.SLEEP:
        // A length that is no number counts as 0, so the script goes on without a delay.
        return sleep(Number(attrs) || 0)
      case AutoMacroType.UI:
        return this.act(name, attrs)
      case AutoMacroType.COMMAND:
        return this.command(name, attrs as Record<string, unknown> | undefined)
      default:
        return this.option(name, String(attrs ?? ''))
    }
  }

  private command(name: string, attrs: Record<string, unknown> = {}): unknown {
    // Text typed before must not run into the first input of the new command.
    this.text = ''
    const started = this.editor.triggerCmd(name, { ...attrs, isCache: true })
    if (started === false) throw new UserError('tips.macro.unknown', { A: name })
    // The play loop waits for this value. A command that is already over leaves no activeCmd, and
    // so nothing to wait for.
    return this.editor.activeCmd?.arrived
  }

  private act(name: string, attrs: unknown): unknown {
    // An action given to the player goes before a built-in one of the same name.
    const action = this.actions.get(name) ?? builtIn.get(name)
    if (!action) throw new UserError('tips.macro.unknown', { A: name })
    return action(this.editor, attrs)
  }

  private option(name: string, value: string): unknown {
    const { editor } = this
    switch (name) {
      case Option.INPUT:
        this.text += value
        return undefined
      case Option.BACKSPACE:
        this.text = this.text.slice(0, -1)
        return undefined
      case Option.ENTER:
        return this.enter()
      case Option.CLICK:
        return this.click()
      case Option.TAB:
        return this.jig?.onTab()
      case Option.ESC:
        // Escape belongs to the running command; the view gets it only when there is none.
        return editor.activeCmd ? editor.activeCmd.pressKeyEsc?.() : editor.drawingView.onKeyEsc?.()
      case Option.PAUSE:
        return this.pause()
      case Option.MOUSE:
        return this.mouse(JSON.parse(value))
      case Option.SELECT:
        return this.select(JSON.parse(value))
      case Option.TRANSFORM:
        return this.look(value)
      case Option.UI:
      case Option.FUNC: {
        const { name: action, attrs } = JSON.parse(value)
        return this.act(String(action), attrs)
      }
      default:
        throw new UserError('tips.macro.unreadable')
    }
  }

  /** The letters of a keyword, a value, or outside a command the name of one. */
  private enter(): void {
    const { editor, jig, text } = this
    // Cleared before anything else can return or throw, so that the next input starts empty.
    this.text = ''
    if (!editor.activeCmd) {
      // Enter without text does nothing outside a command; text that is no hot key ends the script
      // with a message.
      const hotKey = text ? editor.hotKeySetting.find(text) : undefined
      if (text && !hotKey) throw new UserError('tips.macro.unknown', { A: text })
      hotKey?.handle()
      return
    }
    // `-u` reaches the jig as the keyword `u`. Text that the jig does not take as a keyword goes
    // on as a value, so `-50` can still be a number.
    if (text.startsWith('-') && jig?.handleKeywords(text.slice(1))) return
    if (text) editor.inputViewController.setEdgesTextInput(text, false)
    jig?.onEnter()
  }

  /** Exactly at the point that stands before the click, whatever could be snapped to there. */
  private click(): void {
    const { editor, jig, text } = this
    this.text = ''
    // Without a jig or typed coordinates the click is dropped, and the text is gone all the same.
    if (!jig || !text) return
    const { snapUtil } = editor.drawingView
    const at = pointOf(text)
    snapUtil.fixedPos = at
    try {
      const event = this.eventAt(at)
      jig.onMouseMove(event)
      jig.onMouseDown(event)
      // The point may have been the last one.
      if (jig.isRunning) jig.onMouseUp(event)
    } finally {
      // Released even when the jig throws, or later pointer moves would still find the fixed
      // point.
      snapUtil.fixedPos = undefined
    }
  }

  private eventAt(at: Point, more: Partial<PointerEvent> = {}): PointerEvent {
    const { drawingView: view } = this.editor
    // The point is taken relative to the canvas, whose place in the window is added below. A point
    // at (100, 40) on a canvas at (20, 10) gives an event at (120, 50).
    const { x, y } = view.pointInPage(at)
    const { left, top } = view.canvasElement.getBoundingClientRect?.() ?? { left: 0, top: 0 }
    const keys = { shiftKey: false, ctrlKey: false, button: 0, buttons: 0, pointerType: 'mouse' }
    // `more` comes last here, and `rest` last in the event, so what the caller gives replaces the
    // defaults.
    const rest = { timeStamp: performance.now(), preventDefault() {}, ...more }
    return { clientX: x + left, clientY: y + top, ...keys, ...rest } as unknown as PointerEvent
  }

  private mouse({ event: kind, x, y, shiftKey = false, time = 0 }: MouseStep): void {
    const { jig, editor } = this
    const { idlePointer, drawingView: view } = editor
    if (kind === 'down') this.pressTime = performance.now()
    // The button counts as held from the press through the moves after it; the release itself
    // reports 0, as browsers do.
    const buttons = this.pressTime !== undefined && kind !== 'up' ? 1 : 0
    // `time` counts from the press: pressed at 1000, a step with time 250 is stamped 1250, however
    // fast the script is played.
    const timeStamp = (this.pressTime ?? performance.now()) + time
    const event = this.eventAt({ x, y }, { shiftKey, buttons, timeStamp })
    // Only now, because the time stamp of the release still needed it.
    if (kind === 'up') this.pressTime = undefined
    view.cachedMouseEvent = event
    view.keyShift = shiftKey
    view.snapUtil.fixedPos = { x, y }
    try {
      // Press and release are preceded by a move to the same place, so the receiver has the
      // position first.
      if (jig) jig.onMouseMove(event)
      else idlePointer.onPointerMove(event)
      if (kind === 'down') jig ? jig.onMouseDown(event) : idlePointer.onPointerDown(event)
      if (kind === 'up') jig ? jig.onMouseUp(event) : idlePointer.onPointerUp(event)
    } finally {
      view.snapUtil.fixedPos = undefined
      view.keyShift = false
    }
  }

  private select(ids: unknown): void {
    const { drawing } = this.editor
    // Takes a single id as well as a list, since flat makes both a plain list. Ids that the
    // drawing does not know are left out.
    const found = [ids].flat().flatMap((id) => (drawing.getObject(String(id)) as DbEntity | undefined) ?? [])
    drawing.selectSet.addEntities(found)
  }

  private look(text: string): void {
    // The order is fixed: `1,0,0,1,50,20` gives a and d 1, b and c 0, tx 50 and ty 20.
    const [a, b, c, d, tx, ty] = text.split(',').map(Number)
    this.editor.drawingView.setTransform?.({ a, b, c, d, tx, ty })
  }
}
