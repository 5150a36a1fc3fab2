/** The steps of which a macro consists. */
export const AutoMacroType = {
  FLOW: 'flow',
  UI: 'ui',
  COMMAND: 'command',
  OPTION: 'option',
  SLEEP: 'sleep',
} as const
export type AutoMacroType = (typeof AutoMacroType)[keyof typeof AutoMacroType]

/** What the user does inside a command. */
export const AutoMacroOptionName = {
  ESC: 'esc',
  ENTER: 'enter',
  TAB: 'tab',
  BACKSPACE: 'backspace',
  PAUSE: 'pause',
  SELECT: 'select',
  MOUSE: 'mouse',
  TRANSFORM: 'transform',
  CLICK: 'click',
  UI: 'ui',
  KEYWORD: 'keyword',
  INPUT: 'input',
  FUNC: 'func',
} as const

/** The function of a script that writes in the text editor. */
export const WRITE_TEXT = 'writeText'

export const AutoMacroStatus = { Started: 'Started', Paused: 'Paused', Stoped: 'Stoped' } as const
export type AutoMacroStatus = keyof typeof AutoMacroStatus

export interface MacroNode {
  type: string
  name?: string
  attrs?: unknown
  /** Of a flow. A list among them is a flow of its own. */
  children?: (MacroNode | MacroNode[])[]
}

/** A place of the pointer, in drawing units. */
export interface MouseStep {
  event: 'move' | 'down' | 'up'
  x: number
  y: number
  shiftKey?: boolean
  /** Since the button went down, in milliseconds: who holds still before pulling draws a lasso. */
  time?: number
}
