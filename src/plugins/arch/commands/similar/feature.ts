/*
 * Registers the command that selects similar objects: its key, its button in the left bar, its
 * icon and its texts in four languages. The command's module is imported through `lazyCmd` instead
 * of being a static import here.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The tool's `cmd` has to equal the command's `name`. The jig puts `arch.objectSelect.` before an
 * option or result value to get a message key, so a new option in `ObjectSelectOptsEnum` needs a
 * message here under exactly that spelling, capitals included.
 */
export default feature({
  commands: [{ name: 'objectSelect', keys: ['SIM'], cmd: lazyCmd(() => import('./objectSelectCmd.ts')) }],
  tools: [{ place: 'left.arch', order: 11, item: { action: { cmd: 'objectSelect' } } }],
  icons: { objectSelect: 'M3.5 3.5h6v6h-6zM3.5 14.5h6v6h-6zM14.5 3.5h6v6h-6zM12 12l9 3.5-4 1.5-1.5 4z' },
  messages: {
    'cmd.objectSelect': { en: 'Select similar', cn: '对象选择', tw: '物件選擇', ru: 'Выбрать похожие' },
    'arch.objectSelect.reference': {
      en: 'Click an object that the others are like',
      cn: '点击参考对象',
      tw: '點擊參考物件',
      ru: 'Укажите объект-образец',
    },
    'arch.objectSelect.matching': {
      en: 'Select where to look; Enter takes the whole drawing',
      cn: '框选查找范围，直接回车选择全图',
      tw: '框選尋找範圍，直接按 Enter 選擇全圖',
      ru: 'Выберите область поиска; Enter берёт весь чертёж',
    },
    'arch.objectSelect.result': { en: 'Selects', cn: '选择结果', tw: '選擇結果', ru: 'Выбирает' },
    'arch.objectSelect.In': { en: 'What is alike', cn: '相同对象', tw: '相同物件', ru: 'Похожие' },
    'arch.objectSelect.Out': { en: 'All others', cn: '其他对象', tw: '其他物件', ru: 'Все остальные' },
    'arch.objectSelect.ObjectType': { en: 'Same type', cn: '对象类型', tw: '物件類型', ru: 'Тип' },
    'arch.objectSelect.Layer': { en: 'Same layer', cn: '图层', tw: '圖層', ru: 'Слой' },
    'arch.objectSelect.Color': { en: 'Same color', cn: '颜色', tw: '顏色', ru: 'Цвет' },
    'arch.objectSelect.LineType': { en: 'Same linetype', cn: '线型', tw: '線型', ru: 'Тип линии' },
    'arch.objectSelect.Material': { en: 'Same material', cn: '材料', tw: '材料', ru: 'Материал' },
    'arch.objectSelect.Other': { en: 'Same form and size', cn: '样式与尺寸', tw: '樣式與尺寸', ru: 'Форма и размеры' },
  },
})
