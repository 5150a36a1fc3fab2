/*
 * Builds the bar from plain elements and keeps what it shows: prompt, choices, hint, history and
 * short messages. Callers push text in and read what is typed from the text field, while clicks on
 * choices go out through one exchangeable handler. Drags on the icon and on the handles share a
 * helper that reports steps of the pointer, which become a new place or a new size. Measured size
 * and distance from the bottom are kept, so that the covered area can be told without asking the
 * page. The bar starts hidden, and its owner shows it.
 */
import { EventManager } from '#common/events.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { clamp } from '#geometry/base/vec.ts'
import type { HintType, ShownKeyword } from '#commands/framework/input/inputPort.ts'
import { TextField } from './textField.ts'

/** What a handle at the edge of the bar changes. */
export enum StretchDirection {
  /**
   * The handles look up a member's name by its number for their data attribute, which works with a
   * numeric enum but not with string values.
   */
  HORIZONTAL = 0,
  VERTICAL_TOP = 1,
  VERTICAL_BOTTOM = 2,
  BOTH_TOP = 3,
  BOTH_BOTTOM = 4,
}

const POP_DELAY = 3000
const HISTORY_HEIGHT = 120
/** Older prompts than these are forgotten. */
const MAX_HISTORY = 200

/** The bar at the bottom of the canvas: the prompt, what can be chosen, what is typed, and what was asked before. */
export class CommandLineBox {
  readonly el: HTMLElement
  readonly edgesText: TextField
  readonly popContainer: HTMLElement
  readonly histroyList: HTMLElement
  private readonly page: Document
  private readonly commandNameBox: HTMLElement
  private readonly hintBox: HTMLElement
  readonly inputInfo: HTMLElement
  private readonly defaultValue: HTMLElement
  private clickKeyword?: (event: MouseEvent) => void
  private popTimer?: ReturnType<typeof setTimeout>
  /** Wait until the messages are gone. */
  private popWaiting: (() => void)[] = []
  /**
   * Pixels between the lower edges of anchor and bar; grows as the bar goes up.
   */
  private bottom = 0
  /** Remembered, since reading it makes the browser lay out the page. */
  private size = { width: 0, height: 0 }
  readonly resized = new EventManager()

  constructor(private readonly anchor: HTMLElement) {
    this.page = anchor.ownerDocument
    const codeIcon = this.create('codeIcon')
    codeIcon.textContent = '›_'
    this.dragged(codeIcon, (dx, dy) => this.changePosition({ pt: { x: dx, y: dy } }))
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
    const { BOTH_BOTTOM, BOTH_TOP, HORIZONTAL, VERTICAL_BOTTOM, VERTICAL_TOP } = StretchDirection
    const right = this.create(
      'commandLineRight',
      this.handle('', BOTH_TOP),
      this.handle('', HORIZONTAL),
      this.handle('', BOTH_BOTTOM),
    )
    this.el = this.create(
      'commandLineBox',
      this.popContainer,
      this.handle('commandLineTop', VERTICAL_TOP),
      this.histroyList,
      initialLine,
      right,
      this.handle('commandLineBottom', VERTICAL_BOTTOM),
    )
    this.el.hidden = true
    // The text stays selected, and the keyboard with the command.
    this.el.addEventListener('pointerdown', (event) => {
      if (event.target !== this.edgesText.el) event.preventDefault()
    })
    anchor.append(this.el)
    // The size is stored before the event goes out, since listeners ask areaIn for the area and
    // must get the new one.
    new ResizeObserver(() => {
      this.size = { width: this.el.offsetWidth, height: this.el.offsetHeight }
      this.resized.dispatch()
    }).observe(this.el)
  }

  /** What the bar covers of a canvas of this size. */
  areaIn(width: number, height: number): Bbox | undefined {
    // With a canvas of 1000 by 600, a bar of 400 by 40 and a bottom of 10, x runs from 300 to 700
    // and y from 550 to 590, counted down from the top. A bar without height covers nothing.
    const { size, bottom } = this
    const maxY = height - bottom
    return size.height
      ? { minX: (width - size.width) / 2, maxX: (width + size.width) / 2, minY: maxY - size.height, maxY }
      : undefined
  }

  private create(className: string, ...children: (Node | string)[]): HTMLElement {
    const el = this.page.createElement('div')
    el.className = className
    el.append(...children)
    return el
  }

  // ----- prompt -----

