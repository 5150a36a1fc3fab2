import { FeatureToggle, FeatureToggleKey } from '#common/program/featureToggle.ts'
import type { Point } from '#geometry/base/types.ts'
import type { HintType, ShownKeyword } from '#commands/framework/input/inputPort.ts'
import { TextField } from './textField.ts'

/** Without the choices, and the "or" that leads to them; a point within a number ends no sentence. */
export const firstSentence = (message: string): string =>
  message
    .split('[]')[0]
    .split(/(?<=[.!?])\s|(?<=[。！？])|\n/)[0]
    .replace(/[\s,，]*(\sor|或|\sили)?\s*$/, '')

/** The prompt beside the cursor, with the line that takes what is typed. */
export class DynamicInputBox {
  readonly el: HTMLElement
  readonly edgesText: TextField
  /** Takes the second coordinate, where this is switched on. */
  readonly edgesText2?: TextField
  private readonly message: HTMLElement
  private readonly hint: HTMLElement
  private readonly text: HTMLElement
  /** Remembered, since reading them makes the browser lay out the page. */
  messageHeight = 24
  width = 90
  private content: readonly [message: string, keyWords?: readonly ShownKeyword[]] = ['']
  private brief = false

  constructor(page: Document) {
    const create = (className: string, ...children: Node[]) => {
      const el = page.createElement('div')
      el.className = className
      el.append(...children)
      return el
    }
    this.hint = create('edgeMessageHint')
    this.text = create('edgeMessageText')
    this.message = create('edgeMessage', this.hint, this.text)
    this.edgesText = new TextField(page, 'edgesText')
    this.el = create('dynamicInputBox', this.message, this.edgesText.el)
    if (FeatureToggle.instance.isOpened(FeatureToggleKey.AcquirePoint)) {
      this.edgesText2 = new TextField(page, 'edgesText')
      this.edgesText2.hidden = true
      this.el.append(this.edgesText2.el)
    }
    this.hint.hidden = true
    this.message.hidden = true
    this.edgesText.hidden = true
    this.isShown = false
  }

  get isShown(): boolean {
    return !this.el.hidden
  }
  set isShown(value: boolean) {
    if (this.el.hidden === value) this.el.hidden = !value
  }

  /** The command line shows the rest as well. */
  set isBrief(value: boolean) {
    if (value === this.brief) return
    this.brief = value
    this.updateContent(...this.content)
  }

  updateContent(message: string, keyWords: readonly ShownKeyword[] = []): void {
    this.content = [message, keyWords]
    // A line may end between two choices, not within one.
    const choices = keyWords.length ? `[${keyWords.map(({ title }) => title).join('/\u200b')}]` : ''
    const whole = message.includes('[]') ? message.replace('[]', choices) : `${message} ${choices}`.trim()
    this.text.textContent = this.brief ? firstSentence(message) : whole
    this.message.hidden = !this.text.textContent && this.hint.hidden
    this.measure()
  }

  get hasHint(): boolean {
    return !this.hint.hidden
  }
  updateHint(text: string, type?: HintType): void {
    this.hint.textContent = text
    this.hint.hidden = !text
    if (type) this.hint.dataset.type = type
    this.message.hidden = !this.text.textContent && !text
    this.measure()
  }

  private measure(): void {
    this.messageHeight = this.message.offsetHeight || this.messageHeight
    this.width = this.el.offsetWidth || this.width
  }

  updatePos({ x, y }: Point): void {
    this.el.style.transform = `translate(${Math.round(x)}px, ${Math.round(y)}px)`
  }
}
