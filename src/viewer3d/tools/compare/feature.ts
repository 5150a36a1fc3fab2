/*
 * Adds the two comparison tools with their buttons and texts, and sets a comparison going. In a
 * view that compares, each afterInitModel event calls start on the display settings tool, so the
 * models are arranged before anybody opens its panel. The buttons wait for the sides of the
 * comparison.
 */
import { JIGID } from '../../model/ids.ts'
import { toolFeature } from '../../viewer/feature.ts'
import type { FileView } from '../../viewer/fileView.ts'
import { CheckDifferencesJig } from './checkDifferencesJig.ts'
import { DisplaySettingJig } from './displaySettingJig.ts'

/**
 * Asks for the sides and not for isCompare, as both tools work on the lists of shared and
 * differing parts and do nothing useful before these exist.
 */
const isThere = ({ host }: FileView) => Boolean(host.compare?.sides)

/**
 * The ids have to stay those that DisplayModeJig opens panels by, and the one DisplaySettingJig
 * closes on cancel.
 */
export default toolFeature({
  tools: { [JIGID.DISPLAYSETTING]: DisplaySettingJig, [JIGID.CHECKDIEFFRENCES]: CheckDifferencesJig },
  toolbar: {
    checkDifferences: {
      ...{ id: JIGID.CHECKDIEFFRENCES, message: 'compare.differences', order: 82, isThere },
      icon: 'M4 5h6v6H4zM4 15h6v5H4zM14 5h6v6h-6zM14 17.5h6',
    },
    displaySetting: {
      ...{ id: JIGID.DISPLAYSETTING, message: 'compare.display', order: 81, isThere },
      icon: 'M4 8h9v9H4zM11 5h9v9h-9z',
    },
  },
  // The models stand side by side from the first picture on.
  mount: (view) => {
    if (!view.isCompare) return undefined
    // start returns without doing anything if the sides are missing. On a later event it builds
    // parts and models anew, but keeps the modes and colours chosen in dlgAttr.
    return view.events.on('afterInitModel', () =>
      view.JigManager.createJig<DisplaySettingJig>(JIGID.DISPLAYSETTING).start(),
    )
  },
  messages: {
    'compare.display': { en: 'Compared models', cn: '对比显示设置', tw: '比對顯示設定', ru: 'Вид сравнения' },
    'compare.separateDisplay': { en: 'Side by side', cn: '分开显示', tw: '分開顯示', ru: 'Рядом' },
    'compare.overlappingDisplay': {
      en: 'On top of each other',
      cn: '重叠显示',
      tw: '重疊顯示',
      ru: 'Друг на друге',
    },
    'compare.differenceIntersection': { en: 'Only what both have', cn: '相同部分', tw: '相同部分', ru: 'Только общее' },
    'compare.difference1_2': { en: 'Only in the first', cn: '仅第一个模型', tw: '僅第一個模型', ru: 'Только в первой' },
    'compare.difference2_1': {
      en: 'Only in the second',
      cn: '仅第二个模型',
      tw: '僅第二個模型',
      ru: 'Только во второй',
    },
    'compare.autoAdjust': {
      en: 'Turn the second one like the first',
      cn: '自动调整方向',
      tw: '自動調整方向',
      ru: 'Повернуть вторую как первую',
    },
    'compare.same': { en: 'Both have', cn: '相同', tw: '相同', ru: 'Общее' },
    'compare.diff': { en: 'Different', cn: '差异', tw: '差異', ru: 'Различия' },
    'compare.cancel': { en: 'Cancel', cn: '取消', tw: '取消', ru: 'Отмена' },
    'compare.differences': { en: 'Differences', cn: '差异零件', tw: '差異零件', ru: 'Различия' },
    'compare.allSame': {
      en: 'The two models are completely the same.',
      cn: '两个模型完全相同。',
      tw: '兩個模型完全相同。',
      ru: 'Модели полностью совпадают.',
    },
    'compare.allDifferent': {
      en: 'The two models share no part.',
      cn: '两个模型完全不同。',
      tw: '兩個模型完全不同。',
      ru: 'У моделей нет общих деталей.',
    },
  },
})
