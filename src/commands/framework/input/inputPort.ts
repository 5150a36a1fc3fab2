import type { EventManager } from '#common/events.ts'
import type { InputService } from '#editor/ports.ts'
import type { Point } from '#geometry/base/types.ts'
import type { ParsedInput } from '#commands/input/parse.ts'
import type { InputMode, Keyword } from './vocabulary.ts'

/** A keyword as the input views show it. */
export interface ShownKeyword {
  title: string
  abbreviation?: string
}

export type TypedPoint = Extract<ParsedInput, { type: 'point' }>

export type HintType = 'error' | 'warn' | 'info'

/** Names the guide lines that the pointer follows. */
export interface SnapInfo {
  update(text: string, pos: Point): void
  reset(): void
}

/** The keywords of a prompt as a menu over the canvas. */
export interface KeywordMenu {
  keywords: readonly Keyword[]
  /** No dots that show what is chosen. */
  hideSelected: boolean
  /** Value of the chosen keyword. */
  selected?: unknown
  readonly isShow: boolean
  show(pos: Point): void
  hide(): void
}

/**
 * What jigs and commands ask of all that lies over the canvas: the command line, the input at the cursor, its menus. The
 * page hands it in.
 */
export interface InputPort extends InputService {
  readonly inputMode: InputMode
  readonly events: {
    onInputModeChanged: EventManager<[InputMode]>
    /** The letters of a keyword that was clicked. */
    onClickKeyWord: EventManager<[abbreviation: string]>
    /** The user typed, so that what is previewed may differ. */
    onTyped: EventManager
  }
  /** A direction typed at the command line that holds until Esc or the next point. */
  readonly commandLineView: { angleLock: boolean }
  /** The field holds a value of the program, and the user has typed and locked nothing. */
  readonly inputFromProgram: boolean

  /** With the message that names what runs, when that isn't called like its command. */
  onJigStart(title?: string): void
  onJigEnd(): void
  onCmdEnd(): void
  setInitInfo(text: string): void
  /** At the start of a step: nothing typed, nothing locked. */
  resetStatus(): void
  setInputMode(mode?: InputMode, commandLineMessage?: string, dynamicInputMessage?: string): void

  updateDynamicContent(message: string, keyWords?: readonly ShownKeyword[]): void
  updateCommandLineContent(
    content: string,
    keyWords?: readonly ShownKeyword[],
    defaultValue?: string,
    endMessage?: string,
  ): void
  /** A line of the history; what is news also shows for a moment while the history is closed. */
  addHistroy(text: string, isNews?: boolean): void
  /** The bar follows its setting. */
  updateCommandBar(): void
  updateDynamicHint(hint: string, type?: HintType): void
  clearDynamicHint(): void
  updateCommandLineHint(hint: string, type?: HintType): void
  clearCommandLineHint(): void

  /** The text of the field that takes typing. */
  acquireString(clear?: boolean): string
  setEdgesTextInput(text: string, isProgram?: boolean): void
  setSelectionRange(start: number, end: number): void
  /** With `isAngle` plain numbers are angles, with `isValue` a comma is a decimal sign. */
  getInputObject(text: string, options?: { isAngle?: boolean; isValue?: boolean }): ParsedInput
  /** Whether the running step asks for a single value, and not for a point. */
  isValueAsked?: boolean
  /** A typed point in world coordinates. */
  getPosition(base: Point | undefined, typed: TypedPoint): Point
  /** The same as the running step understands it: that one knows from where the point counts. */
  readPoint?: (typed: TypedPoint) => Point
  /** The point that was given last, by whatever command. */
  lastPoint?: Point
  /** The point that the pointer stands for while a length or an angle is locked. */
  getEndPos(start: Point | undefined, mouse: Point): Point
  /** The point so far from the start, where the pointer or a locked angle leads. */
  getPointAt(start: Point, mouse: Point, length: number): Point
  /** The pointer keeps to what was typed. */
  lock(): void
  lockAngle(degrees: number): void
  unlock(): void

  readonly snapInfo?: SnapInfo
  createKeywordMenu(): KeywordMenu

  /** The fields beside the segment that follows the pointer. */
  updateDynamicAngle(start: Point, end: Point, offsetPos?: Point, isIncluded?: boolean): void
  updateDynamicLength(start: Point, end: Point, offsetPos?: Point, extendBase?: Point): void
  hideLenAndAngle(): void
  showDynamicInputBox(): void
  reserveDynamicMessage(): void
  inputFocus(): void
  /** Whoever types a point goes on with its second coordinate. */
  switchFocus(isPoint?: boolean): void
  /** Whether a first point is wanted, whose coordinates may have a field each. */
  usePointFields?(on: boolean): void
  /** Whether a text or a number is wanted, and no point: then fingers need a keyboard. */
  askForText?(on: boolean): void
  /** False when the field used the released key itself. */
  handleKeyUp(event: KeyboardEvent): boolean
}
