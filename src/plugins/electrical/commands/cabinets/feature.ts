/*
 * Registers the cabinet commands with their keys, tools, context menu, icons and texts in four
 * languages. The command classes are given as dynamic imports, so that their code can be loaded
 * when it is first needed. The names of the commands hold the parts together: tools, menu and
 * icons refer to them and the `cmd.` messages contain them, so a rename has to be made in all
 * these places.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'
import { electricTool } from '../../menu/bar.ts'
import { ElecObjectNameEnum } from '../../names.ts'

/**
 * Names the objects that `updateEleCabinet` edits and also keys the context menu, so both depend
 * on the same type name.
 */
const { ELECTRICAL_CABINET } = ElecObjectNameEnum

/**
 * `updateEleCabinet` has no class of its own: the shared field editor does the work, told by
 * `spec.edits` which objects it is for. It is internal and gets no keys, tool or icon here. The
 * messages under `electrical.cabinet.order.` are looked up by the values of the option, so a new
 * direction in the placing command needs a text here too.
 */
export default feature({
  commands: [
    { name: 'electricalCabinet', keys: ['PDG'], cmd: modelCmd(() => import('./electricalCabinetCmd.ts')) },
    { name: 'markEleCabinet', keys: ['PDGH'], cmd: lazyCmd(() => import('./markEleCabinetCmd.ts')) },
    {
      ...{ name: 'updateEleCabinet', spec: { edits: [ELECTRICAL_CABINET] }, internal: true },
      cmd: lazyCmd(() => import('#plugins/shared/objects/editFieldsCmd.ts')),
    },
  ],
  tools: [electricTool('cabinets', 'electricalCabinet', { leads: true }), electricTool('cabinets', 'markEleCabinet')],
  contextMenu: { [ELECTRICAL_CABINET]: ['markEleCabinet', 'electricalCabinet'] },
  icons: {
    electricalCabinet: 'M4 3h16v18H4zM4 7h16M12.5 9.5l-2.5 4h4l-2.5 4',
    markEleCabinet:
      'M2 13h20v8H2zM8.7 13v8M15.3 13v8M3.5 5.5 5 4.5V10M10 5.5q2-2 3 0T10 10h3.2M17.5 4.5h3L18.8 7q2 .5 1.2 2t-2.8.5',
  },
  messages: {
    'cmd.electricalCabinet': { en: 'Cabinets', cn: '配电箱柜', tw: '配電箱櫃', ru: 'Электрощиты' },
    'cmd.electricalCabinet.help': {
      en: 'Places cabinets in a row, with number and type',
      cn: '成排布置配电箱柜，并标注编号和类型',
      tw: '成排佈置配電箱櫃，並標註編號和類型',
      ru: 'Ставит щиты в ряд, с номером и типом',
    },
    'cmd.markEleCabinet': { en: 'Number cabinets', cn: '箱柜编号', tw: '箱櫃編號', ru: 'Пронумеровать щиты' },
    'cmd.markEleCabinet.help': {
      en: 'Deals the numbers of cabinets anew, from where you click',
      cn: '从点取位置起重新分配箱柜编号',
      tw: '從點取位置起重新分配箱櫃編號',
      ru: 'Раздаёт номера щитов заново, начиная от указанной точки',
    },
    'cmd.updateEleCabinet': { en: 'Electrical cabinet', cn: '修改箱柜', tw: '修改箱櫃', ru: 'Электрощит' },
    'electrical.cabinet.numberText': { en: 'Before the number', cn: '编号前缀', tw: '編號前綴', ru: 'Перед номером' },
    'electrical.cabinet.startNumber': { en: 'First number', cn: '起始编号', tw: '起始編號', ru: 'Первый номер' },
    'electrical.cabinet.order': { en: 'Numbers go up', cn: '编号方向', tw: '編號方向', ru: 'Номера растут' },
    'electrical.cabinet.order.right': { en: 'To the right', cn: '向右', tw: '向右', ru: 'Вправо' },
    'electrical.cabinet.order.left': { en: 'To the left', cn: '向左', tw: '向左', ru: 'Влево' },
    'electrical.cabinet.xOffset': { en: 'To the right by', cn: 'X 偏移', tw: 'X 偏移', ru: 'Сдвиг вправо' },
    'electrical.cabinet.yOffset': { en: 'Upwards by', cn: 'Y 偏移', tw: 'Y 偏移', ru: 'Сдвиг вверх' },
    'electrical.cabinet.select': { en: 'Select cabinets', cn: '请选择箱柜', tw: '請選擇箱櫃', ru: 'Выберите щиты' },
    'electrical.cabinet.nothing': {
      en: 'No cabinet is selected',
      cn: '没有选择箱柜',
      tw: '沒有選擇箱櫃',
      ru: 'Щиты не выбраны',
    },
    'electrical.cabinet.from': {
      en: 'Where the numbers begin',
      cn: '请点取编号起点',
      tw: '請點取編號起點',
      ru: 'Откуда начать нумерацию',
    },
  },
})
