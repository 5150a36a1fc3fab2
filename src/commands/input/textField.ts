import { EventManager } from '#common/events.ts'
import { COMMAND_INPUT_ATTRIBUTE } from '#editor/view/keyboard.ts'

export type InputSource = 'user' | 'program'

/** An input line that knows who wrote what stands in it. */
export class TextField {
  readonly el: HTMLInputElement
  source: InputSource = 'program'
  /** `hadText` tells whether something stood there before the key. */
  readonly onTyped = new EventManager<[hadText: boolean]>()

  constructor(page: Document, className: string, id = '') {
    this.el = page.createElement('input')
    Object.assign(this.el, { type: 'text', className, id, autocomplete: 'off', spellcheck: false, tabIndex: -1 })
    this.el.setAttribute(COMMAND_INPUT_ATTRIBUTE, '')
    let hadText = false
    this.el.addEventListener('beforeinput', () => {
      hadText = this.el.value !== ''
    })
    this.el.addEventListener('input', () => {
      this.source = 'user'
      this.onTyped.dispatch(hadText)
    })
    this.el.addEventListener('change', () => {
      this.el.value = this.value
    })
    this.el.addEventListener('keydown', (event) => {
      // The drawing has steps of its own to take back.
      if (event.ctrlKey && /^[zy]$/i.test(event.key)) event.preventDefault()
    })
  }

  get value(): string {
    return this.el.value.trim()
  }

  set(text: string, isProgram = true): void {
    this.source = isProgram ? 'program' : 'user'
    if (this.el.value !== text) this.el.value = text
  }

  get hidden(): boolean {
    return this.el.hidden === true
  }
  set hidden(value: boolean) {
    if (this.el.hidden !== value) this.el.hidden = value
  }

  get hasFocus(): boolean {
    return this.el.ownerDocument.activeElement === this.el
  }
  /** What the program wrote is replaced by the next key. */
  focus(select = this.source === 'program'): void {
    if (!this.hasFocus) this.el.focus({ preventScroll: true })
    if (select && this.el.value) this.el.select()
  }
}
