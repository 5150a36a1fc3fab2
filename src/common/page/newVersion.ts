import type { Texts } from '../feature.ts'
import { tell } from '../program/notify.ts'

export const newVersionTexts: Record<string, Texts> = {
  'tips.newVersion': {
    en: 'The program was updated, and this page is still the old one. Please reload it; what you have drawn is kept.',
    cn: '程序已更新，此页面仍是旧版本。请刷新页面，您绘制的内容已保留。',
    tw: '程式已更新，此頁面仍是舊版本。請重新整理頁面，您繪製的內容已保留。',
    ru: 'Программа обновлена, а эта страница прежняя. Обновите её; всё начерченное сохранено.',
  },
}

/** Whether the server has a newer version of this page. What this one hasn't fetched so far is gone then. */
export async function isReplaced(): Promise<boolean> {
  const script = document.querySelector<HTMLScriptElement>('script[type="module"][src]')?.src.split('/').at(-1)
  try {
    const answer = await fetch(location.pathname, { cache: 'no-store' })
    return answer.ok && !answer.redirected && script !== undefined && !(await answer.text()).includes(script)
  } catch {
    return false
  }
}

/** Says so whenever a part of the program can't be had for that reason. */
export function tellOfNewVersions(): void {
  let isAsking = false
  addEventListener('vite:preloadError', async () => {
    if (isAsking) return
    isAsking = true
    if (await isReplaced()) tell('tips.newVersion', {}, 'error')
    isAsking = false
  })
}
