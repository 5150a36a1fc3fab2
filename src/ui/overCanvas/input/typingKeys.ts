import { reachesDrawing, takesTyping } from '#editor/view/keyboard.ts'
import { CmdName } from '#commands/framework/cmdName.ts'
import type { EditorHost } from '#commands/framework/host.ts'
import { isEnter, isSpace, typesLetter } from '#commands/framework/input/keys.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { TextField } from './textField.ts'

/** Milliseconds in which an Enter still belongs to the letters before it. */
const ENTER_BEHIND = 1000

/**
 * A command has taken letters without waiting for Enter. Whoever presses it all the same means these letters, and not
 * the next question, so the page never hears of it. Any other key or press comes in between.
 */
export function swallowEnterBehind(page: Pick<Document, 'addEventListener'>): void {
  const since = Date.now()
  const over = new AbortController()
  const options = { capture: true, signal: over.signal }
  page.addEventListener('pointerdown', () => over.abort(), options)
  page.addEventListener(
    'keydown',
    (event) => {
      over.abort()
      if (!isEnter(event) || Date.now() - since > ENTER_BEHIND) return
      event.preventDefault()
      event.stopPropagation()
    },
    options,
  )
}

interface TypingHost {
  readonly editor: EditorHost
  readonly enabled: boolean
  /** The field that takes the next key. */
  readonly field: TextField
  readonly commandLineBox: {
    readonly edgesText: TextField
    toggleHistroy(isShown?: boolean): void
    addHistroy(text: string): void
  }
  acquireString(clear?: boolean): string
  showDynamicInputBox(): void
  hideDynamicInput(): void
  /** The line invites to type, and says nothing else. */
  onCmdEnd(): void
  updateCommandLineHint(hint: string, type?: 'error'): void
}

/** Brings what is typed over the drawing into the field that takes it, and starts commands by their names. */
export class TypingKeys {
  constructor(private readonly host: TypingHost) {}

  onKeyDown(event: KeyboardEvent): void {
    const { editor, enabled } = this.host
    if (!enabled || event.defaultPrevented || event.isComposing) return
    if (event.ctrlKey && event.key === '9' && !event.shiftKey) {
      event.preventDefault()
      if (!event.repeat && !editor.drawingView.canvasElement.ownerDocument.querySelector('[aria-modal=true]'))
        editor.triggerCmd(CmdName.SWITCH_COMMAND_BAR, { reverse: true })
      return
    }
    if (event.key === 'Escape') {
      this.host.commandLineBox.toggleHistroy(false)
      // What the last command has said is no longer true.
      if (!editor.activeCmd) this.host.onCmdEnd()
    }
    if (this.isOwn(event.target) || this.finishesText(event)) this.takeText(event)
    else if (this.beginsText(event)) this.focus()
    this.writePoint(event)
  }

  /** On some keyboards the number pad has a comma, which would part coordinates. */
  private writePoint(event: KeyboardEvent): void {
    const { field, commandLineBox } = this.host
    if (event.code !== 'NumpadDecimal' || event.key !== ',') return
    if (!field.hasFocus && !commandLineBox.edgesText.hasFocus) return
    event.preventDefault()
    // Unlike a new value it can be taken back, and replaces what is selected.
    field.el.ownerDocument.execCommand('insertText', false, '.')
  }

  /** The view leaves a field with text in it alone. */
  private isOwn(target: EventTarget | null): boolean {
    const { field, commandLineBox } = this.host
    return (target === field.el || target === commandLineBox.edgesText.el) && takesTyping(target)
  }

  /** A panel that has just closed may have taken the keyboard from a name that is half typed. */
  private finishesText(event: KeyboardEvent): boolean {
    const { editor, field } = this.host
    return !editor.activeCmd && (isEnter(event) || isSpace(event)) && !!field.value && reachesDrawing(event)
  }

  private takeText(event: KeyboardEvent): void {
    const { activeCmd } = this.host.editor
    if (activeCmd) activeCmd.onKeyDown?.(event)
    else if (isEnter(event) || isSpace(event)) {
      event.preventDefault()
      // A key that is held down chooses nothing.
      if (!event.repeat) this.startCommand()
    }
  }

  private beginsText(event: KeyboardEvent): boolean {
    const { editor } = this.host
    return typesLetter(event) && event.key !== ' ' && editor.hotKeySetting.canProcessKeyInput && reachesDrawing(event)
  }

  /** The key that is just being pressed arrives in the field. */
  focus(): void {
    const { field, editor } = this.host
    const { activeElement } = field.el.ownerDocument
    if (activeElement !== field.el && takesTyping(activeElement)) return
    if (!editor.activeCmd) this.host.showDynamicInputBox()
    field.hidden = false
    field.focus()
  }

  private startCommand(): void {
    const { host } = this
    const { hotKeySetting } = host.editor
    const begun = host.acquireString()
    // Half a name might mean any of those that are offered.
    const isReading = host.editor.drawing.mode === DrawingMode.read
    const isRefused = isReading && hotKeySetting.isRefused(begun)
    if (begun && !isRefused && !hotKeySetting.find(begun) && hotKeySetting.isBegun?.(begun)) return
    const text = host.acquireString(true)
    host.hideDynamicInput()
    // Only blanks.
    if (!text) return
    const entry = hotKeySetting.find(text)
    host.commandLineBox.addHistroy(entry ? text.toUpperCase() : text)
    if (entry) entry.handle()
    else {
      const messageId = isReading ? 'tips.unknownInReading' : 'tips.unknownCommand'
      host.updateCommandLineHint(host.editor.intl.formatMessage(messageId, { A: text }), 'error')
    }
  }
}
