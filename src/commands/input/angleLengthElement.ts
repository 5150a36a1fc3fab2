import { EventManager } from '#common/events.ts'
import type { Point } from '#geometry/types.ts'
import { InputMode } from '../framework/vocabulary.ts'
import { TextField } from './textField.ts'

const MARGIN = 16
/** Roughly, in pixels: asking the page for it at every move would be dear. */
const FIELD = { width: 72, height: 22 }

type FieldMode = Exclude<InputMode, 'INPUT'>

/** The fields beside the segment that follows the pointer: its angle, its length and the length of an extension. */
export class AngleLengthElement {
  readonly el: HTMLElement
  readonly fields: Record<FieldMode, TextField>
  /** The user typed into a field. */
  readonly onTyped = new EventManager<[FieldMode, hadText: boolean]>()
  private active: FieldMode = InputMode.LENGTH
  /** The exact number behind a length that the program wrote. */
  lengthValue?: number

  constructor(page: Document) {
    this.el = page.createElement('angle-length')
    this.fields = {
      ANGLE: new TextField(page, 'inactive', 'angle'),
      EXTEND_LENGTH: new TextField(page, 'inactive', 'extendLength'),
      LENGTH: new TextField(page, 'active', 'length'),
    }
    for (const [mode, field] of Object.entries(this.fields) as [FieldMode, TextField][]) {
      field.hidden = true
      field.el.addEventListener('focus', () => field.el.select())
      field.el.addEventListener('pointerdown', () => this.activate(mode))
      field.onTyped.addEventListener((hadText) => {
        if (mode === InputMode.LENGTH) this.lengthValue = undefined
        this.onTyped.dispatch(mode, hadText)
      })
      this.el.append(field.el)
    }
  }

  get activeField(): TextField {
    return this.fields[this.active]
  }

  activate(mode: FieldMode): void {
    this.active = mode
    for (const [key, field] of Object.entries(this.fields)) {
      const isActive = key === mode
      field.el.className = isActive ? 'active' : 'inactive'
      field.el.readOnly = !isActive
    }
  }

  /** Keeps what the user typed. */
  private show(mode: FieldMode, text: string, at: Point, size: Point): void {
    const field = this.fields[mode]
    field.hidden = false
    if (field.source === 'program') field.set(text)
    const { x, y } = adjustPosition(at, size)
    field.el.style.transform = `translate(${Math.round(x)}px, ${Math.round(y)}px)`
    if (mode === this.active && field.source === 'program') field.focus()
  }

  setAngleContent(text: string, at: Point, size: Point): void {
    this.show(InputMode.ANGLE, text, at, size)
  }

  setLengthContent(
    {
      lengthText,
      extendLengthText,
      lengthValue,
    }: { lengthText: string; extendLengthText?: string; lengthValue: number },
    at: Point,
    size: Point,
  ): void {
    this.lengthValue = this.fields.LENGTH.source === 'program' ? lengthValue : undefined
    this.show(InputMode.LENGTH, lengthText, at, size)
    if (extendLengthText !== undefined)
      this.show(InputMode.EXTEND_LENGTH, extendLengthText, { x: at.x, y: at.y + FIELD.height + 4 }, size)
  }

  /** Nothing typed any more; the fields come back with the next segment. */
  reset(): void {
    for (const field of Object.values(this.fields)) field.set('')
    this.hide()
  }
  hide(): void {
    for (const field of Object.values(this.fields)) field.hidden = true
  }
  get isHidden(): boolean {
    return Object.values(this.fields).every((field) => field.hidden)
  }
}

/** Keeps a field inside the canvas. */
export function adjustPosition({ x, y }: Point, size: Point): Point {
  const inside = (at: number, length: number, room: number) => {
    if (at < MARGIN) return MARGIN
    return at + length > room - MARGIN ? room - MARGIN - length : at
  }
  return { x: inside(x, FIELD.width, size.x), y: inside(y, FIELD.height, size.y) }
}
