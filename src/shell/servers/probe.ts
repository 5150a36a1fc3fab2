/*
 * Asks up to four servers at once whether they answer and derives isOnline and officialHost from
 * the pattern of answers. A failure or five seconds of silence only counts as no, so one dead
 * server does not spoil the others' results. Pages use testURL for single addresses too.
 */
import type { Config } from '../config.ts'
import type { LogMessage, Settings } from '../protocol.ts'
import { serverAddress } from './hosts.ts'

const PROBE_TIME = 5000

export type Log = (condition: boolean, message: LogMessage['message'], data?: unknown) => void

/** Whether an address answers. Every failure means no. */
export async function testURL(url: string, message = false, log: Log = () => undefined): Promise<boolean> {
  log(message, `开始测试 URL: ${url}`)
  try {
    const answer = await fetch(url, { method: 'HEAD', signal: AbortSignal.timeout(PROBE_TIME) })
    if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
    log(message, `请求成功，响应数据: ${JSON.stringify((await answer.text()).slice(0, 100))}...`)
    return true
  } catch (error) {
    // fetch hides the reason of a network failure in cause; the HTTP error thrown above has none
    // and gives its own message.
    const { message: reason, cause } = error as Error
    log(message, `[错误]: 请求 ${url} 失败: ${(cause as Error | undefined)?.message ?? reason}`)
    return false
  }
}

type Sites = Pick<Config, 'officialHost' | 'developmentHost' | 'sourceHost' | 'publicSite'>

/** What the probes at the start tell of the official server and of the network. */
export async function probeServers(
  { publicSite, officialHost, developmentHost, sourceHost }: Sites,
  reaches: (url: string) => Promise<boolean> = testURL,
): Promise<Partial<Settings>> {
  // A host that is not configured stays empty and counts as not reached, without a request.
  const ofHost = (host?: string) => host && serverAddress(host)
  const addresses = [publicSite, ofHost(officialHost), ofHost(developmentHost), ofHost(sourceHost)]
  const found = await Promise.all(addresses.map(async (address) => Boolean(address) && reaches(address as string)))
  const [site, official, development, source] = found
  const isOnline = found.includes(true)
  // Must come before the next case, which would fit as well and name an officialHost.
  if (site && official && development && !source) return { isOnline }
  if (site && official) return { isOnline, officialHost }
  if (development && source) return { isOnline, officialHost: developmentHost }
  return { isOnline }
}
