/*
 * Registers the line pattern's entity class together with the texts shown for it in four
 * languages. The class declares the behaviour, while its palette rows refer to the texts here by
 * key.
 */
import { feature } from '#common/feature.ts'
import { DbLinePattern } from './linePattern.ts'

/**
 * The keys under arch.linePattern are the ones getProperty of DbLinePattern passes as intlId and
 * labelIntlId. Renaming one here without the other leaves a palette row without its text.
 */
export default feature({
  customClasses: [DbLinePattern],
  messages: {
    'kind.linePattern': { en: 'Line pattern', cn: '线图案', tw: '線圖案', ru: 'Узор вдоль линии' },
    'arch.linePattern.cellAlignment': { en: 'Cells', cn: '单元对齐', tw: '單元對齊', ru: 'Ячейки' },
    'arch.linePattern.selfAdjusting': { en: 'Fill the line', cn: '自适应', tw: '自適應', ru: 'Заполняют линию' },
    'arch.linePattern.alignBothSides': { en: 'From both ends', cn: '两端对齐', tw: '兩端對齊', ru: 'От концов' },
    'arch.linePattern.alignInTheMiddle': { en: 'From the middle', cn: '居中对齐', tw: '置中對齊', ru: 'От середины' },
    'arch.linePattern.baselineLocation': { en: 'Path runs', cn: '基线位置', tw: '基線位置', ru: 'Положение линии' },
    'arch.linePattern.middle': { en: 'In the middle', cn: '中', tw: '中', ru: 'В середине' },
    'arch.linePattern.left': { en: 'On the left', cn: '左', tw: '左', ru: 'Слева' },
    'arch.linePattern.right': { en: 'On the right', cn: '右', tw: '右', ru: 'Справа' },
    'arch.linePattern.patternLength': {
      en: 'Height of the symbol',
      cn: '图案长度',
      tw: '圖案長度',
      ru: 'Высота знака',
    },
    'arch.linePattern.hatchPatternRatio': { en: 'Scale', cn: '图案比例', tw: '圖案比例', ru: 'Масштаб' },
  },
})
