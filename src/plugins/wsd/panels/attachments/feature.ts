/*
 * Registers the two panels that place attachments and the texts they share, in four languages.
 * Each panel's module is imported when its function is called, not when the feature is registered.
 */
import { feature } from '#common/feature.ts'

export default feature({
  panels: {
    // The key is the name under which the panel is registered.
    placeJLattachments: () => import('./JLAttachmentsPanel.tsx'),
    placePLattachments: () => import('./PLAttachmentsPanel.tsx'),
  },
  messages: {
    'wsd.attachment.plane': { en: 'Symbol on plans', cn: '平面图例', tw: '平面圖例', ru: 'Обозначение на плане' },
    'wsd.attachment.system': {
      en: 'Symbol in diagrams',
      cn: '系统图例',
      tw: '系統圖例',
      ru: 'Обозначение на схеме',
    },
    'wsd.attachment.heightFrom': { en: 'Height from', cn: '标高取自', tw: '標高取自', ru: 'Отметка по' },
    'wsd.attachment.typed': { en: 'Typed value', cn: '输入值', tw: '輸入值', ru: 'Значению' },
    'wsd.attachment.pipe': { en: 'Pipe', cn: '管道', tw: '管道', ru: 'Трубе' },
  },
})
