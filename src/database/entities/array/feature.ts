/*
 * Bundles the array entity classes and the wording of their property rows into one feature, which
 * is the default export; the rows refer to a text by its plain key, so a key renamed here has to
 * be renamed in the property rows as well.
 */
import { feature } from '#common/feature.ts'
import { DbPathArray } from './pathArray.ts'
import { DbPolarArray } from './polarArray.ts'
import { DbRectArray } from './rectArray.ts'

/**
 * The cn and tw texts can't be converted character by character: 列 is a column in cn but a row in
 * tw, so 'noun.array.rows' reads 行数 in one and 列數 in the other.
 */
export default feature({
  classes: [DbRectArray, DbPolarArray, DbPathArray],
  messages: {
    'noun.array.columnSpacing': { en: 'Column spacing', cn: '列间距', tw: '欄間距', ru: 'Шаг столбцов' },
    'noun.array.allColumnSpacing': { en: 'Total column spacing', cn: '列总间距', tw: '欄總間距', ru: 'Ширина ряда' },
    'noun.array.rows': { en: 'Rows', cn: '行数', tw: '列數', ru: 'Ряды' },
    'noun.array.rowSpacing': { en: 'Row spacing', cn: '行间距', tw: '列間距', ru: 'Шаг рядов' },
    'noun.array.allRowSpacing': { en: 'Total row spacing', cn: '行总间距', tw: '列總間距', ru: 'Общий шаг рядов' },
    'noun.array.axisAngle': { en: 'Axis angle', cn: '轴间角度', tw: '軸間角度', ru: 'Угол между осями' },
    'noun.array.items': { en: 'Items', cn: '项数', tw: '項目數', ru: 'Элементы' },
    'noun.array.itemAngle': {
      en: 'Angle between items',
      cn: '项间角度',
      tw: '項目間角度',
      ru: 'Угол между элементами',
    },
    'noun.array.fillAngle': { en: 'Fill angle', cn: '填充角度', tw: '填滿角度', ru: 'Угол заполнения' },
    'noun.array.rotateItems': { en: 'Rotate items', cn: '旋转项目', tw: '旋轉項目', ru: 'Поворачивать элементы' },
    'noun.array.pathLength': { en: 'Path length', cn: '路径长度', tw: '路徑長度', ru: 'Длина пути' },
    'noun.array.itemSpacing': { en: 'Item spacing', cn: '项间距', tw: '項目間距', ru: 'Шаг элементов' },
    'noun.array.allItemSpacing': {
      en: 'Total item spacing',
      cn: '项总间距',
      tw: '項目總間距',
      ru: 'Общий шаг элементов',
    },
    'noun.array.alignItem': { en: 'Align items', cn: '对齐项目', tw: '對齊項目', ru: 'Выравнивать элементы' },
  },
})