  /** Names of layers and blocks stand in prompts, so everything is text and nothing markup. */
  createClickInfoItem({ title, abbreviation }: ShownKeyword): HTMLElement {
    const item = this.create(abbreviation ? 'clickInfoItem' : 'infoItem')
    // 'Close(C)' becomes 'Close(', a span with 'C', and ')'. The last character is taken for the
    // closing bracket, so a title with an opening one has to end there.
    const at = title.indexOf('(')
    if (!abbreviation || at < 0) {
      item.textContent = title
    } else {
      const letters = this.page.createElement('span')
      letters.textContent = title.slice(at + 1, -1)
      item.append(title.slice(0, at + 1), letters, title.slice(-1))
    }
    if (!abbreviation) return item
    // The click handler gets only the event, and reads from this attribute which keyword was
    // meant.
    item.title = abbreviation
    item.addEventListener('click', (event) => this.clickKeyword?.(event))
    return item
  }

  setClickInfoEvent(handler?: (event: MouseEvent) => void): void {
    this.clickKeyword = handler
  }

  updateMessage(content: string, keyWords: readonly ShownKeyword[] = [], defaultValue = '', endMessage = ''): void {
    const last = keyWords.length - 1
    // A line never begins with what parts the choices.
    const choices = keyWords.map((keyWord, i) =>
      this.create('choice', i ? '' : '[', this.createClickInfoItem(keyWord), i < last ? '/' : ']'),
    )
    // '[]' marks where the choices go: 'Next point[]:' with Close and Undo reads 'Next
    // point[Close/Undo]:'. Without the mark they follow the text after a space; without keywords
    // the mark just disappears.
    const [before, after = ''] = (content.includes('[]') ? content : `${content} []`).split('[]')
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
    // Has to follow the unhiding, as a list that isn't laid out has no height to scroll.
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
    // Cancels the pending clear but leaves its promises in popWaiting, so they resolve with the
    // next one. Messages that follow each other within the delay thus go together, counted from
    // the last.
    clearTimeout(this.popTimer)
    const clear = () => {
      this.popContainer.replaceChildren()
      for (const resolve of this.popWaiting.splice(0)) resolve()
    }
    return new Promise((resolve) => {
      // Queued before clear can run: with a delay of 0 it runs right here and must find this
      // promise too.
      this.popWaiting.push(resolve)
      if (delay) this.popTimer = setTimeout(clear, delay)
      else clear()
    })
  }

  // ----- place and size -----

  /** Up and down between the edges of the canvas. */
  changePosition({ ev, pt }: { ev?: MouseEvent; pt?: Point }): void {
    ev?.preventDefault()
    const offset = ev?.offsetY ?? pt?.y ?? 0
    // y counts downwards and bottom upwards, hence the minus: a drag 30 up turns 10 into 40. The
    // inner maximum keeps the range from turning negative when the bar is higher than the canvas.
    this.bottom = clamp(this.bottom - offset, 0, Math.max(0, this.anchor.clientHeight - this.el.offsetHeight))
    this.el.style.bottom = `${this.bottom}px`
  }

  private handle(className: string, direction: StretchDirection): HTMLElement {
    const el = this.create(className)
    el.dataset.stretch = StretchDirection[direction]
    this.dragged(el, (dx, dy) => this.stretch(direction, dx, dy))
    return el
  }

  private stretch(direction: StretchDirection, dx: number, dy: number): void {
    const { HORIZONTAL, VERTICAL_TOP, VERTICAL_BOTTOM, BOTH_TOP } = StretchDirection
    const isVertical = direction === VERTICAL_TOP || direction === VERTICAL_BOTTOM
    // The bar stays in the middle, so both ends move.
    if (!isVertical) this.el.style.width = `${this.el.offsetWidth + 2 * dx}px`
    // Corner handles have changed the width by now and go on to the height, which is that of the
    // history alone; while it is hidden there is nothing to stretch.
    if (direction === HORIZONTAL || this.histroyList.hidden) return
    const grown = direction === VERTICAL_TOP || direction === BOTH_TOP ? -dy : dy
    this.histroyList.style.height = `${Math.max(20, this.histroyList.offsetHeight + grown)}px`
  }

  private dragged(el: HTMLElement, move: (dx: number, dy: number) => void): void {
    // What the browser calls movement is counted in other pixels on screens with scaling.
    let last: Point = { x: 0, y: 0 }
    el.addEventListener('pointerdown', ({ pointerId, clientX: x, clientY: y }) => {
      // With the capture, moves keep arriving after the pointer has left the element, and the
      // check in pointermove tells a drag from mere hovering. The browser ends the capture when
      // the pointer is released.
      el.setPointerCapture(pointerId)
      last = { x, y }
    })
    el.addEventListener('pointermove', ({ pointerId, clientX: x, clientY: y }) => {
      if (!el.hasPointerCapture(pointerId)) return
      move(x - last.x, y - last.y)
      last = { x, y }
    })
  }
}
