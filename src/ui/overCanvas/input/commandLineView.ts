/*
 * Puts one command line bar behind the interface of an input view: prompts and the keyword handler
 * are passed on to the bar, and typed text is read back from its field.
 */
import type { EditorHost } from '#commands/framework/host.ts'
import type { InputMode } from '#commands/framework/input/vocabulary.ts'
import { BaseInputView } from './baseInputView.ts'
import { CommandLineBox } from './commandLineBox.ts'

/** The command line of a drawing view. */
export class CommandLineView extends BaseInputView {
  /** A direction was typed that holds until Esc or the next point. */
  angleLock = false
  private readonly widget: CommandLineBox

  constructor(editor: EditorHost, owner: HTMLElement) {
    super(editor)
    this.widget = new CommandLineBox(owner)
  }

  getWidget(): CommandLineBox {
    return this.widget
  }
  setClickInfoEvent(handler?: (event: MouseEvent) => void): void {
    this.widget.setClickInfoEvent(handler)
  }
  updateMessage(...message: Parameters<CommandLineBox['updateMessage']>): void {
    this.widget.updateMessage(...message)
  }
  override setInputMode(mode: InputMode, message?: string): void {
    super.setInputMode(mode)
    // An empty message wipes the prompt, while a missing one leaves it as it is.
    if (message !== undefined) this.updateMessage(message)
  }

  getInputValue(clear = false): string {
    const { edgesText } = this.widget
    const { value } = edgesText
    if (clear) edgesText.set('')
    return value
  }

  setAsBackgroundColor(color: string): void {
    const { classList } = this.widget.el
    // Only this exact lowercase spelling counts as light; every other color, however bright, gives
    // the dark look.
    const isWhite = color === '#ffffff'
    classList.toggle('light', isWhite)
    classList.toggle('dark', !isWhite)
  }
}
