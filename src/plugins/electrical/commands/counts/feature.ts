/*
 * Registers the two counting commands with their shortcut keys, buttons, icons, texts and the
 * dialog of the plan count. Commands and dialog are given as functions that import them, so their
 * code is loaded when it is asked for and not along with this registration. The texts serve the
 * jigs, the table headings, the row builders and the parameter fields, which look them up by id.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { electricTool } from '../../menu/bar.ts'

/**
 * Puts the common prefix before an id. planeStatistic.ts has a helper of the same form for the
 * labels of its fields, so the prefix has to change in both places, and in the ids that are
 * written out in full elsewhere.
 */
const name = (field: string) => `archElectrical.statistic.${field}`

/**
 * Several ids are put together at run time and won't be found by a search for the whole string:
 * headings come from the lists in the two command files, units from getUnitByType, and detector
 * names from `warm` or `smoke`. Renaming one here means changing the part that is used there. The
 * key PLANE_STATISTIC has to equal the name with which the plan count opens its dialog, and the
 * command names recur in the buttons and icons. Each text is given in four languages, so a new one
 * needs all four to match the rest.
 */
export default feature({
  commands: [
    { name: 'planeStatistic', keys: ['PMTJ'], cmd: lazyCmd(() => import('./planeStatisticCmd.ts')) },
    { name: 'fireStatistic', keys: ['XFTJ'], cmd: lazyCmd(() => import('./fireStatisticCmd.ts')) },
  ],
  panels: { PLANE_STATISTIC: () => import('./PlaneStatisticDialog.tsx') },
  tools: [electricTool('calculators', 'planeStatistic'), electricTool('calculators', 'fireStatistic')],
  icons: {
    planeStatistic: 'M3 4h18v16H3zM3 9h18M3 14.500h18M9 4v16M15 4v16',
    fireStatistic: 'M3 4h18v16H3zM3 9h18M10 9v11M6.500 12v5M14 12h4M14 16h4',
  },
  messages: {
    'cmd.planeStatistic': { en: 'Count a plan', cn: '平面统计', tw: '平面統計', ru: 'Ведомость плана' },
    'cmd.planeStatistic.help': {
      en: 'Counts and lengths of what is selected, as a table',
      cn: '统计所选设备、导线、桥架并生成表格',
      tw: '統計所選設備、導線、橋架並產生表格',
      ru: 'Число и длины выбранного в виде таблицы',
    },
    'cmd.fireStatistic': {
      en: 'Count fire protection',
      cn: '消防统计',
      tw: '消防統計',
      ru: 'Ведомость пожарной защиты',
    },
    [name('select')]: {
      en: 'Select what to count',
      cn: '请选择要统计的对象',
      tw: '請選擇要統計的物件',
      ru: 'Выберите, что посчитать',
    },
    [name('nothing')]: {
      en: 'Nothing to count is selected yet',
      cn: '尚未选择可统计的对象',
      tw: '尚未選擇可統計的物件',
      ru: 'Пока не выбрано ничего, что можно посчитать',
    },
    [name('place')]: { en: 'Place of the table', cn: '请指定表格插入点', tw: '請指定表格插入點', ru: 'Место таблицы' },
    [name('insert')]: { en: 'Place the table', cn: '插入表格', tw: '插入表格', ru: 'Вставить таблицу' },
    [name('standardLayers')]: { en: 'Floors alike', cn: '标准层数', tw: '標準層數', ru: 'Одинаковых этажей' },
    [name('precision')]: { en: 'Decimals of lengths', cn: '长度精度', tw: '長度精度', ru: 'Знаков у длин' },
    [name('wireMargin')]: { en: 'Added to each wire', cn: '导线预留长度', tw: '導線預留長度', ru: 'Запас на провод' },
    [name('wire')]: { en: 'Allowance for wires', cn: '导线裕量', tw: '導線裕量', ru: 'Надбавка на провода' },
    [name('inserting')]: { en: 'Allowance for conduits', cn: '穿管裕量', tw: '穿管裕量', ru: 'Надбавка на трубы' },
    [name('no')]: { en: 'No.', cn: '序号', tw: '序號', ru: '№' },
    [name('symbol')]: { en: 'Symbol', cn: '图例', tw: '圖例', ru: 'Обозначение' },
    [name('name')]: { en: 'Name', cn: '名称', tw: '名稱', ru: 'Наименование' },
    [name('specification')]: { en: 'Specification', cn: '规格', tw: '規格', ru: 'Марка' },
    [name('unit')]: { en: 'Unit', cn: '单位', tw: '單位', ru: 'Ед.' },
    [name('num')]: { en: 'Quantity', cn: '数量', tw: '數量', ru: 'Кол-во' },
    [name('remark')]: { en: 'Remark', cn: '备注', tw: '備註', ru: 'Примечание' },
    [name('lampUnit')]: { en: 'pcs', cn: '盏', tw: '盞', ru: 'шт.' },
    [name('wireUnit')]: { en: 'm', cn: '米', tw: '米', ru: 'м' },
    [name('deviceUnit')]: { en: 'pcs', cn: '个', tw: '個', ru: 'шт.' },
    [name('pipe')]: { en: 'Conduit', cn: '穿线管', tw: '穿線管', ru: 'Труба для проводов' },
    'archElectrical.fireStatistic.symbol': { en: 'Symbol', cn: '图例', tw: '圖例', ru: 'Обозначение' },
    'archElectrical.fireStatistic.name': { en: 'Name', cn: '名称', tw: '名稱', ru: 'Наименование' },
    'archElectrical.fireStatistic.num': { en: 'Quantity', cn: '数量', tw: '數量', ru: 'Кол-во' },
    'archElectrical.warmSmokeSensation.warm': {
      en: 'Heat detector',
      cn: '温感探测器',
      tw: '溫感探測器',
      ru: 'Тепловой извещатель',
    },
    'archElectrical.warmSmokeSensation.smoke': {
      en: 'Smoke detector',
      cn: '烟感探测器',
      tw: '煙感探測器',
      ru: 'Дымовой извещатель',
    },
    'archElectrical.bridge': { en: 'Cable tray', cn: '桥架', tw: '橋架', ru: 'Кабельный лоток' },
    'archElectrical.bridgeCorner': { en: 'Tray fitting', cn: '桥架配件', tw: '橋架配件', ru: 'Соединитель лотков' },
    'archElectrical.electricalCabinet': { en: 'Cabinet', cn: '配电箱柜', tw: '配電箱櫃', ru: 'Электрощит' },
    'archElectrical.leadWire': { en: 'Lead wire', cn: '引线', tw: '引線', ru: 'Вывод провода' },
  },
})
