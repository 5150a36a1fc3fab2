import type { TextEditorRequest } from '#commands/draw/multiText/textEditorPort.ts'
import { typesLetter } from '#commands/framework/input/keys.ts'
import { EventManager } from '#common/events.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DbBaseText } from '#database/entities/text/baseText.ts'
import { getDelta, type RunAttributes, type TextRun } from '#database/entities/text/delta.ts'
import { isPointInBbox, expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { placeAt, placeByKey, placeNear, type Place, placesOf } from './places.ts'
import { attributesAt, formattedRuns, hasFormat, typedRuns } from '#commands/draw/multiText/runs.ts'

/** A text while it is being written: its content, the caret, and the letters as the canvas shows them. */
export class TextSession {
  readonly changed = new EventManager()
  /** Grows with every change. */
  version = 0
  runs: TextRun[]
  fontSize: number
  /** The end of the selection that stays while the other one moves. */
  anchor: number
  caret: number
  shown: DbBaseText
  /** For the next letter, when somebody asked for a look before typing it. */
  private typing?: RunAttributes
  private readonly first: string

  constructor(readonly request: TextEditorRequest) {
    this.runs = getDelta(request.attrs.delta)
    this.fontSize = Number(request.attrs.fontSize) || 0
    this.shown = this.show()
    this.fontSize ||= this.shown.getFontSize()
    this.first = this.look
    this.caret = this.text.length
    // A short one is mostly written anew.
    this.anchor = request.isSimpleText ? 0 : this.caret
  }

  get text(): string {
    return this.runs.map((run) => run.insert).join('')
  }
  private get look(): string {
    return JSON.stringify([this.runs, this.fontSize])
  }
  /** Whether there is anything new to keep. */
  get isWritten(): boolean {
    return this.text.trim() !== '' && this.look !== this.first
  }
  get selection(): readonly [from: number, to: number] {
    return [Math.min(this.anchor, this.caret), Math.max(this.anchor, this.caret)]
  }
  get places(): Place[] {
    return placesOf(this.shown)
  }
  get caretPlace(): Place {
    return placeAt(this.places, this.caret)
  }

  private get record(): ObjectAttrs {
    const { attrs } = this.request
    return { ...attrs, delta: JSON.stringify(this.runs), ...(this.fontSize && { fontSize: this.fontSize }) }
  }
  /** The record for the drawing. */
  get result(): ObjectAttrs {
    return this.record
  }

  private show(): DbBaseText {
    return this.request.updatePreview({ ...this.record, inEdit: true })
  }
  /** Also when a font has arrived. */
  refresh(): void {
    this.shown = this.show()
    this.announce()
  }
  private announce(): void {
    this.version++
    this.changed.dispatch()
  }

  select(anchor: number, caret: number): void {
    if (anchor === this.anchor && caret === this.caret) return
    this.anchor = anchor
    this.caret = caret
    this.typing = undefined
    this.announce()
  }

  /** The plain text is another one now, with the caret at a place of it. */
  type(text: string, caret: number): void {
    this.runs = typedRuns(this.runs, text, caret, this.typing)
    this.typing = undefined
    this.anchor = caret
    this.caret = caret
    this.refresh()
  }

  /** Takes the keys of those who write before the editor is there. Some have finished by then. */
  takeEarlyKeys(page: Document, onDone: () => void): void {
    const stop = new AbortController()
    const onKeyDown = (event: KeyboardEvent) => {
      const { key, ctrlKey, metaKey, shiftKey, isComposing } = event
      const isLetter = typesLetter(event)
      if (isComposing || !(isLetter || key === 'Enter' || key === 'Backspace' || key === 'Tab')) return
      event.preventDefault()
      // For the drawing the same key would start the last command again.
      event.stopPropagation()
      if (isLetter) this.write(key)
      else if (key === 'Backspace') this.dropLetter()
      else if (key === 'Tab') this.leave(shiftKey, onDone)
      else if (ctrlKey || metaKey || this.request.isSimpleText) onDone()
      else this.write('\n')
    }
    page.addEventListener('keydown', onKeyDown, { signal: stop.signal })
    this.endEarlyKeys = () => stop.abort()
  }
  endEarlyKeys = (): void => {}

  /** To the next text, where there is one. */
  leave(isBack: boolean, onDone: () => void): void {
    const { goOn } = this.request
    if (!goOn) return
    goOn(isBack ? -1 : 1)
    onDone()
  }

  /** In place of what is selected. */
  write(letters: string): void {
    const [from, to] = this.selection
    this.type(this.text.slice(0, from) + letters + this.text.slice(to), from + letters.length)
  }

  private dropLetter(): void {
    if (this.anchor === this.caret) this.select(Math.max(0, this.caret - 1), this.caret)
    this.write('')
  }

  has(key: 'bold' | 'italic' | 'underline'): boolean {
    const [from, to] = this.selection
    return this.typing ? Boolean(this.typing[key]) : hasFormat(this.runs, from, to, key)
  }

  toggle(key: 'bold' | 'italic' | 'underline'): void {
    const [from, to] = this.selection
    const value = !this.has(key)
    if (from === to) {
      this.typing = { ...(this.typing ?? attributesAt(this.runs, from)), [key]: value || undefined }
      this.announce()
      return
    }
    this.runs = formattedRuns(this.runs, from, to, { [key]: value })
    this.refresh()
  }

  /** Height of the selected letters, or of the next one. */
  get size(): number {
    const [from] = this.selection
    const own = attributesAt(this.runs, from === this.caret ? from : from + 1)
    return (own?.fontSize || this.fontSize) * (own?.height || 1)
  }

  /** Of the selected letters; without a selection the whole text gets it. */
  setSize(fontSize: number): void {
    const [from, to] = this.selection
    const isAll = from === to || to - from === this.text.length
    const change = { fontSize: isAll ? undefined : fontSize, height: undefined }
    this.runs = isAll
      ? formattedRuns(this.runs, 0, this.text.length, change)
      : formattedRuns(this.runs, from, to, change)
    if (isAll) this.fontSize = fontSize
    this.refresh()
  }

  /** Keys that lead from row to row, which only the layout knows. */
  moveByKey(key: string, isExtending: boolean): boolean {
    const next = placeByKey(this.places, this.caretPlace, key)
    if (!next) return false
    this.select(isExtending ? this.anchor : next.offset, next.offset)
    return true
  }

  // ----- in the drawing -----

  /** A point of the drawing in the frame of the letters. */
  toLetters(point: Point): Point {
    return transform(point, this.shown.getMatrix().inverse())
  }
  toDrawing(point: Point): Point {
    return transform(point, this.shown.getMatrix())
  }
  isAt(point: Point): boolean {
    const { height, x, y } = this.caretPlace
    const caret = { minX: x, minY: y, maxX: x, maxY: y + height }
    const p = this.toLetters(point)
    return [this.shown.getOriginBbox(), caret].some((box) => isPointInBbox(expandBbox(box, height / 2), p))
  }
  offsetAt(point: Point): number {
    return placeNear(this.places, this.toLetters(point)).offset
  }
  selectWord(point: Point): void {
    const at = this.offsetAt(point)
    const isLetter = (character: string | undefined) => character !== undefined && /[\p{L}\p{N}_]/u.test(character)
    const { text } = this
    let [from, to] = [at, at]
    while (isLetter(text[from - 1])) from--
    while (isLetter(text[to])) to++
    this.select(from, to)
  }
}
