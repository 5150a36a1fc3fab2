/*
 * Registers the commands for drawing and changing horizontal and upright ducts, with their panel,
 * tools, icons, context menu entry and texts. Commands and panel are given as functions with a
 * dynamic import, so their code loads only when it is asked for. The two commands that change a
 * duct are marked internal and name the entity type that they edit; the two that draw have keys
 * and a tool instead. Layout code elsewhere answers with the keys of some of these texts, so a key
 * can't be renamed here alone.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'
import { HvacType, DlgKeyEnum, WsdDlgKeyEnum } from '../../names.ts'
import { hvacTool } from '../../menu/bar.ts'

/**
 * These constants tie a command to its tool, its icon and the context menu. The keys that begin
 * with cmd. spell the command names out, so a new value of a constant does not reach them by
 * itself and they have to be changed along with it.
 */
const { DRAW_AIRDUCT, UPDATE_AIRDUCT, STAND_AIRDUCT } = DlgKeyEnum

/**
 * Some texts depend on code. The 15 degrees of hvac.duct.tooFlat repeat the limit that layout.ts
 * calculates with, so both change together. The {speed} in hvac.duct.speed is a placeholder and
 * has to stay as it is in each language. A new text needs its entry in en, cn, tw and ru like the
 * others.
 */
export default feature({
  commands: [
    { name: DRAW_AIRDUCT, keys: ['FG'], cmd: modelCmd(() => import('./airDuctCmd.ts')) },
    {
      name: UPDATE_AIRDUCT,
      cmd: lazyCmd(() => import('./updateAirDuctCmd.ts')),
      spec: { edits: [HvacType.AIR_DUCT] },
      internal: true,
    },
    { name: STAND_AIRDUCT, keys: ['LFG'], cmd: modelCmd(() => import('./standAirDuctCmd.ts')) },
    {
      name: 'updateStandAirDuct',
      cmd: lazyCmd(() => import('#plugins/shared/objects/editFieldsCmd.ts')),
      spec: { edits: [HvacType.STAND_AIR_DUCT] },
      internal: true,
    },
  ],
  panels: { [WsdDlgKeyEnum.AIR_DUCT_PANEL]: () => import('./AirDuctPanel.tsx') },
  tools: [hvacTool('ducts', DRAW_AIRDUCT, { leads: true }), hvacTool('ducts', STAND_AIRDUCT)],
  contextMenu: { [HvacType.AIR_DUCT]: [DRAW_AIRDUCT] },
  icons: {
    [DRAW_AIRDUCT]: 'M3 5h10a6 6 0 0 1 6 6v10M3 11h7a3 3 0 0 1 3 3v7M3 3v10M11 21h10',
    [STAND_AIRDUCT]: 'M3 5h18v14H3zM6 8h12v8H6zM6 8a11 9 0 0 1 12 8',
  },
  messages: {
    'cmd.drawAirDuct': { en: 'Air duct', cn: '绘制风管', tw: '繪製風管', ru: 'Воздуховод' },
    'cmd.updateAirDuct': { en: 'Air duct', cn: '修改风管', tw: '修改風管', ru: 'Воздуховод' },
    'cmd.standAirDuct': { en: 'Upright duct', cn: '立风管', tw: '立風管', ru: 'Вертикальный воздуховод' },
    'cmd.updateStandAirDuct': { en: 'Upright duct', cn: '修改立风管', tw: '修改立風管', ru: 'Вертикальный воздуховод' },
    'hvac.drawAirDuct.pickStart': {
      en: 'Start point of the duct',
      cn: '请点取风管起点',
      tw: '請點取風管起點',
      ru: 'Начальная точка воздуховода',
    },
    'hvac.drawAirDuct.pickEnd': {
      en: 'Next point of the duct',
      cn: '请点取风管下一点',
      tw: '請點取風管下一點',
      ru: 'Следующая точка воздуховода',
    },
    'hvac.duct.airVolume': { en: 'Air volume', cn: '风量', tw: '風量', ru: 'Расход воздуха' },
    'hvac.duct.airUnit': { en: 'Its unit', cn: '风量单位', tw: '風量單位', ru: 'Его единица' },
    'hvac.duct.unit.m^3/h': { en: 'm³/h', cn: 'm³/h', tw: 'm³/h', ru: 'м³/ч' },
    'hvac.duct.unit.m^3/s': { en: 'm³/s', cn: 'm³/s', tw: 'm³/s', ru: 'м³/с' },
    'hvac.duct.unit.L/s': { en: 'l/s', cn: 'L/s', tw: 'L/s', ru: 'л/с' },
    'hvac.duct.unit.Kg/h': { en: 'kg/h', cn: 'kg/h', tw: 'kg/h', ru: 'кг/ч' },
    'hvac.duct.unit.Kg/s': { en: 'kg/s', cn: 'kg/s', tw: 'kg/s', ru: 'кг/с' },
    'hvac.duct.pressure': { en: 'Pressure', cn: '压力等级', tw: '壓力等級', ru: 'Давление' },
    'hvac.duct.lowPressure': { en: 'Low and medium', cn: '低中压', tw: '低中壓', ru: 'Низкое и среднее' },
    'hvac.duct.highPressure': { en: 'High', cn: '高压', tw: '高壓', ru: 'Высокое' },
    'hvac.duct.section': { en: 'Section', cn: '截面形状', tw: '截面形狀', ru: 'Сечение' },
    'hvac.duct.rect': { en: 'Rectangular', cn: '矩形', tw: '矩形', ru: 'Прямоугольное' },
    'hvac.duct.round': { en: 'Round', cn: '圆形', tw: '圓形', ru: 'Круглое' },
    'hvac.duct.alignment': { en: 'Clicked points lie on', cn: '对齐方式', tw: '對齊方式', ru: 'Точки лежат на' },
    'hvac.duct.centerLine': { en: 'Its center line', cn: '中心线', tw: '中心線', ru: 'Оси' },
    'hvac.duct.leftSide': { en: 'Its left side', cn: '左边线', tw: '左邊線', ru: 'Левой стороне' },
    'hvac.duct.rightSide': { en: 'Its right side', cn: '右边线', tw: '右邊線', ru: 'Правой стороне' },
    'hvac.duct.offset': { en: 'Further to the right', cn: '水平偏移', tw: '水平偏移', ru: 'Сдвиг вправо' },
    'hvac.duct.speed': { en: '{speed} m/s', cn: '风速 {speed} m/s', tw: '風速 {speed} m/s', ru: '{speed} м/с' },
    'hvac.duct.noSize': {
      en: 'Ducts are wider and higher than 0',
      cn: '风管的宽度和高度必须大于0',
      tw: '風管的寬度和高度必須大於0',
      ru: 'Ширина и высота воздуховода должны быть больше 0',
    },
    'hvac.duct.tooFlat': {
      en: 'A branch has to leave the duct at 15 degrees or more',
      cn: '支管与主管的夹角不能小于15度',
      tw: '支管與主管的夾角不能小於15度',
      ru: 'Ответвление должно отходить под углом не менее 15 градусов',
    },
    'hvac.duct.wrongWay': {
      en: 'The duct can’t go this way from here',
      cn: '风管不能沿此方向绘制',
      tw: '風管不能沿此方向繪製',
      ru: 'Отсюда воздуховод не может идти в эту сторону',
    },
  },
})
