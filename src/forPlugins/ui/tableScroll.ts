import { type RefCallback, useCallback } from 'react'

/** What scrolls inside a table, also in one that makes only the rows that are seen. */
const SCROLLED = '.ant-table-body, .ant-table-tbody-virtual-holder'
/** Pixels above the last row from which on the next ones are wanted. */
const END_DISTANCE = 20

type ScrollDirective = (element: Pick<HTMLElement, 'querySelector'>, run: () => void) => (() => void) | undefined

/** Runs whenever the rows of the table move. */
export const tableNormalScroll: ScrollDirective = (element, run) => {
  const rows = element.querySelector(SCROLLED)
  rows?.addEventListener('scroll', run, { passive: true })
  return rows ? () => rows.removeEventListener('scroll', run) : undefined
}

/** Runs when the last rows of the table are close: the next ones have to be fetched. */
export const vTableScroll: ScrollDirective = (element, run) =>
  tableNormalScroll(element, () => {
    const rows = element.querySelector(SCROLLED)
    if (rows && rows.scrollHeight - rows.scrollTop - rows.clientHeight <= END_DISTANCE) run()
  })

/** A reference for the element around a table. It holds for as long as the element is shown. */
export const useDirectiveScroll = (directive: ScrollDirective, run: () => void): RefCallback<HTMLElement> =>
  useCallback((element) => (element ? directive(element, run) : undefined), [directive, run])
