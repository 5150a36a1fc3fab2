/*
 * Registers the field editors and the line type dialog under the keys by which panels are named,
 * together with layer state icons and the texts of the fields in four languages. Each panel is a
 * function that imports its module when called, so registering loads no component. The message
 * keys are the ones that the fields pass to `text`, so renaming one means changing both places. A
 * `{limit}` has to stay in each translation, because the number fields fill it in with the bound
 * that was crossed. `unitNames` is spread first, so an entry below with the same key would replace
 * it.
 */
import { feature } from '#common/feature.ts'
import { unitNames } from '#common/storedNames.ts'

/**
 * The number fields share one module and are named exports, while a panel is expected to resolve
 * to an object with a `default`, as the plain imports below do. Each entry therefore awaits this
 * import and wraps the component it needs: 'field.linear-unit' resolves to `{ default: LengthField
 * }`. Calling it for several kinds is cheap, since the module is evaluated once and later imports
 * get the same instance. It has to stay a function, because a bare `import()` here would start
 * loading at registration. Mind the two angle kinds: 'field.angle-unit' edits degrees, but
 * 'field.to-angle' edits a value stored in radians.
 */
const numbers = () => import('./NumberFields.tsx')

/** The kinds of fields that tables of parameters and the property palette name. */
export default feature({
  panels: {
    'field.color': () => import('./ColorField.tsx'),
    'field.layer': () => import('./LayerField.tsx'),
    'field.line-type': () => import('./LineTypeField.tsx'),
    'field.line-weight': () => import('./LineWeightField.tsx'),
    'field.linear-unit': async () => ({ default: (await numbers()).LengthField }),
    'field.angle-unit': async () => ({ default: (await numbers()).AngleField }),
    'field.to-angle': async () => ({ default: (await numbers()).RadianField }),
    'field.int-number': async () => ({ default: (await numbers()).WholeNumberField }),
    'field.hatch': () => import('./PatternField.tsx'),
    'field.point': () => import('./PointStyleField.tsx'),
    'line-type-dialog': () => import('./LineTypeDialog.tsx'),
  },
  icons: {
    visible:
      'M2.5 12C5 7.5 8.3 5.5 12 5.5s7 2 9.5 6.5c-2.5 4.5-5.8 6.5-9.5 6.5S5 16.5 2.5 12zM15 12a3 3 0 1 1-6 0 3 3 0 0 1 6 0z',
    hidden: 'M3 10c2.3 3.3 5.5 5 9 5s6.7-1.7 9-5M12 15v4M6.5 13.5 4.5 17M17.5 13.5l2 3.5',
    frozen: 'M12 3v18M4.2 7.5l15.6 9M4.2 16.5l15.6-9M9.5 4.5 12 7l2.5-2.5M9.5 19.5 12 17l2.5 2.5',
    thawed:
      'M16 12a4 4 0 1 1-8 0 4 4 0 0 1 8 0zM12 3v2M12 19v2M3 12h2M19 12h2M5.6 5.6 7 7M17 17l1.4 1.4M5.6 18.4 7 17M17 7l1.4-1.4',
    locked: 'M5 10.5h14v10H5zM8 10.5V7.5a4 4 0 0 1 8 0v3',
    unlocked: 'M5 10.5h14v10H5zM8 10.5V7.5a4 4 0 0 1 7.5-2',
  },
  messages: {
    ...unitNames,
    'layer.visible': { en: 'On', cn: '开', tw: '開啟', ru: 'Включён' },
    'layer.hidden': { en: 'Off', cn: '关', tw: '關閉', ru: 'Отключён' },
    'layer.thawed': { en: 'Thawed', cn: '已解冻', tw: '已解凍', ru: 'Разморожен' },
    'layer.frozen': { en: 'Frozen', cn: '已冻结', tw: '已凍結', ru: 'Заморожен' },
    'layer.unlocked': { en: 'Unlocked', cn: '已解锁', tw: '已解鎖', ru: 'Разблокирован' },
    'layer.locked': { en: 'Locked', cn: '已锁定', tw: '已鎖住', ru: 'Заблокирован' },
    'noun.lineTypeSearchPlaceholder': {
      en: 'Find a linetype',
      cn: '搜索线型',
      tw: '搜尋線型',
      ru: 'Найти тип линий',
    },
    'field.byLayer': { en: 'By layer', cn: '随层', tw: '依圖層', ru: 'По слою' },
    'field.byBlock': { en: 'By block', cn: '随块', tw: '依圖塊', ru: 'По блоку' },
    'field.default': { en: 'Default', cn: '默认', tw: '預設', ru: 'По умолчанию' },
    'field.none': { en: 'None', cn: '无', tw: '無', ru: 'Нет' },
    'field.ofDrawing': { en: 'As the drawing', cn: '随图纸', tw: '依圖面', ru: 'Как в чертеже' },
    'field.color.1': { en: 'Red', cn: '红色', tw: '紅色', ru: 'Красный' },
    'field.color.2': { en: 'Yellow', cn: '黄色', tw: '黃色', ru: 'Жёлтый' },
    'field.color.3': { en: 'Green', cn: '绿色', tw: '綠色', ru: 'Зелёный' },
    'field.color.4': { en: 'Cyan', cn: '青色', tw: '青色', ru: 'Голубой' },
    'field.color.5': { en: 'Blue', cn: '蓝色', tw: '藍色', ru: 'Синий' },
    'field.color.6': { en: 'Magenta', cn: '洋红色', tw: '洋紅色', ru: 'Пурпурный' },
    'field.color.7': { en: 'White', cn: '白色', tw: '白色', ru: 'Белый' },
    'field.color.8': { en: 'Dark gray', cn: '深灰色', tw: '深灰色', ru: 'Тёмно-серый' },
    'field.color.9': { en: 'Light gray', cn: '浅灰色', tw: '淺灰色', ru: 'Светло-серый' },
    'field.color.typed': { en: 'Other color', cn: '其他颜色', tw: '其他顏色', ru: 'Другой цвет' },
    'field.wrong': { en: 'Not possible here', cn: '此处无效', tw: '此處無效', ru: 'Здесь это невозможно' },
    'field.wrongNumber': { en: 'Enter a number', cn: '请输入数字', tw: '請輸入數字', ru: 'Введите число' },
    'field.above': { en: 'More than {limit}', cn: '大于 {limit}', tw: '大於 {limit}', ru: 'Больше {limit}' },
    'field.atLeast': { en: 'At least {limit}', cn: '不小于 {limit}', tw: '不小於 {limit}', ru: 'Не меньше {limit}' },
    'field.atMost': { en: 'At most {limit}', cn: '不大于 {limit}', tw: '不大於 {limit}', ru: 'Не больше {limit}' },
    'field.wrongWhole': { en: 'Enter a whole number', cn: '请输入整数', tw: '請輸入整數', ru: 'Введите целое число' },
    'field.wrongLength': { en: 'Enter a length', cn: '请输入长度', tw: '請輸入長度', ru: 'Введите длину' },
    'field.wrongAngle': { en: 'Enter an angle', cn: '请输入角度', tw: '請輸入角度', ru: 'Введите угол' },
    'field.wrongColor': {
      en: 'Enter 1–255 or #rrggbb',
      cn: '请输入 1–255 或 #rrggbb',
      tw: '請輸入 1–255 或 #rrggbb',
      ru: 'Введите 1–255 или #rrggbb',
    },
    'field.wrongTransparency': {
      en: 'Enter 0 to 90 %',
      cn: '请输入 0 至 90 %',
      tw: '請輸入 0 至 90 %',
      ru: 'Введите от 0 до 90 %',
    },
  },
})
