import { forAccounts } from './endpoints.ts'
import { CONTENT } from './library.ts'
import type { StoredRecord } from './records.ts'

type FrameQuery = {
  is_standard: boolean
  /** Given for those that everybody on the server shares; without it they are one's own. */
  organization_id?: string
  /** From 1. */
  page_no?: number
  page_size?: number
}

/** Title blocks, wherever in the library they lie. */
export const frameEndpoints = {
  frames: forAccounts<{ query: FrameQuery; answer: { result: { items: StoredRecord[]; total: number } } }>(
    'GET',
    `${CONTENT}/frame/page-frames`,
  ),
  frame: forAccounts<{ path: { id: string }; answer: StoredRecord }>('GET', `${CONTENT}/frame/:id`),
}
