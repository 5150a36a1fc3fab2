/*
 * Labels an address for the line that is logged when a tab opens with a url. Each row pairs a test
 * with its labels, and all rows that fit contribute in order, so an address may get several
 * labels, repeated ones or none.
 */
import type { Config } from '../config.ts'

type Sites = Pick<Config, 'officialHost' | 'developmentHost' | 'sourceHost' | 'landingHost' | 'domain'>

/**
 * Takes the colon plain or as %3A. The name must start the query or follow ? or &, so
 * "olddrawing=3:ab" does not fit.
 */
const DRAWING = /(?:^|[?&])drawing=3(?::|%3a)[a-z0-9]+/i

/** What an address leads to, in a few words for the log. */
export function classifyUrl(url: string, sites: Sites, resources = ''): string[] {
  if (!URL.canParse(url)) return []
  const address = new URL(url)
  const host = address.host.toLowerCase()
  const path = address.pathname.toLowerCase()
  const { domain, officialHost, developmentHost, sourceHost, landingHost } = sites
  // "/2d/editor" also fits the row of "/2d" and gets the labels of both.
  const rows: [boolean, ...string[]][] = [
    [Boolean(domain) && (host === domain || host.endsWith(`.${domain}`)), '维莫拉'],
    [host === developmentHost, 'dev'],
    [host === officialHost, '外网'],
    [host.includes('localhost'), '开发'],
    [host === sourceHost, 'GitLab'],
    [host === landingHost, '起飞页'],
    [path.startsWith('/2d'), '我的项目'],
    [path.startsWith('/2d/editor'), '图纸', 'dev'],
    [path.startsWith('/gallery'), '教程'],
    [path.startsWith('/drawing/comparison'), '图纸对比'],
    [path.startsWith('/login'), '登录'],
    [path.startsWith('/logout'), '登出'],
    [DRAWING.test(url.split('?').slice(1).join('?')), '图纸'],
    [Boolean(resources) && url.toLowerCase().startsWith(resources.toLowerCase()), '本地'],
  ]
  return rows.flatMap(([fits, ...labels]) => (fits ? labels : []))
}
