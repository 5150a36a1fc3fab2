/*
 * Registers the property palette at the right of the frame, together with its texts in four
 * languages. The palette is behind a dynamic import, so it is loaded when the panel is asked for
 * and not at the start.
 */
import { feature } from '#common/feature.ts'

/**
 * `{count}` marks where a number goes: 'palette.all' with a count of 5 reads "All (5)". A
 * translation has to keep the mark, or the number is lost.
 */
export default feature({
  panels: { 'frame.right': () => import('./PropertyPalette.tsx') },
  messages: {
    'noun.property.multi': { en: 'Varies', cn: '多种', tw: '多種', ru: 'Различные' },
    'palette.all': { en: 'All ({count})', cn: '全部 ({count})', tw: '全部 ({count})', ru: 'Все ({count})' },
    'palette.kinds': { en: 'Kind of objects', cn: '对象类型', tw: '物件類型', ru: 'Вид объектов' },
    'palette.close': { en: 'Close', cn: '关闭', tw: '關閉', ru: 'Закрыть' },
    'palette.none': {
      en: 'Select objects to see their properties.',
      cn: '选择对象以查看其特性。',
      tw: '選取物件以檢視其性質。',
      ru: 'Выберите объекты, чтобы увидеть их свойства.',
    },
    'step.updateProperty': { en: 'Properties', cn: '特性', tw: '性質', ru: 'Свойства' },
    'tips.property.locked': {
      en: '{count} objects lie on a locked layer and stay as they are.',
      cn: '{count} 个对象位于锁定图层上，保持不变。',
      tw: '{count} 個物件位於鎖住的圖層上，維持不變。',
      ru: 'Объектов на заблокированном слое: {count}. Они не изменены.',
    },
  },
})
