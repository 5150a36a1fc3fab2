import type { Texts } from '#common/feature.ts'

/** What stands above and below the line until somebody writes there. */
export const topText: Texts = { en: 'TopText', cn: '上文字', tw: '上文字', ru: 'Текст сверху' }
export const bottomText: Texts = { en: 'BottomCutText', cn: '下文字', tw: '下文字', ru: 'Текст снизу' }
