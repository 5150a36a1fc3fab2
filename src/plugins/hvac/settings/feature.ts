/*
 * Registers the duct and pipe settings with the program: the classes that hold them in a drawing,
 * their commands and dialogs, and the tools, icons and texts that go with them. Dialogs and the
 * command for line widths are imported on first use, whereas the classes come with this module.
 * `init` then ties the dialogs to what opens them.
 */
import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { disciplines } from '#common/disciplines.ts'
import { feature, lazyCmd } from '#common/feature.ts'
import { bindDialog } from '#ui/kit/dialogs/bindDialog.ts'
import { settingDialog } from '../../shared/settings/settingDialog.ts'
import { hvacTool } from '../menu/bar.ts'
import { DbAirDuctSetting, DbHvacPipelineSetting } from './settingObjects.ts'

/**
 * Names tie the parts together: a tool and an icon go by the name of their command, and its title
 * is the message `cmd.` plus that name. The dialogs put some ids together at run time, such as
 * `hvac.setting.` with the key of a tab, so a search for the full id won't find each use.
 */
export default feature({
  customClasses: [DbAirDuctSetting, DbHvacPipelineSetting],
  commands: [
    { name: 'airDuctSetting', keys: ['FGSZ'], cmd: DialogCmd },
    { name: 'hvacPipeThickness', keys: ['XKXS'], cmd: lazyCmd(() => import('./hvacPipeThicknessCmd.ts')) },
  ],
  panels: {
    'pipeline-setting-dialog': () => import('./dialog/PipelineSettingDialog.tsx'),
    'wind-pipe-setting-dialog': () => import('./dialog/DuctSettingDialog.tsx'),
    // Not a setting itself, but the panel for commands that draw pipes; its button leads to the
    // pipe dialog above.
    hvacPipePanel: () => import('./dialog/PipePanel.tsx'),
  },
  // Both helpers return a function that still has to be given the app, hence the second call.
  init(app) {
    // The dialog of the pipes is attached by way of the discipline's bar.
    settingDialog(disciplines.hvac.bar, 'pipeline-setting-dialog')(app)
    // The command is declared with the general DialogCmd and says nothing of its dialog. The two
    // names differ, so this line has to follow when either is renamed.
    bindDialog('airDuctSetting', 'wind-pipe-setting-dialog')(app)
  },
  tools: [
    hvacTool('settings', 'airDuctSetting', { leads: true }),
    hvacTool('settings', 'pipelineSetting'),
    hvacTool('settings', 'hvacPipeThickness'),
  ],
  icons: {
    airDuctSetting: 'M3 5h11v6H3zM14 8h7M4 16h6M14 16h6M4 20h11M19 20h1M12 14v4M17 18v4',
    hvacPipeThickness: 'M3 5h18M3 10h18M3 11h18M3 16h18M3 17h18M3 18h18M3 19h18',
  },
  messages: {
    'cmd.airDuctSetting': { en: 'Duct setting', cn: '风管设置', tw: '風管設定', ru: 'Настройка воздуховодов' },
    'cmd.hvacPipeThickness': { en: 'Widths of lines', cn: '线宽显示', tw: '線寬顯示', ru: 'Толщина линий' },
    'cmd.hvacPipeThickness.help': {
      en: 'Draws ducts and pipes as wide as their setting says, or thin',
      cn: '按设置的宽度或细线显示风管和水管',
      tw: '按設定的寬度或細線顯示風管和水管',
      ru: 'Показывает воздуховоды и трубы с заданной толщиной или тонкими',
    },
    'hvac.setting.systemSetting': { en: 'Layers', cn: '系统图层', tw: '系統圖層', ru: 'Слои' },
    'hvac.setting.unitDefaultParams': { en: 'Fittings', cn: '构件默认值', tw: '構件預設值', ru: 'Фасонные части' },
    'hvac.setting.dimensionSetting': { en: 'Labels', cn: '标注设置', tw: '標註設定', ru: 'Обозначения' },
    'hvac.setting.kinds': { en: 'Pipes', cn: '管线', tw: '管線', ru: 'Трубы' },
    'hvac.setting.kind': { en: 'Kind', cn: '管线类型', tw: '管線類型', ru: 'Вид' },
    'hvac.setting.part': { en: 'Used for', cn: '用途', tw: '用途', ru: 'Назначение' },
    'hvac.setting.code': { en: 'Code', cn: '代号', tw: '代號', ru: 'Код' },
    'hvac.setting.width': { en: 'Drawn width', cn: '线宽', tw: '線寬', ru: 'Толщина' },
    'hvac.setting.radius': { en: 'Its radius', cn: '立管半径', tw: '立管半徑', ru: 'Его радиус' },
    'hvac.setting.showWidth': {
      en: 'Show how wide ducts and pipes are',
      cn: '显示风管和水管线宽',
      tw: '顯示風管和水管線寬',
      ru: 'Показывать толщину воздуховодов и труб',
    },
    'hvac.label.position': { en: 'Where it stands', cn: '标注位置', tw: '標註位置', ru: 'Положение' },
    'hvac.label.distance': { en: 'From the duct', cn: '距风管距离', tw: '距風管距離', ru: 'От воздуховода' },
    'hvac.label.arrowStyle': { en: 'Sign at its end', cn: '箭头样式', tw: '箭頭樣式', ru: 'Знак на конце' },
    'hvac.label.arrowSize': { en: 'Size of the sign', cn: '箭头大小', tw: '箭頭大小', ru: 'Размер знака' },
    'hvac.label.showHeight': { en: 'Tells the height', cn: '标注标高', tw: '標註標高', ru: 'С отметкой' },
    'hvac.label.showAirVolume': {
      en: 'Tells the air volume',
      cn: '标注风量',
      tw: '標註風量',
      ru: 'С расходом воздуха',
    },
    'hvac.label.showSystem': { en: 'Tells the system', cn: '标注系统', tw: '標註系統', ru: 'С названием системы' },
  },
})
