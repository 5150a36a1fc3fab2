import {
  attributesAt,
  formattedRuns,
  isWhole,
  joinedRuns,
  plainText,
  runsOf,
  shownText,
  type Sign,
  signsBetween,
  signsOf,
  STAND_IN,
  typedPart,
} from '#commands/draw/multiText/runs.ts'
import type { TextEditorRequest } from '#commands/draw/multiText/textEditorPort.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { EventManager } from '#common/events.ts'
import { equal } from '#common/objects.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DbBaseText } from '#database/entities/text/baseText.ts'
import {
  type Alignment,
  getDelta,
  type RunAttributes,
  scaleDelta,
  type TextRun,
} from '#database/entities/text/delta.ts'
import { formatFontFamilyName } from '#database/entities/text/families.ts'
import { isPointInBbox, expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { takeEarlyKeys } from './earlyKeys.ts'
import { type Fraction, fractionOf, fractionRuns } from './fractions.ts'
import { type Frame, framesBetween, placeAt, placeByKey, placeNear, type Place, placesOf } from './places.ts'

/** A text is never shown smaller while it is written, in pixels. */
export const TEXT_EDIT_MIN_FONT_SIZE = 12
/** Raised and lowered letters, relative to those around them. */
const SCRIPT = { height: 0.7, thickness: 0.6 } as const
const MOST_STEPS = 200

export type Switch = 'bold' | 'italic' | 'underline' | 'overline' | 'strike'

/** Of the text as a whole. */
interface Look {
  fontSize: number
  color?: string
  textStyleId?: string
  lineSpacingFactor?: number
  /** As the style has it, unless it says otherwise. */
  widthFactor?: number
}

interface Step {
  runs: TextRun[]
  look: Look
  anchor: number
  caret: number
}

/** A text while it is being written: its content, the caret, and the letters as the canvas shows them. */
export class TextSession {
  readonly changed = new EventManager()
  /** Grows with every change. */
  version = 0
  runs: TextRun[]
  signs: Sign[] = []
  /** The signs as the field of the editor holds them. */
  text = ''
  look: Look
  /** The end of the selection that stays while the other one moves. */
  anchor: number
  caret: number
  /** Stands at the end of a wrapped row, and not at the beginning of the next one. */
  isAtRowEnd = false
  shown: DbBaseText
  /** For the next letter, when somebody asked for a look before typing it. */
  private typing?: RunAttributes
  private readonly first: Step
  private readonly done: Step[] = []
  private undone: Step[] = []
  /** Letters typed one after the other are one step. */
  private typedUpTo?: number
  private isComposing = false
  private isLeaving = false

  constructor(readonly request: TextEditorRequest) {
    const { delta, fontSize, color, textStyleId, lineSpacingFactor, widthFactor } = request.attrs
    this.runs = getDelta(delta)
    this.look = { fontSize: Number(fontSize) || 0, color, textStyleId, lineSpacingFactor, widthFactor }
    this.shown = this.show()
    this.look.fontSize ||= this.shown.getFontSize()
    this.read()
    this.caret = this.text.length
    // A short one is mostly written anew.
    this.anchor = request.isSimpleText ? 0 : this.caret
    this.first = this.step
  }

  private get step(): Step {
    const { runs, look, anchor, caret } = this
    return { runs, look, anchor, caret }
  }
  private get isChanged(): boolean {
    return !equal(this.first.runs, this.runs) || !equal(this.first.look, this.look)
  }
  /** Whether there is anything new to keep. */
  get isWritten(): boolean {
    return this.text.trim() !== '' && this.isChanged
  }
  /** Nothing was changed in a text that was there before. */
  get isUntouched(): boolean {
    return !this.request.isCreatingText && !this.isLeaving && !this.isChanged
  }
  get selection(): readonly [from: number, to: number] {
    return [Math.min(this.anchor, this.caret), Math.max(this.anchor, this.caret)]
  }
  get hasSelection(): boolean {
    return this.anchor !== this.caret
  }
  private get selected(): Sign[] {
    return signsBetween(this.signs, ...this.selection)
  }
  get places(): Place[] {
    return placesOf(this.shown, this.signs)
  }
  get caretPlace(): Place {
    return placeAt(this.places, this.caret, this.isAtRowEnd)
  }
  get selectedFrames(): Frame[] {
    return this.hasSelection ? framesBetween(this.shown, this.signs, ...this.selection) : []
  }

  /** The record for the drawing. */
  get result(): ObjectAttrs {
    const { attrs } = this.request
    const { fontSize, ...others } = this.look
    const look = Object.entries(others).filter(([key, value]) => value !== attrs[key])
    return {
      ...attrs,
      ...Object.fromEntries(look),
      ...(this.first && !this.isChanged ? {} : { delta: JSON.stringify(this.runs) }),
      ...(fontSize && { fontSize }),
    }
  }

  // ----- what the canvas shows -----

  /** How much larger the text is shown than it is. In the frames of others it keeps its size. */
  get enlarged(): number {
    const { view, isOwnText } = this.request
    const { fontSize } = this.look
    if (!isOwnText || !view || !fontSize) return 1
    const { a, b } = view.getTransform()
    return Math.max(1, TEXT_EDIT_MIN_FONT_SIZE / (Math.hypot(a, b) * fontSize))
  }
  private shownAt = 1

  private show(): DbBaseText {
    const record: ObjectAttrs = { ...this.result, delta: JSON.stringify(this.runs), inEdit: true }
    const by = this.enlarged
    this.shownAt = by
    if (by !== 1) {
      record.fontSize *= by
      if (record.width) record.width *= by
      record.delta = JSON.stringify(scaleDelta(this.runs, by))
    }
    return this.request.updatePreview(record)
  }
  private read(): void {
    const { shown } = this
    this.signs = signsOf(this.runs, { inEdit: shown.createOptions().inEdit ?? false, isSingle: shown.getIsSingle() })
    this.text = shownText(this.signs)
  }
  /** Also when a font has arrived. */
  refresh(): void {
    this.shown = this.show()
    this.read()
    this.announce()
  }
  /** After zooming. */
  followView(): void {
    if (this.enlarged === this.shownAt) this.announce()
    else this.refresh()
  }
  private announce(): void {
    this.version++
    this.changed.dispatch()
  }

  // ----- caret and selection -----

  select(anchor: number, caret: number, isAtRowEnd = false): void {
    if (anchor === this.anchor && caret === this.caret && isAtRowEnd === this.isAtRowEnd) return
    this.anchor = anchor
    this.caret = caret
    this.isAtRowEnd = isAtRowEnd
    this.typing = undefined
    this.typedUpTo = undefined
    this.announce()
  }
  /** With Shift the nearer end of the selection moves. */
  extendTo({ offset, isRowEnd }: Place): void {
    const { anchor, caret } = this
    const isNearer = Math.abs(anchor - offset) < Math.abs(caret - offset)
    this.select(isNearer ? caret : anchor, offset, isRowEnd)
  }

  /** Keys that lead from row to row, which only the layout knows. */
  moveByKey(key: string, isExtending: boolean): boolean {
    const next = placeByKey(this.places, this.caretPlace, key)
    if (!next) return false
    this.select(isExtending ? this.anchor : next.offset, next.offset, next.isRowEnd)
    return true
  }

  // ----- changing the content -----

  private remember(): void {
    this.done.push(this.step)
    if (this.done.length > MOST_STEPS) this.done.shift()
    this.undone = []
    this.typedUpTo = undefined
  }

  /** Codes that have become one sign move what stands behind them. */
  private take(runs: TextRun[], stored: number): void {
    this.runs = runs
    this.refreshAt(stored)
  }
  private refreshAt(stored: number, storedAnchor = stored): void {
    this.shown = this.show()
    this.read()
    this.caret = this.offsetOf(stored)
    this.anchor = this.offsetOf(storedAnchor)
    this.isAtRowEnd = false
    this.announce()
  }
  private offsetOf(stored: number): number {
    let left = stored
    let offset = 0
    for (const { shown, runs } of this.signs) {
      if (left <= 0) break
      left -= lengthOf(runs)
      offset += shown.length
    }
    return offset
  }

  private put(from: number, to: number, runs: readonly TextRun[]): void {
    const head = runsOf(signsBetween(this.signs, 0, from))
    const before = [...head, ...runs]
    this.take(joinedRuns([...before, ...runsOf(signsBetween(this.signs, to))]), lengthOf(before))
  }

  /** The text in the field is another one now, with the caret at a place of it. */
  type(text: string, caret: number, isComposing = false): void {
    const { from, to, insert } = typedPart(this.text, text, caret)
    const letters = insert.replaceAll(STAND_IN, '')
    if (from === to && !letters) return
    const goesOn = isComposing || (from === to && letters.length === 1 && /\S/.test(letters))
    const attributes = this.typing ?? this.lookBetween(from, to)
    if (isComposing ? !this.isComposing : !goesOn || this.typedUpTo !== from) this.remember()
    this.isComposing = isComposing
    this.put(from, to, [{ insert: letters, ...(attributes && { attributes }) }])
    this.typedUpTo = goesOn ? this.caret : undefined
    // An input method writes the same letters several times.
    if (!isComposing) this.typing = undefined
  }
  endComposition(): void {
    this.isComposing = false
    this.typing = undefined
    this.announce()
  }

  /** In place of what is selected. */
  write(letters: string): void {
    const [from, to] = this.selection
    this.type(this.text.slice(0, from) + letters + this.text.slice(to), from + letters.length)
  }

  insertRuns(runs: readonly TextRun[]): void {
    this.remember()
    this.put(...this.selection, runs)
  }

  /** With the font that has it. What is typed next looks as before. */
  insertSymbol(letters: string, font?: string): void {
    const before = this.typing ?? this.lookBetween(...this.selection)
    const attributes = { ...before, ...(font && { font }) }
    this.insertRuns([{ insert: letters, ...(Object.keys(attributes).length && { attributes }) }])
    this.typing = { ...before }
  }

  /** What is selected, as runs and as plain letters. */
  copied(): { runs: TextRun[]; text: string } | undefined {
    const { selected } = this
    return selected.length ? { runs: runsOf(selected), text: plainText(selected) } : undefined
  }

  private back(from: Step[], to: Step[]): void {
    const step = from.pop()
    if (!step) return
    to.push(this.step)
    this.runs = step.runs
    this.look = step.look
    this.typing = undefined
    this.typedUpTo = undefined
    this.refresh()
    this.anchor = step.anchor
    this.caret = step.caret
    this.announce()
  }
  undo(): void {
    this.back(this.done, this.undone)
  }
  redo(): void {
    this.back(this.undone, this.done)
  }

  // ----- keys before the editor is there -----

  /** Takes the keys of those who write before the editor is there. Some have finished by then. */
  takeEarlyKeys(page: Document, onDone: () => void): void {
    this.endEarlyKeys = takeEarlyKeys(this, page, onDone)
  }
  endEarlyKeys = (): void => {}

  dropLetter(): void {
    if (!this.hasSelection) this.anchor = Math.max(0, this.caret - 1)
    this.write('')
  }

  /** To the next text, where there is one. */
  leave(isBack: boolean, onDone: () => void): void {
    const { goOn } = this.request
    if (!goOn) return
    goOn(isBack ? -1 : 1)
    this.isLeaving = true
    onDone()
  }

  // ----- the look of letters -----

  /** Of the selected letters, or of the next one. */
  get attributes(): RunAttributes {
    return this.typing ?? this.selected[0]?.runs[0].attributes ?? attributesAt(this.signs, this.caret) ?? {}
  }

  /** What is written in place of letters looks like the first of them, and what is added like the letter before it. */
  private lookBetween(from: number, to: number): RunAttributes | undefined {
    return from < to ? attributesAt(signsBetween(this.signs, from, to), 0) : attributesAt(this.signs, from)
  }

  has(key: keyof RunAttributes, value: unknown = true): boolean {
    const { selected } = this
    if (this.typing || !selected.length) return this.attributes[key] === value
    return selected.every(({ runs }) => runs.every(({ attributes }) => attributes?.[key] === value))
  }

  /** Of the selected letters; without a selection the next one gets it. */
  private format(change: (attributes: RunAttributes) => RunAttributes): void {
    if (!this.hasSelection) {
      this.typing = change(this.attributes)
      this.announce()
      return
    }
    this.formatBetween(...this.selection, change)
  }
  private formatBetween(from: number, to: number, change: (attributes: RunAttributes) => RunAttributes): void {
    this.remember()
    this.runs = formattedRuns(this.signs, from, to, change)
    this.refresh()
  }

  toggle(key: Switch): void {
    const value = !this.has(key) || undefined
    this.format((attributes) => ({ ...attributes, [key]: value }))
  }

  toggleScript(stack: 'up' | 'down'): void {
    const isOn = this.has('stack', stack)
    this.format((attributes) => {
      if (isWhole(attributes)) return attributes
      if (isOn) {
        const height = attributes.height === SCRIPT.height ? undefined : attributes.height
        return { ...attributes, height, stack: undefined, thickness: undefined }
      }
      return { ...attributes, stack, height: attributes.height ?? SCRIPT.height, thickness: SCRIPT.thickness }
    })
  }

  get font(): string {
    const { fontFamily } = this.shown.createOptions()
    return formatFontFamilyName(this.attributes.font?.split(',')[0] || fontFamily)
  }
  setFont(font: string): void {
    this.format((attributes) => ({ ...attributes, font }))
  }

  get color(): string {
    return this.attributes.color ?? this.look.color ?? DEFAULT_COLOR.byLayer
  }
  /** A text that is all selected has the colour itself, where it can. */
  setColor(color: string): void {
    const [from, to] = this.selection
    const isAll = this.request.isOwnText && to - from === this.text.length
    if (!isAll) {
      this.format((attributes) => ({ ...attributes, color }))
      return
    }
    this.remember()
    this.look = { ...this.look, color }
    this.runs = formattedRuns(this.signs, from, to, (attributes) => ({ ...attributes, color: undefined }))
    this.refresh()
  }

  /** Height of the selected letters, or of the next one. */
  get size(): number {
    const { fontSize, height } = this.attributes
    return (fontSize || this.look.fontSize) * (height || 1)
  }
  /** Of the selected letters; without a selection the whole text gets it. */
  setSize(fontSize: number): void {
    const [from, to] = this.selection
    const isAll = from === to || to - from === this.text.length
    const own = isAll ? undefined : fontSize
    const change = (attributes: RunAttributes): RunAttributes => ({
      ...attributes,
      fontSize: own,
      // Raised letters stay smaller than those around them.
      height: isAll && attributes.stack ? attributes.height : undefined,
    })
    this.remember()
    this.runs = isAll
      ? formattedRuns(this.signs, 0, this.text.length, change)
      : formattedRuns(this.signs, from, to, change)
    if (isAll) this.look = { ...this.look, fontSize }
    this.refresh()
  }

  get textStyle(): DbObject {
    return this.shown.getTextStyleById(this.look.textStyleId)
  }
  /** The height comes along, where the style has one. */
  setTextStyle(textStyleId: string): void {
    const { textSize } = this.shown.getTextStyleById(textStyleId).attrs
    this.changeLook({ textStyleId, ...(textSize > 0 && { fontSize: textSize }) })
  }

  get widthFactor(): number {
    return this.look.widthFactor || this.styleWidth
  }
  private get styleWidth(): number {
    return this.textStyle.attrs.widthFactor || 1
  }
  setWidthFactor(factor: number): void {
    this.changeLook({ widthFactor: factor === this.styleWidth ? undefined : factor })
  }
  /** As a multiple of the usual distance. */
  get lineSpacing(): number {
    return this.look.lineSpacingFactor || 1
  }
  setLineSpacing(lineSpacingFactor: number): void {
    this.changeLook({ lineSpacingFactor })
  }
  private changeLook(changes: Partial<Look>): void {
    this.remember()
    this.look = { ...this.look, ...changes }
    this.refresh()
  }

  get alignment(): Alignment {
    const [from] = this.selection
    const [first] = signsBetween(this.signs, this.paragraphsBetween(from, from)[0])
    const own = this.typing?.alignment ?? first?.runs[0].attributes?.alignment ?? this.attributes.alignment
    const { alignment } = this.request.attrs
    return own ?? (alignment === 'middle' || alignment === 'end' ? alignment : 'start')
  }
  /** Of the paragraphs that the selection touches. Into an empty one it comes with the first letter. */
  setAlignment(alignment: Alignment): void {
    const [from, to] = this.paragraphsBetween(...this.selection)
    const change = (attributes: RunAttributes): RunAttributes => ({ ...attributes, alignment })
    if (from === to) {
      this.typing = change(this.attributes)
      this.announce()
    } else this.formatBetween(from, to, change)
  }
  private paragraphsBetween(from: number, to: number): [from: number, to: number] {
    const end = this.text.indexOf('\n', to)
    return [from ? this.text.lastIndexOf('\n', from - 1) + 1 : 0, end < 0 ? this.text.length : end]
  }

  /** Letters look like the text again. Signs stay what they are. */
  clearFormat(): void {
    const [from, to] = this.hasSelection ? this.selection : [0, this.text.length]
    const isAll = to - from === this.text.length
    this.remember()
    this.runs = formattedRuns(this.signs, from, to, (attributes) => {
      const { circle, stack, stackType, stackPlace, block, script } = attributes
      if (isWhole(attributes)) return { circle, stack, stackType, stackPlace, block, script }
      return script ? { script, stack } : {}
    })
    if (isAll && this.request.isOwnText)
      this.look = { ...this.look, color: DEFAULT_COLOR.byLayer, lineSpacingFactor: 1 }
    this.typing = undefined
    this.refresh()
  }

  // ----- signs of several letters -----

  /** The selection, or the word before the caret, or the sign there. */
  private get meant(): [from: number, to: number] {
    if (this.hasSelection) return [...this.selection]
    const { text, caret } = this
    let from = caret
    if (text[from - 1] === STAND_IN) from--
    else while (isWordLetter(text[from - 1])) from--
    return [from, caret]
  }

  /** Puts letters into a circle, or takes the circle away. */
  toggleCircle(): void {
    const [from, to] = this.meant
    const signs = signsBetween(this.signs, from, to)
    const [first] = signs
    if (!first || signs.some(({ runs, shown }) => shown === '\n' || runs.length > 1)) return
    const isOn = signs.length === 1 && first.runs[0].attributes?.circle
    const { circle: _circle, stack: _stack, thickness: _thickness, ...attributes } = first.runs[0].attributes ?? {}
    const insert = signs.map(({ runs }) => runs[0].insert).join('')
    const next = isOn ? attributes : { ...attributes, circle: true }
    this.remember()
    this.put(from, to, [{ insert, ...(Object.keys(next).length && { attributes: next }) }])
  }
  get isCircled(): boolean {
    const signs = signsBetween(this.signs, ...this.meant)
    return signs.length === 1 && Boolean(signs[0].runs[0].attributes?.circle)
  }

  /** The runs of the fraction that is meant. */
  private get meantFraction(): TextRun[] | undefined {
    const [sign, ...others] = signsBetween(this.signs, ...this.meant)
    const isFraction = !others.length && sign?.shown === STAND_IN && sign.runs[0].attributes?.stack
    return isFraction ? sign.runs : undefined
  }
  /** The fraction that is meant, or the letters that would become one. */
  get fraction(): Fraction {
    const { meantFraction: runs } = this
    if (runs) {
      const part = (stack: 'up' | 'down') => runs.find(({ attributes }) => attributes?.stack === stack)?.insert ?? ''
      return { up: part('up'), down: part('down'), stackType: runs[0].attributes?.stackType }
    }
    return fractionOf(plainText(this.selected))
  }
  /** In place of what `fraction` has read. */
  writeFraction(fraction: Fraction): void {
    const [from, to] = this.meantFraction ? this.meant : this.selection
    const runs = fractionRuns(fraction, SCRIPT.height, this.lookBetween(from, to))
    this.remember()
    this.put(from, to, runs)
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
    const { height, width = 0, x, y } = this.caretPlace
    const caret = { minX: x, minY: y, maxX: x + width, maxY: y + height }
    const p = this.toLetters(point)
    const near = (height || width) / 2
    return [this.shown.getOriginBbox(), caret].some((box) => isPointInBbox(expandBbox(box, near), p))
  }
  placeAt(point: Point): Place {
    return placeNear(this.places, this.toLetters(point))
  }
  selectWord(point: Point): void {
    const { offset } = this.placeAt(point)
    const { text } = this
    let [from, to] = [offset, offset]
    while (isWordLetter(text[from - 1])) from--
    while (isWordLetter(text[to])) to++
    this.select(from, to)
  }
}

const lengthOf = (runs: readonly TextRun[]): number => runs.reduce((sum, run) => sum + run.insert.length, 0)

const isWordLetter = (character: string | undefined): boolean =>
  character !== undefined && /[\p{L}\p{N}_]/u.test(character)
