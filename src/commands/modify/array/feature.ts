/*
 * Declares the array command under the key AR, with its button in the modify group of the home
 * tab, its icon and its texts in four languages. The jig and the options fetch these texts by id,
 * so an id that is renamed here has to be renamed there as well. Some texts are whole prompts,
 * others only parts of one: those for the centre, the numbers, the distances and the angles are
 * put into a common "specify" sentence.
 */
import { feature } from '#common/feature.ts'
import { ArrayCmd } from './arrayCmd.ts'

/**
 * Parts of a sentence start with a small letter in English and Russian, labels of options with a
 * capital one, which is why the fill angle and the angle between items are each listed twice. The
 * prompt for the shape ends in "or" because the options follow it. Rows and columns can't be
 * converted sign by sign between the two Chinese texts: 列 is a column in `cn` but a row in `tw`.
 */
export default feature({
  commands: [{ name: 'array', keys: ['AR'], cmd: ArrayCmd }],
  tools: [{ place: 'home.modify', order: 10, item: { action: { cmd: 'array' } } }],
  icons: {
    array: 'M4 4h6v6H4zM14 4h6v6h-6zM4 14h6v6H4zM14 14h6v6h-6z',
  },
  messages: {
    'cmd.array': { en: 'Array', cn: '阵列', tw: '陣列', ru: 'Массив' },
    'cmd.array.type': { en: 'Kind of array', cn: '阵列类型', tw: '陣列類型', ru: 'Вид массива' },
    'cmd.array.rect': { en: 'Rectangular', cn: '矩形', tw: '矩形', ru: 'Прямоугольный' },
    'cmd.array.polar': { en: 'Polar', cn: '环形', tw: '環形', ru: 'Круговой' },
    'cmd.array.path': { en: 'Path', cn: '路径', tw: '路徑', ru: 'По траектории' },
    'cmd.array.centerOf': { en: 'center of the array', cn: '阵列的中心', tw: '陣列的中心點', ru: 'центр массива' },
    'cmd.array.selectPath': {
      en: 'Select the path curve',
      cn: '选择路径曲线',
      tw: '選取路徑曲線',
      ru: 'Выберите кривую траектории',
    },
    'cmd.array.shape': {
      en: 'Drag a grip, press Enter to finish, or',
      cn: '拖动夹点，按 Enter 完成，或',
      tw: '拖曳掣點，按 Enter 完成，或',
      ru: 'Перетащите ручку, нажмите Enter для завершения или',
    },
    'cmd.array.associative': { en: 'Associative', cn: '关联', tw: '關聯式', ru: 'Ассоциативный' },
    'cmd.array.createAnAssociativeArray': {
      en: 'Create an associative array?',
      cn: '是否创建关联阵列？',
      tw: '是否建立關聯式陣列？',
      ru: 'Создать ассоциативный массив?',
    },
    'cmd.array.rows': { en: 'number of rows', cn: '行数', tw: '列數', ru: 'число рядов' },
    'cmd.array.rowSpacing': {
      en: 'distance between rows',
      cn: '行间距',
      tw: '列間距',
      ru: 'расстояние между рядами',
    },
    'cmd.array.basePoint': { en: 'Base point', cn: '基点', tw: '基點', ru: 'Базовая точка' },
    'cmd.array.columns': { en: 'number of columns', cn: '列数', tw: '欄數', ru: 'число столбцов' },
    'cmd.array.columnSpacing': {
      en: 'distance between columns',
      cn: '列间距',
      tw: '欄間距',
      ru: 'расстояние между столбцами',
    },
    'cmd.array.angleBetween': {
      en: 'angle between items',
      cn: '项目间角度',
      tw: '項目間角度',
      ru: 'угол между элементами',
    },
    'cmd.array.fillAngle': { en: 'fill angle', cn: '填充角度', tw: '填滿角度', ru: 'угол заполнения' },
    'cmd.array.between': { en: 'Angle between', cn: '项目间角度', tw: '項目間角度', ru: 'Шаг угла' },
    'cmd.array.fill': { en: 'Fill angle', cn: '填充角度', tw: '填滿角度', ru: 'Угол заполнения' },
    'cmd.array.whetherToRotateItemOfArray': {
      en: 'Rotate the items?',
      cn: '是否旋转阵列项目？',
      tw: '是否旋轉陣列項目？',
      ru: 'Поворачивать элементы?',
    },
    'cmd.array.setItemsNumberOfArray': {
      en: 'Enter the number of items',
      cn: '输入阵列项目数',
      tw: '輸入陣列項目數',
      ru: 'Введите число элементов',
    },
    'cmd.array.specifyItemsDistanceOfArray': {
      en: 'Specify the distance between items',
      cn: '指定阵列项目间距',
      tw: '指定陣列項目間距',
      ru: 'Укажите расстояние между элементами',
    },
    'cmd.array.whetherToAlignTheItem': {
      en: 'Align the items with the path?',
      cn: '是否将项目与路径对齐？',
      tw: '是否將項目與路徑對齊？',
      ru: 'Выравнивать элементы по траектории?',
    },
    'cmd.array.divide': { en: 'Divide', cn: '等分', tw: '等分', ru: 'Поделить' },
    'cmd.array.measure': { en: 'Measure', cn: '测量', tw: '測量', ru: 'Разметить' },
    'tips.pathCurveEndPoint': {
      en: 'end of the path',
      cn: '路径曲线的端点',
      tw: '路徑曲線的端點',
      ru: 'конец траектории',
    },
  },
})
