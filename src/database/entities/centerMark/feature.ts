/*
 * Registers the centre mark class along with the labels of its property rows in four languages.
 * The row for `associated` has no label here because it uses a general one.
 */
import { feature } from '#common/feature.ts'
import { DbCenterMark } from './centerMark.ts'

/**
 * Has to match the prefix that `DbCenterMark.getProperty` puts before each key.
 */
const mark = 'noun.property.circleCenterMark'

export default feature({
  customClasses: [DbCenterMark],
  messages: {
    [`${mark}.crosshairSize`]: { en: 'Size of the cross', cn: '十字大小', tw: '十字大小', ru: 'Размер креста' },
    [`${mark}.crosshairSpacing`]: { en: 'Gap', cn: '十字间隙', tw: '十字間隙', ru: 'Зазор' },
    [`${mark}.leftExtension`]: { en: 'Left extension', cn: '左延伸', tw: '左延伸', ru: 'Выступ слева' },
    [`${mark}.rightExtension`]: { en: 'Right extension', cn: '右延伸', tw: '右延伸', ru: 'Выступ справа' },
    [`${mark}.topExtension`]: { en: 'Top extension', cn: '上延伸', tw: '上延伸', ru: 'Выступ сверху' },
    [`${mark}.bottomExtension`]: { en: 'Bottom extension', cn: '下延伸', tw: '下延伸', ru: 'Выступ снизу' },
    [`${mark}.showExtension`]: { en: 'Center lines', cn: '显示中心线', tw: '顯示中心線', ru: 'Осевые линии' },
  },
})
