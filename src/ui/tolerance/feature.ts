/*
 * Registers the tolerance panel, the commands that open it and the texts it shows. The texts for
 * signs are made from `modifiers`, so n becomes the key `tolerance.sign.n`, which the panel builds
 * from the same letter. A letter offered there needs an entry here.
 */
import { feature, type Texts } from '#common/feature.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { bindDialog } from '../kit/dialogs/bindDialog.ts'

/** What stands before and behind values, by the letter that means it. */
const modifiers: Readonly<Record<string, Texts>> = {
  n: { en: 'Diameter', cn: '直径', tw: '直徑', ru: 'Диаметр' },
  o: { en: 'Square', cn: '方形', tw: '方形', ru: 'Квадрат' },
  m: { en: 'Maximum material', cn: '最大实体', tw: '最大實體', ru: 'Максимум материала' },
  l: { en: 'Least material', cn: '最小实体', tw: '最小實體', ru: 'Минимум материала' },
  s: { en: 'Regardless of size', cn: '独立于尺寸', tw: '獨立於尺寸', ru: 'Независимо от размера' },
  p: { en: 'Projected zone', cn: '延伸公差带', tw: '延伸公差帶', ru: 'Выступающее поле' },
  q: { en: 'Envelope', cn: '包容要求', tw: '包容要求', ru: 'Условие покрытия' },
}

/**
 * The panel is imported inside a function, so its code and styles load when that function is
 * called and not along with this module.
 */
export default feature({
  panels: { tolerancePanel: () => import('./TolerancePanel.tsx') },
  init(app: VelmoraApp) {
    // `bindDialog` returns a function that takes the app. Both commands name the same panel, so a
    // change to it affects both.
    for (const cmd of ['createTolerance', 'updateGBFcf']) bindDialog(cmd, 'tolerancePanel')(app)
  },
  messages: {
    ...Object.fromEntries(Object.entries(modifiers).map(([letter, texts]) => [`tolerance.sign.${letter}`, texts])),
    'tolerance.none': { en: 'None', cn: '无', tw: '無', ru: 'Нет' },
    'tolerance.before': { en: 'Before the tolerance', cn: '公差值前', tw: '公差值前', ru: 'Перед допуском' },
    'tolerance.behind': { en: 'Behind the tolerance', cn: '公差值后', tw: '公差值後', ru: 'После допуска' },
    'tolerance.second': { en: 'Second tolerance', cn: '第二公差', tw: '第二公差', ru: 'Второй допуск' },
    'tolerance.datum': { en: 'Datum', cn: '基准', tw: '基準', ru: 'База' },
    'tolerance.behindDatum': { en: 'Behind the datum', cn: '基准后', tw: '基準後', ru: 'После базы' },
  },
})
