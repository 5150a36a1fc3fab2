/*
 * Registers the four commands that place or replace devices, along with their panel field, tools,
 * context menu, icons and texts. The command name ties these together: tools, menu and icons refer
 * to it directly, and the messages use it after "cmd.", with a second key ending in ".help". The
 * commands and the field component are given as functions around a dynamic import, so their
 * modules are loaded when those functions are called and not together with this registration.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { electricTool } from '../../menu/bar.ts'
import { ElecObjectNameEnum } from '../../names.ts'

/**
 * The panel key "field.electricSymbol" belongs to the field kind "electricSymbol" of the symbol
 * parameter, so the two change together. Some message keys are put together at run time and cannot
 * be found by searching for them whole: the rectArrange ones from a field name or "row" and
 * "column", the arcUniform ones from the numbers 1 and 2. Each message has the four languages en,
 * cn, tw and ru. Rows and columns are named differently in the two Chinese ones: 列距 is the
 * distance between columns in cn but between rows in tw, so copying one to the other swaps them.
 */
export default feature({
  commands: [
    { name: 'arbitraryArrange', keys: ['RYBZ'], cmd: lazyCmd(() => import('./arbitraryArrangeCmd.ts')) },
    { name: 'rectArrange', keys: ['JXBZ'], cmd: lazyCmd(() => import('./rectArrangeCmd.ts')) },
    { name: 'arcUniformArrange', keys: ['HXBZ'], cmd: lazyCmd(() => import('./arcUniformArrangeCmd.ts')) },
    { name: 'deviceReplace', keys: ['SBTH'], cmd: lazyCmd(() => import('./deviceReplaceCmd.ts')) },
  ],
  panels: { 'field.electricSymbol': () => import('./DeviceSymbolField.tsx') },
  tools: [
    electricTool('devices', 'arbitraryArrange', { leads: true }),
    electricTool('devices', 'rectArrange'),
    electricTool('devices', 'arcUniformArrange'),
    electricTool('devices', 'deviceReplace'),
  ],
  contextMenu: { [ElecObjectNameEnum.Device]: ['deviceReplace', 'arbitraryArrange'] },
  icons: {
    arbitraryArrange: 'M12 8.5a4 4 0 1 0 0 8 4 4 0 0 0 0-8zM9.2 9.7l5.6 5.6M14.8 9.7l-5.6 5.6M2 12.5h6M16 12.5h6',
    rectArrange:
      'M3 4h18v16H3zM7.5 7.5a1.5 1.5 0 1 0 .01 0M16.5 7.5a1.5 1.5 0 1 0 .01 0M7.5 13.5a1.5 1.5 0 1 0 .01 0M16.5 13.5a1.5 1.5 0 1 0 .01 0',
    deviceReplace:
      'M6 3.5a3 3 0 1 0 .01 0M15 15h6v6h-6zM13 6.5h5.5V12M16 9.5l2.5 2.5L21 9.5M11 17.5H5.5V12M8 14.5 5.5 12 3 14.5',
    arcUniformArrange:
      'M3 17A9.5 9.5 0 0 1 21 17M3 15.5a1.5 1.5 0 1 0 .01 0M21 15.5a1.5 1.5 0 1 0 .01 0M12 7.5a1.5 1.5 0 1 0 .01 0',
  },
  messages: {
    'cmd.arbitraryArrange': { en: 'Place devices', cn: '任意布置', tw: '任意佈置', ru: 'Разместить устройства' },
    'cmd.arbitraryArrange.help': {
      en: 'Places lamps, switches, sockets and other devices one by one, and wires each to the one before.',
      cn: '逐个布置灯具、开关、插座等设备，并与前一个设备连线。',
      tw: '逐個佈置燈具、開關、插座等設備，並與前一個設備連線。',
      ru: 'Размещает светильники, выключатели, розетки и другие устройства и соединяет каждое с предыдущим.',
    },
    'archElectrical.device.symbol': { en: 'Device', cn: '设备', tw: '設備', ru: 'Устройство' },
    'archElectrical.device.autoConnect': {
      en: 'Wire to the one before',
      cn: '自动连线',
      tw: '自動連線',
      ru: 'Соединять с предыдущим',
    },
    'archElectrical.rotate90': { en: 'Turn by 90°', cn: '旋转90度', tw: '旋轉90度', ru: 'Повернуть на 90°' },
    'noun.device.devicePos': {
      en: 'Specify the place of the device',
      cn: '指定设备位置',
      tw: '指定設備位置',
      ru: 'Укажите место устройства',
    },
    'noun.device.enlarge': { en: 'Enlarge', cn: '放大', tw: '放大', ru: 'Увеличить' },
    'noun.device.shrink': { en: 'Shrink', cn: '缩小', tw: '縮小', ru: 'Уменьшить' },
    'cmd.rectArrange': {
      en: 'Devices in a rectangle',
      cn: '矩形布置',
      tw: '矩形佈置',
      ru: 'Устройства в прямоугольнике',
    },
    'cmd.rectArrange.help': {
      en: 'Fills a rectangle with rows and columns of devices, and wires them.',
      cn: '在矩形区域内按行列布置设备并连线。',
      tw: '在矩形區域內按行列佈置設備並連線。',
      ru: 'Заполняет прямоугольник рядами устройств и соединяет их проводами.',
    },
    'cmd.arcUniformArrange': { en: 'Devices on an arc', cn: '弧线均布', tw: '弧線均佈', ru: 'Устройства по дуге' },
    'cmd.arcUniformArrange.help': {
      en: 'Places devices evenly along an arc, and wires them.',
      cn: '沿弧线均匀布置设备并连线。',
      tw: '沿弧線均勻佈置設備並連線。',
      ru: 'Равномерно размещает устройства по дуге и соединяет их проводами.',
    },
    'archElectrical.device.connect': {
      en: 'Wires between them',
      cn: '设备连线',
      tw: '設備連線',
      ru: 'Соединять проводами',
    },
    'archElectrical.arrange.none': {
      en: 'No device fits here with these values',
      cn: '按当前参数无法布置设备',
      tw: '依目前參數無法佈置設備',
      ru: 'При таких значениях здесь не поместится ни одного устройства',
    },
    'archElectrical.rectArrange.byDistance': { en: 'By distance', cn: '按间距', tw: '依間距', ru: 'По расстоянию' },
    'archElectrical.rectArrange.rowDis': { en: 'Between rows', cn: '行距', tw: '列距', ru: 'Между рядами' },
    'archElectrical.rectArrange.colDis': { en: 'Between columns', cn: '列距', tw: '欄距', ru: 'Между столбцами' },
    'archElectrical.rectArrange.rowAngle': {
      en: 'Angle of the rows',
      cn: '行向角度',
      tw: '列向角度',
      ru: 'Угол рядов',
    },
    'archElectrical.rectArrange.distanceToEdges': {
      en: 'Edge / spacing',
      cn: '边距比例',
      tw: '邊距比例',
      ru: 'Отступ / шаг',
    },
    'archElectrical.rectArrange.connectWireWays': {
      en: 'Wires along',
      cn: '连线方式',
      tw: '連線方式',
      ru: 'Провода вдоль',
    },
    'archElectrical.rectArrange.row': { en: 'Rows', cn: '行向', tw: '列向', ru: 'Рядов' },
    'archElectrical.rectArrange.column': { en: 'Columns', cn: '列向', tw: '欄向', ru: 'Столбцов' },
    'archElectrical.rectArrange.needJumperWire': {
      en: 'Join the wires',
      cn: '需要跨接线',
      tw: '需要跨接線',
      ru: 'Соединять ряды',
    },
    'archElectrical.arcUniform.arrangement': { en: 'Placed', cn: '布置方式', tw: '佈置方式', ru: 'Размещать' },
    'archElectrical.arcUniform.1': { en: 'By number', cn: '按数量', tw: '依數量', ru: 'По числу' },
    'archElectrical.arcUniform.2': { en: 'By distance', cn: '按间距', tw: '依間距', ru: 'По расстоянию' },
    'noun.device.startPos': {
      en: 'Specify the first corner or end',
      cn: '指定起点',
      tw: '指定起點',
      ru: 'Укажите начальную точку',
    },
    'noun.device.endPos': {
      en: 'Specify the opposite corner or end',
      cn: '指定终点',
      tw: '指定終點',
      ru: 'Укажите конечную точку',
    },
    'noun.device.posInArc': {
      en: 'Specify a point on the arc',
      cn: '指定弧上一点',
      tw: '指定弧上一點',
      ru: 'Укажите точку на дуге',
    },
    'noun.device.colJumperWire': {
      en: 'Specify the column along which the rows are joined',
      cn: '选择连接各行的跨接线所在列',
      tw: '選擇連接各列的跨接線所在欄',
      ru: 'Укажите столбец, вдоль которого соединяются ряды',
    },
    'noun.device.rowJumperWire': {
      en: 'Specify the row along which the columns are joined',
      cn: '选择连接各列的跨接线所在行',
      tw: '選擇連接各欄的跨接線所在列',
      ru: 'Укажите ряд, вдоль которого соединяются столбцы',
    },
    'cmd.deviceReplace': { en: 'Replace devices', cn: '设备替换', tw: '設備替換', ru: 'Заменить устройства' },
    'cmd.deviceReplace.help': {
      en: 'Gives placed devices another symbol; their wires follow.',
      cn: '将已布置的设备替换为其他图块，导线随之调整。',
      tw: '將已佈置的設備替換為其他圖塊，導線隨之調整。',
      ru: 'Даёт размещённым устройствам другой символ; провода следуют за ним.',
    },
    'archElectrical.replace.select': {
      en: 'Select the devices to replace, then press Enter',
      cn: '选择要替换的设备，按 Enter 结束',
      tw: '選擇要替換的設備，按 Enter 結束',
      ru: 'Выберите заменяемые устройства и нажмите Enter',
    },
    'archElectrical.replace.nothing': {
      en: 'No device is selected',
      cn: '未选择设备',
      tw: '未選擇設備',
      ru: 'Устройства не выбраны',
    },
  },
})
