import { ownNames } from '#common/objects.ts'

/** The shared words of commands and their interactive steps. */

/** What a command belongs to in menus. `CUSTOM` is whatever is registered from outside. */
export const CommandType = ownNames([
  'BASIC',
  'DRAWING',
  'EDITING',
  'TOOL',
  'COMMENT',
  'LAYER',
  'FRAME',
  'LAYOUT',
  'CUSTOM',
])
export type CommandType = keyof typeof CommandType

/** What a jig is waiting for. */
export enum JigAcquireInputMode {
  Null = 0,
  Point = 1,
  Distance = 2,
  Angle = 3,
  String = 4,
  SelectionSet = 5,
  GripPoint = 6,
  Number = 7,
}

/** Which field at the cursor takes what is typed. */
export const InputMode = ownNames(['INPUT', 'ANGLE', 'LENGTH', 'EXTEND_LENGTH'])
export type InputMode = keyof typeof InputMode

/** What made a stage end. */
export type StepSource = 'click' | 'enter' | 'keywords' | 'manual'

/** Switches of a stage; every stage starts with these values. */
export const defaultInputControls = {
  /** A dashed line from the start position to the cursor. */
  DrawAcquireInputLine: true,
  PressEnterToCancelJig: false,
  /** No length and angle at the cursor. */
  HideDynamicInputInfo: false,
  /** The length field takes an extension length, and Tab swaps length and extension length. */
  UseExtendLengthDynamicInput: false,
  /** Nothing but the prompt at the cursor. */
  ReserveMessageOnly: false,
  TreatSpaceAsEnter: true,
  /** A text dialog keeps the focus after a click. */
  FocusUpdateTextDialog: false,
  /** The prompt of a selection counts what is selected. */
  UpdateSelectedModelsTips: true,
  /** The opposite corner of a rectangle is wanted: Ortho doesn't hold it, and both of its sides are typed. */
  OppositeCorner: false,
  /** A place on the curve under the pointer is wanted: who points at a circle means its line, and not its centre. */
  PlaceOnCurve: false,
}
export type InputControls = typeof defaultInputControls

export interface Keyword {
  /** Message identifier of its text. */
  intlId: string
  /** The letters that choose it. */
  abbreviation?: string
  handle?(value?: any): void
  /** What `handle` receives; the letters when there is none. */
  value?: unknown
  /** Chosen by Enter on an empty line. */
  isDefault?: boolean
  /** Chosen as soon as its letters are typed, without Enter. */
  skipEnter?: boolean
  icon?: string
}
