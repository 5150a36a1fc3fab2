import type { VelmoraApp } from '#editor/app/velmoraApp.ts'

/** What whoever serves the page may say about its surroundings, as JSON in an element with this identifier. */
const ELEMENT_ID = 'velmora-settings'

export interface PageSettings {
  officialHost?: string
  /** Milliseconds. */
  sessionExpireTime?: number
  isUseWebSocket?: boolean
  isChangeTitle?: boolean
  fetchesAhead?: boolean
  imagePath?: string
  visitors?: boolean
  batchProcessingOrganization?: string
  /** A usage-statistics script of the site. */
  statistics?: { src: string; appId: string; siteId: number }
}

function read(page: Document): PageSettings {
  try {
    return JSON.parse(page.getElementById(ELEMENT_ID)?.textContent || '{}')
  } catch (error) {
    console.warn('The settings of the page are no JSON', error)
    return {}
  }
}

export function applyPageSettings(app: VelmoraApp, page = document): void {
  const { statistics, sessionExpireTime, imagePath, ...setting } = read(page)
  Object.assign(app.appSetting, setting)
  if (sessionExpireTime !== undefined) app.sessionExpireTime = sessionExpireTime
  if (imagePath !== undefined) app.imagePath = imagePath
  // Outside code runs only where the site has named itself.
  if (!statistics?.src || !statistics.appId || !statistics.siteId) return
  const script = page.createElement('script')
  Object.assign(script, { src: statistics.src, async: true })
  Object.assign(script.dataset, { appId: statistics.appId, siteId: String(statistics.siteId) })
  page.head.append(script)
}
