/*
 * Registers the settings panel for comment strokes and texts, imported on demand, with its title
 * and the labels of both sizes in four languages.
 */
import { feature } from '#common/feature.ts'
import { DlgKeyEnum } from '#common/program/panelKeys.ts'

export default feature({
  panels: { [DlgKeyEnum.ANNOTATION_ATTRS_SETTING_VIEW]: () => import('./AnnotationAttrs.tsx') },
  messages: {
    'annotationAttrs.title': { en: 'Strokes and texts', cn: '笔画与文字', tw: '筆畫與文字', ru: 'Линии и тексты' },
    'annotationAttrs.stroke': { en: 'Stroke width', cn: '线宽', tw: '線寬', ru: 'Толщина линий' },
    'annotationAttrs.text': { en: 'Text size', cn: '文字大小', tw: '文字大小', ru: 'Размер текста' },
  },
})
