/*
 * Registers the fans in ducts: the command that places them, the one that edits them, and the
 * panels, tool, menu entry, icon and texts that go with them. Commands and panels are given as
 * functions with an import inside, so their code is loaded when it is asked for. The parts find
 * each other by names, which therefore have to agree between here and the code that uses them.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'
import { hvacTool } from '../../menu/bar.ts'
import { HvacType, DlgKeyEnum } from '../../names.ts'

/**
 * The command, its tool, its icon and its menu entry share this name. The message 'cmd.pipeFan' is
 * written out, so it has to change along with the value.
 */
const { PIPE_FAN } = DlgKeyEnum

/**
 * Placed fans are edited by the command of the valves, and spec.edits names the type that it takes
 * here. In 'hvac.fan.performance' the words in braces are fields of the model that FanPanel passes
 * in, so they stay the same in each language.
 */
export default feature({
  commands: [
    { name: PIPE_FAN, keys: ['BZFJ'], cmd: modelCmd(() => import('./pipeFanCmd.ts')) },
    {
      name: 'updateFan',
      cmd: lazyCmd(() => import('../airValves/updateAirValveCmd.ts')),
      spec: { edits: [HvacType.FAN] },
      internal: true,
    },
  ],
  panels: {
    // FanJig asks for its panel by this key.
    fanPanel: () => import('./FanPanel.tsx'),
    'field.fanModel': () => import('./FanModelField.tsx'),
    'fan-spec-dialog': () => import('./FanSpecDialog.tsx'),
  },
  tools: [hvacTool('inDucts', PIPE_FAN)],
  contextMenu: { [HvacType.FAN]: [PIPE_FAN] },
  icons: { [PIPE_FAN]: 'M2 5h20M2 19h20M7 5v14M17 5v14M12 12c-3-2-3-5 0-6M12 12c3 2 3 5 0 6' },
  messages: {
    'cmd.pipeFan': { en: 'In-duct fans', cn: '管道风机', tw: '管道風機', ru: 'Канальные вентиляторы' },
    'cmd.updateFan': { en: 'Fan', cn: '修改风机', tw: '修改風機', ru: 'Вентилятор' },
    'hvac.fan.insertPoint': {
      en: 'Click the duct, or a free place',
      cn: '请点选风管或空白处插入风机',
      tw: '請點選風管或空白處插入風機',
      ru: 'Укажите воздуховод или свободное место',
    },
    'hvac.fan.models': { en: 'Fan models', cn: '风机规格', tw: '風機規格', ru: 'Модели вентиляторов' },
    'hvac.fan.usualModels': { en: 'Usual models', cn: '恢复默认', tw: '恢復預設', ru: 'Обычные модели' },
    'hvac.fan.addModel': { en: 'Add a model', cn: '添加型号', tw: '新增型號', ru: 'Добавить модель' },
    'hvac.fan.pressure': { en: 'Pressure', cn: '全压', tw: '全壓', ru: 'Давление' },
    'hvac.fan.power': { en: 'Power', cn: '功率', tw: '功率', ru: 'Мощность' },
    'hvac.fan.noName': {
      en: 'Each model needs a name',
      cn: '请填写型号',
      tw: '請填寫型號',
      ru: 'У каждой модели должно быть имя',
    },
    'hvac.fan.sameName': {
      en: 'Two models have the same name',
      cn: '型号重复',
      tw: '型號重複',
      ru: 'Две модели называются одинаково',
    },
    'hvac.fan.performance': {
      en: '{airVolume} m³/h, {pressure} Pa, {power} kW',
      cn: '风量 {airVolume} m³/h，全压 {pressure} Pa，功率 {power} kW',
      tw: '風量 {airVolume} m³/h，全壓 {pressure} Pa，功率 {power} kW',
      ru: '{airVolume} м³/ч, {pressure} Па, {power} кВт',
    },
  },
})
