/** What the pages of the desktop program and its main process say to each other. */

export interface Tab {
  id: number
  /** Which local page it shows, or "Online" for what comes from a drawing server. */
  type: string
  title: string
  showClose: boolean
  /** Absent for a local page. */
  url?: string
  /** Further parameters of the address. */
  params?: Record<string, string>
  /** The address that it reached first. */
  lastUrl?: string
}

export type NewTab = Omit<Tab, 'id' | 'lastUrl'>

export interface TabList {
  /** With the address that the frame of each tab loads. */
  tabs: readonly (Tab & { address: string })[]
  /** -1 while the home page shows alone. */
  currentTabId: number
}

export interface Settings {
  /** Empty until somebody chooses one: then it is the browser's. */
  language: string
  /** What was last known of the network. */
  isOnline: boolean
  /** "unknown" (never chosen), "official", or the host name of a server. */
  host: string
  /** Host name of the official server, as the probe at the start found it. */
  officialHost: string
}

export interface Environment {
  version: string
  settings: Settings
  /** The official server, also where no probe has found it. */
  officialHost: string
  /** The server that is in use. */
  server: string
  /** Whether this system keeps secrets, so that signing in can go by itself. */
  keepsPasswords: boolean
  /** The account that signs in by itself. */
  account?: string
  /** Whether updates are looked for. */
  hasUpdates: boolean
}

/** "continue" and "confirm" are words of the dialogs; closing one with its cross is no result. */
export type DialogResult = [result: 'continue' | 'confirm', data?: string]
export type DialogName = 'Info' | 'SelectingHost'

/** What a page may ask for, with what passes. */
export interface Requests {
  createTab(tab: NewTab): number
  closeTab(id: number): void
  closeCurrentTab(): void
  focusTab(id: number): void
  focusHome(): void
  tabs(): TabList
  environment(): Environment
  /** A file that the user chose; the page keeps it in `window.sentFiles` under this number. */
  sendFile(file: number): void
  endDialog(name: DialogName, result: DialogResult): void
  probe(address: string): boolean
  /** Where one comes into the drawing server: its first page for whoever is still signed in. */
  entrance(): string
  setLanguage(language: string): void
  /** Without a password the stored one is forgotten. */
  keepPassword(account: string, password?: string): void
  packageSize(): number
  clearPackages(): void
  checkForUpdates(): void
  installUpdate(): void
}

export type RequestName = keyof Requests

export interface Notices {
  tabs: TabList
  environment: Environment
  log: LogMessage
}

export interface LogMessage {
  message: string
  data?: unknown
}

export type Notice = { [K in keyof Notices]: { notice: K; data: Notices[K] } }[keyof Notices]
export type Answer = { answer: number; result?: unknown; error?: string }

/** The function through which a page speaks; the event through which it hears. */
export const BINDING = 'velmoraShell'
export const ANSWER_EVENT = 'velmora-shell'

/** The program's own pages. */
export const APP_HOST = 'app.velmora.localhost'
export const APP_ORIGIN = `http://${APP_HOST}`
