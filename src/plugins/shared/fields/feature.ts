/*
 * Registers the fields of this folder under the keys by which dialogs can ask for them, together
 * with their texts in four languages. Each field is imported only when its function is called. The
 * texts are looked up by key from the components: the entry for all options, the example and
 * warning for spacings, and the names of the signs.
 */
import { feature } from '#common/feature.ts'

/**
 * SignedTextField builds its keys as field.text. plus the name of a sign, so a sign added there
 * needs a message here, or its button has no title to show. The key field.signedRows shares a
 * module with field.signedText; as its component is a named export, it is wrapped to look like a
 * module with a default.
 */
export default feature({
  panels: {
    'field.spacings': () => import('./SpacingsField.tsx'),
    'field.signedText': () => import('./SignedTextField.tsx'),
    'field.signedRows': async () => ({ default: (await import('./SignedTextField.tsx')).SignedRowsField }),
    'field.textStyle': () => import('./TextStyleField.tsx'),
    'field.several': () => import('./SeveralField.tsx'),
  },
  messages: {
    'field.several.all': { en: 'All', cn: '全部', tw: '全部', ru: 'Все' },
    'field.text.selectCharacter': {
      en: 'Select the letters in the text first',
      cn: '请先选中需要设置的字符',
      tw: '請先選取需要設定的字元',
      ru: 'Сначала выделите символы в тексте',
    },
    'field.text.superscript': { en: 'Raised', cn: '上标', tw: '上標', ru: 'Верхний индекс' },
    'field.text.subscript': { en: 'Lowered', cn: '下标', tw: '下標', ru: 'Нижний индекс' },
    'field.text.circle1': { en: 'In a circle', cn: '加圆圈', tw: '加圓圈', ru: 'В круге' },
    'field.text.underline': { en: 'Underlined', cn: '下划线', tw: '下劃線', ru: 'Подчёркнутый' },
    'field.text.diameter': { en: 'Diameter', cn: '直径', tw: '直徑', ru: 'Диаметр' },
    'field.text.degree': { en: 'Degrees', cn: '度', tw: '度', ru: 'Градусы' },
    'field.text.plusMinus': { en: 'Plus or minus', cn: '正负', tw: '正負', ru: 'Плюс-минус' },
    'field.text.squareMeter': { en: 'Square meters', cn: '平方米', tw: '平方公尺', ru: 'Квадратные метры' },
    'field.text.cubicMeter': { en: 'Cubic meters', cn: '立方米', tw: '立方公尺', ru: 'Кубические метры' },
    'field.text.celsius': { en: 'Degrees Celsius', cn: '摄氏度', tw: '攝氏度', ru: 'Градусы Цельсия' },
    'field.text.steel1': { en: 'Steel, grade 1', cn: '一级钢筋', tw: '一級鋼筋', ru: 'Сталь, класс 1' },
    'field.text.steel2': { en: 'Steel, grade 2', cn: '二级钢筋', tw: '二級鋼筋', ru: 'Сталь, класс 2' },
    'field.text.steel3': { en: 'Steel, grade 3', cn: '三级钢筋', tw: '三級鋼筋', ru: 'Сталь, класс 3' },
    'field.text.steel4': { en: 'Steel, grade 4', cn: '四级钢筋', tw: '四級鋼筋', ru: 'Сталь, класс 4' },
    'field.spacings.example': {
      en: 'e.g. 3*3600 4200',
      cn: '如 3*3600 4200',
      tw: '如 3*3600 4200',
      ru: 'напр. 3*3600 4200',
    },
    'field.spacings.wrong': {
      en: 'Type widths above 0, such as "3*3600 4200"',
      cn: '请输入大于 0 的间距，例如“3*3600 4200”',
      tw: '請輸入大於 0 的間距，例如「3*3600 4200」',
      ru: 'Введите расстояния больше 0, например «3*3600 4200»',
    },
  },
})
