/*
 * Registers the vent commands with their panel, tool, menu entry, icon and texts. The command and
 * panel modules are named through dynamic imports, so their code is loaded when it is asked for.
 * Placing is open to the user by a typed key, the tool and the context menu of a vent, while
 * updating is marked internal and bound to the vent type it edits. The names used here tie the
 * parts together: ventPanel is the key by which VentJig asks for its panel, and the texts are
 * looked up by key from the jig.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'
import { hvacTool } from '../../menu/bar.ts'
import { HvacType, DlgKeyEnum } from '../../names.ts'

/**
 * These values serve as names of the commands, and PLACED_VENT also as key of the tool, the menu
 * entry and the icon, so those change together. The text keys beginning with cmd are written out
 * by hand and don't follow.
 */
const { PLACED_VENT, UPDATE_VENT } = DlgKeyEnum

/**
 * VentJig puts the keys under hvac.vent.pick together at run time from what is being measured:
 * reference, line and corner for the point to start from, along and across for the two distances
 * from a corner, and distance otherwise. A search for the full key finds no use, yet renaming one
 * loses its prompt. A new way of measuring needs an entry here too.
 */
export default feature({
  commands: [
    { name: PLACED_VENT, keys: ['BZFK'], cmd: modelCmd(() => import('./placedVentCmd.ts')) },
    {
      name: UPDATE_VENT,
      cmd: lazyCmd(() => import('./updateVentCmd.ts')),
      spec: { edits: [HvacType.VENT] },
      internal: true,
    },
  ],
  panels: { ventPanel: () => import('./VentPanel.tsx') },
  tools: [hvacTool('inDucts', PLACED_VENT, { leads: true })],
  contextMenu: { [HvacType.VENT]: [PLACED_VENT] },
  icons: { [PLACED_VENT]: 'M3 3h18v18H3zM8 8h8v8H8zM3 3l5 5M21 3l-5 5M3 21l5-5M21 21l-5-5' },
  messages: {
    'cmd.placedVent': { en: 'Vents', cn: '布置风口', tw: '佈置風口', ru: 'Решётки' },
    'cmd.updateVent': { en: 'Vent', cn: '修改风口', tw: '修改風口', ru: 'Решётка' },
    'hvac.vent.arrangement': { en: 'Arrangement', cn: '布置方式', tw: '佈置方式', ru: 'Расстановка' },
    'hvac.vent.free': { en: 'Singly', cn: '自由布置', tw: '自由佈置', ru: 'По одной' },
    'hvac.vent.alongLine': { en: 'In a row', cn: '沿线布置', tw: '沿線佈置', ru: 'В ряд' },
    'hvac.vent.total': { en: 'Air volume of all', cn: '总风量', tw: '總風量', ru: 'Общий расход' },
    'hvac.vent.lockScale': { en: 'Keep its proportions', cn: '锁定比例', tw: '鎖定比例', ru: 'Сохранять пропорции' },
    'hvac.vent.showRadius': {
      en: 'Show how far each reaches',
      cn: '校核半径',
      tw: '校核半徑',
      ru: 'Показать радиус действия',
    },
    'hvac.vent.reference': { en: 'From a reference point', cn: '参考点', tw: '參考點', ru: 'От опорной точки' },
    'hvac.vent.besideLine': { en: 'Beside a line', cn: '沿直线偏移', tw: '沿直線偏移', ru: 'Рядом с линией' },
    'hvac.vent.fromCorner': { en: 'From a corner', cn: '角点偏移', tw: '角點偏移', ru: 'От угла' },
    'hvac.vent.noLine': { en: 'There is no line', cn: '此处没有直线', tw: '此處沒有直線', ru: 'Здесь нет линии' },
    'hvac.vent.pick.place': {
      en: 'Specify where the vent stands',
      cn: '指定风口位置',
      tw: '指定風口位置',
      ru: 'Укажите место решётки',
    },
    'hvac.vent.pick.start': { en: 'Start of the row', cn: '指定起点', tw: '指定起點', ru: 'Начало ряда' },
    'hvac.vent.pick.end': { en: 'End of the row', cn: '指定终点', tw: '指定終點', ru: 'Конец ряда' },
    'hvac.vent.pick.reference': {
      en: 'Specify the reference point',
      cn: '指定参考点',
      tw: '指定參考點',
      ru: 'Укажите опорную точку',
    },
    'hvac.vent.pick.line': {
      en: 'Specify a point on a line',
      cn: '点取直线上的点',
      tw: '點取直線上的點',
      ru: 'Укажите точку на линии',
    },
    'hvac.vent.pick.corner': { en: 'Specify the corner', cn: '指定角点', tw: '指定角點', ru: 'Укажите угол' },
    'hvac.vent.pick.along': {
      en: 'Specify a point along the first side, or type its distance',
      cn: '沿第一条边指定点或输入距离',
      tw: '沿第一條邊指定點或輸入距離',
      ru: 'Укажите точку вдоль первой стороны или введите расстояние',
    },
    'hvac.vent.pick.across': {
      en: 'Specify the place away from it, or type its distance',
      cn: '指定垂直方向的位置或输入距离',
      tw: '指定垂直方向的位置或輸入距離',
      ru: 'Укажите место в сторону от неё или введите расстояние',
    },
    'hvac.vent.pick.distance': {
      en: 'Specify the place, or type its distance',
      cn: '指定位置或输入距离',
      tw: '指定位置或輸入距離',
      ru: 'Укажите место или введите расстояние',
    },
  },
})
