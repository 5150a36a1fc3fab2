/*
 * Keeps the state of one recording or playback and reports its changes. A script is parsed by load
 * and handed by start to a MacroPlayer, along with a callback that pauses and one that tells
 * whether the status has become Stoped. While the script is paused, `resume` holds the way on, to
 * be called after input from the user or from outside. A recording runs from record to stop, which
 * returns its steps as one flow node.
 */
import { EventManager } from '#common/events.ts'
import { tell, UserError } from '#common/program/notify.ts'
import type { MacroPort } from '#editor/ports.ts'
import { JigAcquireInputMode } from '../framework/input/vocabulary.ts'
import { MacroScriptInterpreter } from './interpreter.ts'
import { type MacroActions, MacroPlayer, type PlayedEditor } from './player.ts'
import { jigOf, MacroRecorder, type RecordedEditor } from './recorder.ts'
import { parseScript } from './script.ts'
import { AutoMacroStatus, AutoMacroType, type MacroNode } from './vocabulary.ts'

type MacroEditor = PlayedEditor & RecordedEditor

export interface MacroServiceOptions {
  /** The dialect. All are written alike. */
  type?: 'lt' | 'lisp'
  /** Asks for the service that is shared. */
  single?: boolean
  actions?: MacroActions
}

/** Records one macro, or plays one. */
export class MacroService implements MacroPort {
  /** The shared one. */
  static instance?: MacroService
  private static type?: string

  /**
   * The shared service is kept while editor and type stay the same, and then `actions` has no
   * effect. Otherwise it is destroyed before its successor is made.
   */
  static getInstance(editor: MacroEditor, { type, single, actions }: MacroServiceOptions = {}): MacroService {
    if (!single) return new MacroService(editor, actions)
    const { instance } = MacroService
    if (instance?.editor === editor && MacroService.type === type) return instance
    instance?.destroy()
    MacroService.type = type
    MacroService.instance = new MacroService(editor, actions)
    return MacroService.instance
  }

  static resumePausedMacroScript(callback?: () => void): void {
    MacroService.instance?.resumePaused(callback)
  }

  readonly events = { statusChanged: new EventManager<[status: string, params?: unknown]>() }
  readonly interpreter = new MacroScriptInterpreter()
  recorder: MacroRecorder
  /** Set while a script waits for the user. */
  private resume?: () => void
  private script: MacroNode[] = []
  private status: AutoMacroStatus = AutoMacroStatus.Stoped

  constructor(
    readonly editor: MacroEditor,
    private readonly actions: MacroActions = new Map(),
  ) {
    this.recorder = new MacroRecorder(editor)
  }

  private setStatus(status: AutoMacroStatus, params?: unknown): void {
    // Only changes are sent, so when start ends after stop, listeners hear no second Stoped.
    if (status === this.status) return
    this.status = status
    this.events.statusChanged.dispatch(status, params)
  }

  // ----- recording -----

  record(): void {
    this.recorder = new MacroRecorder(this.editor)
    this.recorder.start()
    this.setStatus(AutoMacroStatus.Started)
  }

  /** Ends what runs and gives what was recorded. */
  stop(): MacroNode {
    this.recorder.stop()
    // Lets a waiting script go, or its start would never resolve. The status turns to Started for
    // a moment, but Stoped follows before the player looks at it again.
    this.resumePaused()
    this.setStatus(AutoMacroStatus.Stoped)
    return { type: AutoMacroType.FLOW, children: [...this.recorder.steps] }
  }

  // ----- playing -----

  async load(input: File | string, autoStart = false): Promise<void> {
    // Emptied first, so that after a failed reading no earlier script can be started.
    this.script = []
    try {
      this.script = parseScript(typeof input === 'string' ? input : await this.interpreter.load(input))
    } catch (error) {
      console.warn(error)
      tell('tips.macro.unreadable', {}, 'error')
      return
    }
    if (autoStart) void this.start()
  }

  async start(): Promise<void> {
    const { editor, actions } = this
    this.setStatus(AutoMacroStatus.Started)
    editor.macroMode = true
    try {
      const player = new MacroPlayer(editor, actions, () => this.pause())
      // The player asks before each step, so a stop takes effect once the present step is over.
      await player.play(this.script, () => this.status === AutoMacroStatus.Stoped)
    } catch (error) {
      // A UserError brings its own message, such as the one for an unknown command. Other errors,
      // for instance from JSON.parse, are logged and told as an unreadable script.
      const isKnown = error instanceof UserError
      if (!isKnown) console.error(error)
      tell(isKnown ? error.messageId : 'tips.macro.unreadable', isKnown ? error.values : {}, 'error')
    } finally {
      editor.macroMode = false
      this.setStatus(AutoMacroStatus.Stoped)
    }
  }

  /** The user does the next step: a point, a value, or a selection that Enter ends. */
  private pause(): Promise<void> {
    const { events, pageEvents } = this.editor.drawingView
    // Asked anew at each click, because the jig may have changed since the pause began.
    const isSelecting = () => jigOf(this.editor)?.acquireInputMode === JigAcquireInputMode.SelectionSet
    return new Promise((resolve) => {
      const ends = [
        events.onMouseUp.addEventListener(({ button }) => {
          // The right button ends the wait. So does the left one, except during a selection, which
          // may take several clicks.
          if (button === 2 || (button === 0 && !isSelecting())) this.resumePaused()
        }),
        pageEvents.onKeyUp.addEventListener(({ key }) => {
          if (key === 'Enter' || key === 'Escape') this.resumePaused()
        }),
      ]
      this.resume = () => {
        // Listeners left behind would end later pauses too.
        for (const end of ends) end()
        if (this.status === AutoMacroStatus.Paused) this.setStatus(AutoMacroStatus.Started)
        resolve()
      }
      this.setStatus(AutoMacroStatus.Paused)
    })
  }

  /** Goes on with a script that waits. The callback runs first, and can't keep it waiting. */
  resumePaused(callback?: () => void): void {
    const { resume } = this
    if (!resume) return
    // Cleared before the callback, so that a callback which resumes again finds nothing waiting.
    this.resume = undefined
    try {
      callback?.()
    } finally {
      resume()
    }
  }

  destroy(): void {
    this.stop()
    this.events.statusChanged.removeAllEventListener()
  }
}
