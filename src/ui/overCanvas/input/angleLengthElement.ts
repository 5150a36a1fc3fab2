import { EventManager } from '#common/events.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, distance, sub } from '#geometry/base/vec.ts'
import { InputMode } from '#commands/framework/input/vocabulary.ts'
import { NEXT_FIELD } from './fieldPlaces.ts'
import { TextField } from './textField.ts'

type FieldMode = Exclude<InputMode, 'INPUT'>

/** An angle on the page: from the user's x axis to the segment. */
export interface ShownAngle {
  originPoint: Point
  targetPoint: Point
  /** As far from the origin as the target, along the x axis. */
  pointA: Point
  /** The smaller one of both angles. */
  isIncluded: boolean
}

const SVG = 'http://www.w3.org/2000/svg'

/** The fields beside the segment that follows the pointer: its angle, its length and the length of an extension. */
export class AngleLengthElement {
  readonly el: HTMLElement
  readonly fields: Record<FieldMode, TextField>
  /** The user typed into a field. */
  readonly onTyped = new EventManager<[FieldMode, hadText: boolean]>()
  private readonly arc: SVGPathElement
  private active: FieldMode = InputMode.LENGTH
  /** The active field takes the keyboard when it is next shown. */
  private wantsFocus = true
  /** The segment has a length. */
  private isDirected = false
  /** The exact number behind a length that the program wrote. */
  lengthValue?: number

  constructor(page: Document) {
    this.el = page.createElement('angle-length')
    const picture = page.createElementNS(SVG, 'svg')
    this.arc = page.createElementNS(SVG, 'path')
    picture.append(this.arc)
    this.el.append(picture)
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
      this.el.append(field.frame)
    }
  }

  get activeField(): TextField {
    return this.fields[this.active]
  }

  activate(mode: FieldMode): void {
    this.wantsFocus ||= mode !== this.active
    this.active = mode
    for (const [key, field] of Object.entries(this.fields)) {
      const isActive = key === mode
      field.el.className = isActive ? 'active' : 'inactive'
      field.el.readOnly = !isActive
    }
  }

  /** Keeps what the user typed. */
  private show(mode: FieldMode, text: string, { x, y }: Point): void {
    const field = this.fields[mode]
    if (mode === this.active) this.wantsFocus ||= field.hidden
    field.hidden = false
    if (field.source === 'program') field.follow(text)
    field.frame.style.transform = `translate(${Math.round(x)}px, ${Math.round(y)}px)`
    if (mode !== this.active || !this.wantsFocus) return
    this.wantsFocus = false
    field.el.focus({ preventScroll: true })
  }

  setAngleContent(text: string, at: Point, angle: ShownAngle): void {
    this.show(InputMode.ANGLE, text, at)
    this.arc.setAttribute('d', arcPath(angle))
  }

  setLengthContent(
    {
      lengthText,
      extendLengthText,
      lengthValue,
    }: { lengthText: string; extendLengthText?: string; lengthValue: number },
    at: Point,
  ): void {
    this.lengthValue = this.fields.LENGTH.source === 'program' ? lengthValue : undefined
    const isDirected = lengthValue > 0
    if (isDirected !== this.isDirected) this.el.classList.toggle('directed', isDirected)
    this.isDirected = isDirected
    this.show(InputMode.LENGTH, lengthText, at)
    if (extendLengthText !== undefined)
      this.show(InputMode.EXTEND_LENGTH, extendLengthText, { x: at.x, y: at.y + NEXT_FIELD })
  }

  /** Nothing typed any more; the fields come back with the next segment. */
  reset(): void {
    for (const field of Object.values(this.fields)) field.set('')
    this.hide()
  }
  hide(): void {
    for (const field of Object.values(this.fields)) field.hidden = true
    this.arc.removeAttribute('d')
  }
  get isHidden(): boolean {
    return Object.values(this.fields).every((field) => field.hidden)
  }
}

/** The axis and the arc that leads from it to the segment. */
export function arcPath({ originPoint: o, targetPoint: t, pointA: a, isIncluded }: ShownAngle): string {
  const radius = distance(o, t)
  // Typed numbers may lie beyond any page, and the largest ones are written in a way that a path doesn't know.
  if (!(radius >= 1 && radius < 1e20)) return ''
  // Upwards on the page is the drawing's left turn.
  const isAbove = cross(sub(a, o), sub(t, o)) <= 0
  const isLarge = !isIncluded && !isAbove
  const text = ({ x, y }: Point) => `${x.toFixed(1)} ${y.toFixed(1)}`
  return `M${text(o)}L${text(a)}A${radius.toFixed(1)} ${radius.toFixed(1)} 0 ${isLarge ? 1 : 0} ${isAbove || isLarge ? 0 : 1} ${text(t)}`
}
