import { EventManager } from '#common/events.ts'
import { shortcutLetter } from '#common/page/typing.ts'
import { COMMAND_INPUT_ATTRIBUTE } from '#editor/view/keyboard.ts'

export type InputSource = 'user' | 'program'

/** An input line that knows who wrote what stands in it. */
export class TextField {
  readonly el: HTMLInputElement
  /** Holds the input, and over it the value that follows the pointer: a plain text is cheap to change. */
  readonly frame: HTMLElement
  private readonly shown: Text
  source: InputSource = 'program'
  /** `hadText` tells whether something stood there before the key. */
  readonly onTyped = new EventManager<[hadText: boolean]>()
  /** A value that follows the pointer. Until the user turns to it, it only stands over the input. */
  private live = ''
  private isHidden = false
  private readName = ''
  /** An input method is still at the last word. */
  isComposing = false
  private asked = false

  constructor(page: Document, className: string, id = '') {
    this.el = page.createElement('input')
    Object.assign(this.el, { type: 'text', className, id, autocomplete: 'off', spellcheck: false, tabIndex: -1 })
    // Tells the style sheet whether something stands in it.
    this.el.placeholder = ' '
    this.el.setAttribute(COMMAND_INPUT_ATTRIBUTE, '')
    this.shown = page.createTextNode('')
    const value = page.createElement('span')
    value.className = 'followingValue'
    value.append(this.shown)
    this.frame = page.createElement('div')
    this.frame.append(this.el, value)
    for (const turn of ['keydown', 'pointerdown']) this.el.addEventListener(turn, () => this.takeUp())
    // The program turns to the field at every step. A keyboard on the screen comes up when it is needed.
    this.wantsKeyboard(false)
    this.el.addEventListener('pointerdown', () => this.wantsKeyboard())
    this.el.addEventListener('blur', () => this.wantsKeyboard(this.asked))
    let hadText = false
    this.el.addEventListener('beforeinput', () => {
      hadText = this.live + this.el.value !== ''
    })
    this.el.addEventListener('input', () => {
      this.source = 'user'
      this.stand('')
      this.onTyped.dispatch(hadText)
    })
    this.el.addEventListener('compositionstart', () => {
      this.isComposing = true
    })
    this.el.addEventListener('compositionend', () => {
      this.isComposing = false
      this.onTyped.dispatch(hadText)
    })
    this.el.addEventListener('change', () => {
      this.el.value = this.value
    })
    this.el.addEventListener('keydown', (event) => {
      // The drawing has steps of its own to take back.
      if (/^[zy]$/.test(shortcutLetter(event) ?? '')) event.preventDefault()
    })
  }

  wantsKeyboard(wants = true): void {
    this.el.inputMode = wants ? 'text' : 'none'
  }
  /** Nothing but a text will do. */
  set isAsked(value: boolean) {
    if (value === this.asked) return
    this.asked = value
    this.el.classList.toggle('asked', value)
    this.wantsKeyboard(value)
  }

  get value(): string {
    return (this.live || this.el.value).trim()
  }

  set(text: string, isProgram = true): void {
    this.source = isProgram ? 'program' : 'user'
    this.stand('')
    if (this.el.value !== text) this.el.value = text
  }

  /** For a value that changes at every move: writing a text and selecting it would lay out the page each time. */
  follow(text: string): void {
    this.source = 'program'
    if (this.live === text) return
    if (!this.live) this.el.value = ''
    this.stand(text)
  }
  private stand(text: string): void {
    if (this.live !== text) this.shown.data = text
    this.live = text
  }
  private takeUp(): void {
    const { live } = this
    if (!live) return
    this.set(live)
    this.el.select()
  }

  get hidden(): boolean {
    return this.isHidden
  }
  set hidden(value: boolean) {
    if (this.isHidden === value) return
    this.el.hidden = this.isHidden = value
    this.writeName()
  }
  /** For whoever hears the page read out. While the field is hidden, the name may be that of another one. */
  set name(value: string) {
    this.readName = value
    this.writeName()
  }
  private writeName(): void {
    this.el.ariaLabel = this.isHidden ? null : this.readName
  }

  get hasFocus(): boolean {
    return this.el.ownerDocument.activeElement === this.el
  }
  /** What the program wrote is replaced by the next key. */
  focus(select = this.source === 'program'): void {
    this.takeUp()
    if (!this.hasFocus) this.el.focus({ preventScroll: true })
    if (select && this.el.value) this.el.select()
  }
}
