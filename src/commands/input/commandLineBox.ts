import type { HintType, ShownKeyword } from '../framework/inputPort.ts'
import { TextField } from './textField.ts'

const POP_DELAY = 3000
const HISTORY_HEIGHT = 120
const MIN_HISTORY_HEIGHT = 20
/** Older prompts than these are forgotten. */
const MAX_HISTORY = 200

/**
 * The strip below the canvas: the prompt, what can be chosen, and what is typed. What was asked before opens upwards
 * over the canvas, and so does a prompt that needs more than one line: the canvas never moves under a command.
 */
export class CommandLineBox {
  readonly el: HTMLElement
  readonly edgesText: TextField
  readonly popContainer: HTMLElement
  readonly histroyList: HTMLElement
  private readonly page: Document
  private readonly commandNameBox: HTMLElement
  private readonly hintBox: HTMLElement
  private readonly inputInfo: HTMLElement
  private readonly defaultValue: HTMLElement
  private clickKeyword?: (event: MouseEvent) => void
  private popTimer?: ReturnType<typeof setTimeout>

  constructor(owner: HTMLElement) {
    this.page = owner.ownerDocument
    const codeIcon = this.create('codeIcon')
    codeIcon.textContent = '›_'
    this.commandNameBox = this.create('commandNameBox')
    this.hintBox = this.create('hintBox')
    this.hintBox.hidden = true
    this.inputInfo = this.create('inputInfo')
    this.defaultValue = this.create('defaultValue')
    this.edgesText = new TextField(this.page, 'edgesText', 'commandLineInput')
    const histroyButton = this.create('histroyButton')
    histroyButton.textContent = '▴'
    histroyButton.addEventListener('click', () => this.toggleHistroy())
    const initialLine = this.create(
      'initialLine',
      codeIcon,
      this.commandNameBox,
      this.hintBox,
      this.inputInfo,
      this.defaultValue,
      this.edgesText.el,
      histroyButton,
    )
    this.histroyList = this.create('histroyList')
    this.histroyList.hidden = true
    this.histroyList.style.height = `${HISTORY_HEIGHT}px`
    this.popContainer = this.create('popContainer')
    const edge = this.create('commandLineTop')
    this.stretchWith(edge)
    this.el = this.create(
      'commandLineBox',
      this.create('commandLinePanel', this.popContainer, edge, this.histroyList, initialLine),
    )
    this.el.hidden = true
    // The text stays selected, and the keyboard with the command.
    this.el.addEventListener('pointerdown', (event) => {
      if (event.target !== this.edgesText.el) event.preventDefault()
    })
    owner.append(this.el)
  }

  private create(className: string, ...children: Node[]): HTMLElement {
    const el = this.page.createElement('div')
    el.className = className
    el.append(...children)
    return el
  }

  // ----- prompt -----

  /** Names of layers and blocks stand in prompts, so everything is text and nothing markup. */
  createClickInfoItem({ title, abbreviation }: ShownKeyword): HTMLElement {
    const item = this.create(abbreviation ? 'clickInfoItem' : 'infoItem')
    const at = title.indexOf('(')
    if (!abbreviation || at < 0) {
      item.textContent = title
    } else {
      const letters = this.page.createElement('span')
      letters.textContent = title.slice(at + 1, -1)
      item.append(title.slice(0, at + 1), letters, title.slice(-1))
    }
    if (!abbreviation) return item
    item.title = abbreviation
    item.addEventListener('click', (event) => this.clickKeyword?.(event))
    return item
  }

  setClickInfoEvent(handler?: (event: MouseEvent) => void): void {
    this.clickKeyword = handler
  }

  updateMessage(content: string, keyWords: readonly ShownKeyword[] = [], defaultValue = '', endMessage = ''): void {
    const items = keyWords.flatMap((keyWord, i) => [...(i ? ['/'] : []), this.createClickInfoItem(keyWord)])
    const [before, after = ''] = (content.includes('[]') ? content : `${content} []`).split('[]')
    const choices = items.length ? ['[', ...items, ']'] : []
    this.inputInfo.replaceChildren(before, ...choices, after, endMessage)
    this.defaultValue.textContent = defaultValue && `<${defaultValue}>`
  }

  setCommandName(name: string): void {
    this.commandNameBox.textContent = name
  }

  setHint(hint: string, type?: HintType): void {
    this.hintBox.textContent = hint
    this.hintBox.hidden = !hint
    this.hintBox.dataset.type = type ?? ''
  }

  // ----- what was asked and said before -----

  addHistroy(text: string): void {
    const line = this.create('histroyItem')
    line.textContent = text
    this.histroyList.append(line)
    if (this.histroyList.childElementCount > MAX_HISTORY) this.histroyList.firstElementChild?.remove()
    if (!this.histroyList.hidden) line.scrollIntoView({ block: 'end' })
  }

  toggleHistroy(isShown = this.histroyList.hidden): void {
    this.histroyList.hidden = !isShown
    if (isShown) this.histroyList.scrollTop = this.histroyList.scrollHeight
  }

  /** A short message above the bar. */
  pop(text: string): void {
    const message = this.create('popMessage')
    message.textContent = text
    this.popContainer.append(message)
    void this.clearPopContainer()
  }

  /** Only the clear that was asked for last takes place. */
  clearPopContainer(delay = POP_DELAY): Promise<void> {
    clearTimeout(this.popTimer)
    return new Promise((resolve) => {
      const clear = () => {
        this.popContainer.replaceChildren()
        resolve()
      }
      if (delay) this.popTimer = setTimeout(clear, delay)
      else clear()
    })
  }

  /** Dragging the upper edge shows more or less of what was asked before. */
  private stretchWith(edge: HTMLElement): void {
    edge.addEventListener('pointerdown', (event) => edge.setPointerCapture(event.pointerId))
    edge.addEventListener('pointermove', ({ pointerId, movementY }) => {
      if (!edge.hasPointerCapture(pointerId)) return
      const height = this.histroyList.offsetHeight - movementY
      this.histroyList.style.height = `${Math.max(MIN_HISTORY_HEIGHT, height)}px`
    })
  }
}
