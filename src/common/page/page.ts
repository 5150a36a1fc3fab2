import { fileEndpoints } from '../protocol/files.ts'
import { isId } from '../ids.ts'
import { endpointPath } from '../protocol/endpoints.ts'
import { localTexts, readLocal, type TextStorage } from './storage.ts'

/** Masks of pressed pointer buttons. `right` is also the code of the secondary button. */
export const MOUSE_KEY = {
  default: 0,
  left: 1,
  right: 2,
  leftRight: 3,
  middle: 4,
  leftMiddle: 5,
  rightMiddle: 6,
  all: 7,
} as const

interface DateOptions {
  /** Two digits for every part but the year. */
  fullNum?: boolean
  includeTime?: boolean
}

/** A time stamp in milliseconds as "2026-03-05" or "2026-03-05 09:07:00"; a value that is none comes back as text. */
export function formatDate(timestamp: number | string, options?: boolean | DateOptions | null): string {
  const date = new Date(Number(timestamp))
  if (timestamp === '' || Number.isNaN(date.getTime())) return String(timestamp)
  const { fullNum = true, includeTime = false } =
    typeof options === 'object' ? (options ?? {}) : { includeTime: options }
  const text = (part: number) => (fullNum ? String(part).padStart(2, '0') : String(part))
  const day = [date.getFullYear(), text(date.getMonth() + 1), text(date.getDate())].join('-')
  const time = [date.getHours(), date.getMinutes(), date.getSeconds()].map(text).join(':')
  return includeTime ? `${day} ${time}` : day
}

/** Host names of development servers; the setting lists more of them, separated by commas. */
const developmentHosts = [...(import.meta.env?.VITE_DEV_HOSTS ?? '').split(','), 'localhost', '127.0.0.1']

/** Whether the page runs on a development host. Any text under "isDevStatusClosed" makes it count as an ordinary one. */
export function isDev(host = globalThis.location?.hostname, storage: TextStorage = localTexts): boolean {
  return !storage.getItem('isDevStatusClosed') && Boolean(host) && developmentHosts.includes(host)
}

/** Topics of the development log, with the titles of their groups. */
export const LogTogglesNames = {
  loading: 'Loading',
  commit: 'Commits',
  coedit: 'Co-editing',
  render: 'Rendering',
  command: 'Commands',
} as const

/** The topics that are switched on: a record in the local storage, such as {"commit": true}. */
export const getLogToggles = (): Readonly<Record<string, boolean>> => readLocal('logToggles', {}) ?? {}

const LOG_DELAY = 250

/** Makes log functions that print in bursts, so that a loop doesn't flood the console. */
export function createLogs(isOn = (toggle: string) => isDev() && Boolean(getLogToggles()[toggle])) {
  const functions = new Map<string, (...args: unknown[]) => void>()

  return (toggleName: string, groupName = (LogTogglesNames as Record<string, string>)[toggleName] ?? toggleName) => {
    const key = JSON.stringify([toggleName, groupName])
    let log = functions.get(key)
    if (log) return log
    let pending: unknown[][] = []
    let timer: ReturnType<typeof setTimeout> | undefined
    const print = () => {
      const lines = pending
      pending = []
      if (lines.length > 1) console.groupCollapsed(groupName)
      for (const line of lines) console.log(...line)
      if (lines.length > 1) console.groupEnd()
    }
    log = (...args) => {
      if (!isOn(toggleName)) return
      pending.push(args)
      clearTimeout(timer)
      timer = setTimeout(print, LOG_DELAY)
    }
    functions.set(key, log)
    return log
  }
}

export const genLogFunc = createLogs()

export function printData(record: unknown, label: string): void {
  console.warn(`${label}:`, record)
}

/** Offers data for download. With a time-out the link, and an address made for the data, go away after it. */
export function openDownloadDialog(url: string | Blob, saveName: string, timeout?: number): void {
  const link = document.createElement('a')
  link.href = typeof url === 'string' ? url : URL.createObjectURL(url)
  link.download = saveName
  document.body.append(link)
  link.click()
  if (timeout === undefined) return
  setTimeout(
    () => {
      link.remove()
      if (typeof url !== 'string') URL.revokeObjectURL(link.href)
    },
    Math.max(timeout, 0),
  )
}

export const readFileAsText = (file: Blob): Promise<string> => file.text()

export const sleep = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms))

/** The address of a server file, named by its identifier or its path; nothing has no address. */
export function getResourceUrl(resource: string | { path: string }, gateway = ''): string {
  const path = typeof resource === 'string' ? resource : resource.path
  if (!path) return ''
  const address = isId(path)
    ? endpointPath(fileEndpoints.fileById, { id: path })
    : endpointPath(fileEndpoints.fileByPath, {}, { path })
  return `${gateway}/${address}`
}

export interface PageRequest {
  page_no: number
  page_size: number
  sort_by?: string
  sort_desc?: boolean
}

export interface PageAnswer<T> {
  items: T[]
  /** The size of the whole listing. */
  totalRows: number
}

export interface PagingOptions extends Partial<PageRequest> {
  /** Most items wanted. */
  max?: number
  /** Pages fetched at once. */
  thread?: number
}

const positive = (value: number | undefined, fallback: number) => (value && value > 0 ? value : fallback)

/** All items of a paged listing, in the order of its pages. */
export async function loopFetch<T>(
  fetch: (request: PageRequest) => Promise<PageAnswer<T>>,
  options: PagingOptions = {},
): Promise<T[]> {
  const limit = positive(options.max, Number.MAX_SAFE_INTEGER)
  const thread = positive(options.thread, 1)
  const page_size = positive(options.page_size, 50)
  let page_no = positive(options.page_no, 1)
  const sorting = options.sort_by ? { sort_by: options.sort_by, sort_desc: Boolean(options.sort_desc) } : {}
  const nextPage = () => fetch({ page_no: page_no++, page_size, ...sorting })

  const first = await nextPage()
  const items = first.items.slice(0, limit)
  const wanted = Math.min(limit, first.totalRows || 0)
  while (items.length < wanted) {
    const pages = Math.min(thread, Math.ceil((wanted - items.length) / page_size))
    const before = items.length
    for (const answer of await Promise.all(Array.from({ length: pages }, nextPage))) {
      items.push(...answer.items.slice(0, Math.max(0, wanted - items.length)))
    }
    if (items.length === before) break
  }
  return items
}
