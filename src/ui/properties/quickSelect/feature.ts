/*
 * Registers the quick select dialog: its panel is imported on demand, init binds it to the quick
 * select command, and the messages hold its wording in four languages. isExternalCmd goes to
 * bindDialog as an option and is true in every drawing mode but read; without a cmd the mode is
 * undefined, which differs from read, so the answer is true then too.
 */
import { CmdName } from '#commands/framework/cmdName.ts'
import { feature } from '#common/feature.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import { bindDialog } from '../../kit/dialogs/bindDialog.ts'

/** Who only reads picks the objects himself. */
const isExternalCmd = (_name: string, { cmd }: Record<string, any>) => cmd?.drawing.mode !== DrawingMode.read

/**
 * The object count uses ICU plurals. Russian lists one, few and other, so 1, 3 and 5 get three
 * different endings, 5 falling through to other. Chinese has one form and only inserts the number.
 */
export default feature({
  panels: { quickSelectDialog: () => import('./QuickSelectDialog.tsx') },
  init: bindDialog(CmdName.QUICK_SELECT, 'quickSelectDialog', {}, { isExternalCmd }),
  messages: {
    'noun.include': { en: 'contains', cn: '包含', tw: '包含', ru: 'содержит' },
    'noun.equal': { en: 'equals', cn: '等于', tw: '等於', ru: 'равно' },
    'noun.notEqual': { en: 'differs from', cn: '不等于', tw: '不等於', ru: 'не равно' },
    'noun.all': { en: 'any value', cn: '全部', tw: '全部', ru: 'любое значение' },
    'noun.biggerThan': { en: 'greater than', cn: '大于', tw: '大於', ru: 'больше' },
    'noun.smallerThan': { en: 'less than', cn: '小于', tw: '小於', ru: 'меньше' },
    'noun.match': {
      en: 'matches (* and ?)',
      cn: '通配符匹配 (* 和 ?)',
      tw: '萬用字元比對 (* 和 ?)',
      ru: 'по шаблону (* и ?)',
    },
    'quickSelect.among': { en: 'Among', cn: '范围', tw: '範圍', ru: 'Среди' },
    'quickSelect.count': {
      en: '{count, plural, one {# object} other {# objects}}',
      cn: '{count} 个对象',
      tw: '{count} 個物件',
      ru: '{count, plural, one {# объект} few {# объекта} other {# объектов}}',
    },
    'quickSelect.pick': { en: 'Pick …', cn: '拾取…', tw: '點選…', ru: 'Указать…' },
    'quickSelect.everyKind': { en: 'All', cn: '全部', tw: '全部', ru: 'Все' },
    'quickSelect.property': { en: 'Property', cn: '特性', tw: '性質', ru: 'Свойство' },
    'quickSelect.operator': { en: 'Comparison', cn: '运算符', tw: '運算子', ru: 'Сравнение' },
    'quickSelect.value': { en: 'Value', cn: '值', tw: '值', ru: 'Значение' },
    'quickSelect.select': { en: 'Select', cn: '选择', tw: '選取', ru: 'Выбрать' },
  },
})
