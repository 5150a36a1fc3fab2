/*
 * Registers the commands for detectors and for lighting rooms, with their keys, tools, icons and
 * texts in four languages. The parts are tied together by name alone: a command's name returns in
 * its tool, its icon and its `cmd.` messages, so renaming it means changing all of them. Each
 * command hands `lazyCmd` a function that imports its module, which keeps the command's code out
 * of this module's own imports.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { electricTool } from '../../menu/bar.ts'
import { ElecObjectNameEnum } from '../../names.ts'

/**
 * Some message keys are put together at run time, so a search for the whole key may not find its
 * use. The lighting jig appends 'InvalidDistributingBox' or 'TipsOfRoom' to its prefix. The
 * endings `kind.0` and `kind.1` are the values of `modelType` for smoke and heat. The four
 * location texts repeat the names and factors of `locations` in detectorRules.ts, so a factor
 * changed there has to be changed here in every language. 'deviceReplace' in the context menu
 * isn't among the commands registered here and has to come from another feature.
 */
export default feature({
  commands: [
    { name: 'warmSmokeSensation', keys: ['WGYG'], cmd: lazyCmd(() => import('./warmSmokeSensationCmd.ts')) },
    { name: 'autoArrangeOfLight', keys: ['ZDBD'], cmd: lazyCmd(() => import('./autoArrangeOfLightCmd.ts')) },
  ],
  tools: [electricTool('devices', 'warmSmokeSensation'), electricTool('devices', 'autoArrangeOfLight')],
  contextMenu: { [ElecObjectNameEnum.SENSATION]: ['deviceReplace', 'warmSmokeSensation'] },
  icons: {
    autoArrangeOfLight: 'M3.5 3.5h17v17h-17zM12 7.5a3.5 3.5 0 0 0-2 6.4V16h4v-2.1a3.5 3.5 0 0 0-2-6.4zM10.5 18h3',
    warmSmokeSensation: 'M4 4h16v16H4zM12.5 7.5l-3.5 5h6l-3.5 4.5',
  },
  messages: {
    'cmd.warmSmokeSensation': {
      en: 'Smoke and heat detectors',
      cn: '温感烟感布置',
      tw: '溫感煙感佈置',
      ru: 'Дымовые и тепловые извещатели',
    },
    'cmd.warmSmokeSensation.help': {
      en: 'Fills a region with detectors so that each reaches the next, or places them by hand.',
      cn: '在区域内自动布置探测器，或手动布置。',
      tw: '在區域內自動佈置探測器，或手動佈置。',
      ru: 'Заполняет область извещателями так, чтобы их зоны смыкались, или размещает их вручную.',
    },
    'kind.sensation': { en: 'Detector', cn: '探测器', tw: '探測器', ru: 'Извещатель' },
    'archElectrical.warmSmokeSensation.modelType': { en: 'Detects', cn: '探测器类型', tw: '探測器類型', ru: 'Вид' },
    'archElectrical.warmSmokeSensation.kind.0': { en: 'Smoke', cn: '感烟', tw: '感煙', ru: 'Дымовой' },
    'archElectrical.warmSmokeSensation.kind.1': { en: 'Heat', cn: '感温', tw: '感溫', ru: 'Тепловой' },
    'archElectrical.warmSmokeSensation.sensationR': {
      en: 'Protection radius',
      cn: '保护半径',
      tw: '保護半徑',
      ru: 'Радиус защиты',
    },
    'archElectrical.warmSmokeSensation.preview': {
      en: 'Show the range',
      cn: '显示保护范围',
      tw: '顯示保護範圍',
      ru: 'Показывать зону',
    },
    'archElectrical.warmSmokeSensation.isAuto': {
      en: 'Fill a region',
      cn: '自动布置',
      tw: '自動佈置',
      ru: 'Заполнить область',
    },
    'archElectrical.warmSmokeSensation.location': { en: 'Place', cn: '修正系数', tw: '修正係數', ru: 'Место' },
    'archElectrical.warmSmokeSensation.otherLocation': {
      en: 'Other places (1.0)',
      cn: '其他场所（1.0）',
      tw: '其他場所（1.0）',
      ru: 'Прочие места (1,0)',
    },
    'archElectrical.warmSmokeSensation.smallLocation': {
      en: 'Over 500 people (0.9)',
      cn: '500人以上场所（0.9）',
      tw: '500人以上場所（0.9）',
      ru: 'Более 500 человек (0,9)',
    },
    'archElectrical.warmSmokeSensation.largeLocation': {
      en: 'Over 2000 people (0.8)',
      cn: '2000人以上场所（0.8）',
      tw: '2000人以上場所（0.8）',
      ru: 'Более 2000 человек (0,8)',
    },
    'archElectrical.warmSmokeSensation.largerLocation': {
      en: 'Over 10,000 people (0.7)',
      cn: '10000人以上场所（0.7）',
      tw: '10000人以上場所（0.7）',
      ru: 'Более 10 000 человек (0,7)',
    },
    'archElectrical.warmSmokeSensation.maxSpace': {
      en: 'Largest spacing',
      cn: '最大间距',
      tw: '最大間距',
      ru: 'Наибольший шаг',
    },
    'archElectrical.warmSmokeSensation.protectArea': {
      en: 'Area for each',
      cn: '保护面积',
      tw: '保護面積',
      ru: 'Площадь на один',
    },
    'archElectrical.warmSmokeSensation.layoutModes': { en: 'Layout', cn: '布置方式', tw: '佈置方式', ru: 'Размещение' },
    'archElectrical.warmSmokeSensation.free': { en: 'One by one', cn: '任意布置', tw: '任意佈置', ru: 'По одному' },
    'archElectrical.warmSmokeSensation.rect': {
      en: 'In a rectangle',
      cn: '矩形布置',
      tw: '矩形佈置',
      ru: 'В прямоугольнике',
    },
    'archElectrical.warmSmokeSensation.sector': { en: 'On arcs', cn: '扇形布置', tw: '扇形佈置', ru: 'По дугам' },
    'archElectrical.warmSmokeSensation.offestX': { en: 'Offset X', cn: 'X向偏移', tw: 'X向偏移', ru: 'Смещение X' },
    'archElectrical.warmSmokeSensation.offestY': { en: 'Offset Y', cn: 'Y向偏移', tw: 'Y向偏移', ru: 'Смещение Y' },
    'archElectrical.warmSmokeSensation.sectorSpace': { en: 'Between rows', cn: '行距', tw: '列距', ru: 'Между рядами' },
    'archElectrical.warmSmokeSensation.sectorCount': {
      en: 'In each row',
      cn: '每行数量',
      tw: '每列數量',
      ru: 'В каждом ряду',
    },
    'cmd.autoArrangeOfLight': { en: 'Light rooms', cn: '自动布灯', tw: '自動佈燈', ru: 'Осветить помещения' },
    'cmd.autoArrangeOfLight.help': {
      en: 'Puts lamps, switches and their wires into rooms and stairs.',
      cn: '在房间和楼梯内自动布置灯具、开关和导线。',
      tw: '在房間和樓梯內自動佈置燈具、開關和導線。',
      ru: 'Размещает в помещениях и на лестницах светильники, выключатели и провода.',
    },
    'archElectrical.autoArrangeOfLight.DistributingBox': {
      en: 'Select the distribution box',
      cn: '选择配电箱',
      tw: '選擇配電箱',
      ru: 'Выберите распределительный щит',
    },
    'archElectrical.autoArrangeOfLight.InvalidDistributingBox': {
      en: 'This is no distribution box',
      cn: '所选对象不是配电箱',
      tw: '所選物件不是配電箱',
      ru: 'Это не распределительный щит',
    },
    'archElectrical.autoArrangeOfLight.SelectRoom': {
      en: 'Select rooms, stairs and doors, then press Enter',
      cn: '选择房间、楼梯和门，按 Enter 结束',
      tw: '選擇房間、樓梯和門，按 Enter 結束',
      ru: 'Выберите помещения, лестницы и двери и нажмите Enter',
    },
    'archElectrical.autoArrangeOfLight.TipsOfRoom': {
      en: 'No closed room or stair is selected',
      cn: '未选择封闭的房间或楼梯',
      tw: '未選擇封閉的房間或樓梯',
      ru: 'Не выбрано ни замкнутого помещения, ни лестницы',
    },
    'archElectrical.autoArrangeOfLight.noSymbols': {
      en: 'The symbols of lamps and switches can’t be loaded. Try again when there is a connection.',
      cn: '无法加载灯具和开关图块，请联网后重试。',
      tw: '無法載入燈具和開關圖塊，請連線後重試。',
      ru: 'Не удалось загрузить символы светильников и выключателей. Повторите при наличии связи.',
    },
  },
})
