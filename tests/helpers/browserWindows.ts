import type { BrowserContext } from 'playwright-core'
import type { PageSettings } from '#pages/editor/pageSettings.ts'
import { KeptWindows } from './keptWindows.ts'
import { launchOptions } from './program.ts'

/** What a site may say in its page. Our server says nothing. */
export async function tellPage(context: BrowserContext, settings: PageSettings): Promise<void> {
  await context.addInitScript((told) => {
    // Before the program of the page runs.
    document.addEventListener('readystatechange', () => {
      if (document.readyState !== 'interactive') return
      const id = 'velmora-settings'
      const element = document.getElementById(id) ?? document.createElement('script')
      const text = JSON.stringify({ ...JSON.parse(element.textContent || '{}'), ...told })
      document.head.append(Object.assign(element, { type: 'application/json', id, text }))
    })
  }, settings)
}

const flags = [
  // Without a graphics card, putting pages together on it would take most of the time.
  '--disable-gpu-compositing',
  // Somebody who speaks, and is allowed to.
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
]

export const keptWindows = new KeptWindows(launchOptions(flags), (context) =>
  tellPage(context, { fetchesAhead: false }),
)
