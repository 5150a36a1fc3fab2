import type { EventManager } from '#common/events.ts'
import { formatMessage } from '#common/program/messages.ts'
import '../kit.css'

/** What is over sooner needs no explanation. */
const QUIET_TIME = 300

type Progress = Pick<EventManager<[percent: number]>, 'addEventListener'>

/** Covers the page until the work is done, whatever comes of it, and says how far it has come. */
export async function withLoading<T>(
  work: Promise<T> | (() => Promise<T>),
  progress?: Progress,
  page: Document = document,
): Promise<T> {
  const cover = page.createElement('div')
  cover.className = 'page-cover'
  const bar = page.createElement('progress')
  bar.max = 100
  const text = page.createElement('span')
  text.textContent = formatMessage('noun.loading')
  const box = page.createElement('div')
  box.setAttribute('role', 'status')
  box.append(text, bar)
  const timer = setTimeout(() => cover.append(box), QUIET_TIME)
  const unlisten = progress?.addEventListener((percent) => {
    bar.value = percent
    text.textContent = `${formatMessage('noun.loading')} ${Math.round(percent)} %`
  })
  page.body.append(cover)
  try {
    return await (typeof work === 'function' ? work() : work)
  } finally {
    clearTimeout(timer)
    unlisten?.()
    cover.remove()
  }
}
