/*
 * Registers the commands for structure settings and layers, with their typed keys, dialogs, tools
 * and icons. A command's name ties the parts together: the tools, the icons and the first argument
 * of `bindDialog` repeat it, so a rename has to reach all of them. Command and dialog modules come
 * in through dynamic imports, which run when a loader is called.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { bindDialog } from '#ui/kit/dialogs/bindDialog.ts'
import { structureTool } from '../../menu/bar.ts'
import { StructureDlgKeyEnum } from '../../names.ts'
import { messages } from './messages.ts'

/**
 * The `typeof import` is for types and loads nothing, yet a class renamed in the module fails to
 * compile here. The picked export is handed on as `default`, the shape of a module with one
 * command.
 */
const layers = (name: keyof typeof import('./layerCmds.ts')) =>
  lazyCmd(async () => ({ default: (await import('./layerCmds.ts'))[name] as never }))
const settings = (name: keyof typeof import('./settingCmds.ts')) =>
  lazyCmd(async () => ({ default: (await import('./settingCmds.ts'))[name] as never }))

/**
 * Returns a loader instead of loading at once. Both setting dialogs are named exports of one
 * module, so the wanted one is put under `default`.
 */
const dialog = (name: keyof typeof import('./SettingDialog.tsx')) => async () => ({
  default: (await import('./SettingDialog.tsx'))[name] as unknown,
})

const { COLUMN_SETTING, WALL_PILLAR_SETTING, STRUCTURE_SETTING } = StructureDlgKeyEnum

export default feature({
  commands: [
    { name: 'structureSetting', keys: ['JGSZ'], cmd: settings('StructureSettingCmd') },
    { name: 'wallPillarSetting', keys: ['QZSZ'], cmd: settings('WallPillarSettingCmd') },
    { name: 'columnSetting', keys: ['ZSZ'], cmd: settings('ColumnSettingCmd') },
    { name: 'columnLayerSetting', keys: ['ZTC'], cmd: layers('ColumnLayerSettingCmd') },
    { name: 'wallColumnLayerSetting', keys: ['QZTC'], cmd: layers('WallColumnLayerSettingCmd') },
    { name: 'calculationBookLayerSettings', keys: ['JSTC'], cmd: layers('CalculationBookLayerSettingsCmd') },
  ],
  panels: {
    [COLUMN_SETTING]: dialog('ColumnSettingDialog'),
    [WALL_PILLAR_SETTING]: dialog('WallPillarSettingDialog'),
    [STRUCTURE_SETTING]: () => import('./StructureSettingDialog.tsx'),
    // The key has to equal `panelKey` of `LayersJig`, which is how the three layer commands reach
    // their common panel without a binding in `init`.
    structureLayers: () => import('./LayersPanel.tsx'),
  },
  init(app) {
    bindDialog('columnSetting', COLUMN_SETTING)(app)
    bindDialog('wallPillarSetting', WALL_PILLAR_SETTING)(app)
    bindDialog('structureSetting', STRUCTURE_SETTING)(app)
  },
  tools: [
    structureTool('settings', 'structureSetting', { leads: true }),
    ...[
      ...['columnSetting', 'wallPillarSetting', 'columnLayerSetting', 'wallColumnLayerSetting'],
      'calculationBookLayerSettings',
    ].map((cmd) => structureTool('settings', cmd)),
  ],
  icons: {
    structureSetting:
      'M4 5h16M4 5v14M4 12h10M17 15v-2M17 21v-2M14 17h-1M21 17h-1M19.5 17a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0z',
    columnSetting: 'M5 4h9v9H5zM7.5 6.5h4v4h-4zM11 18h10M14 16v4M3 18h4M9 16v4',
    wallPillarSetting: 'M4 4h4v7h9v4H4zM11 19h10M15 17v4M3 19h4M9 17v4',
    columnLayerSetting: 'M12 3.5 3 8l9 4.5L21 8zM3 13l5 2.5M3 17l5 2.5M12 15h8v6h-8z',
    wallColumnLayerSetting: 'M12 3.5 3 8l9 4.5L21 8zM3 13l5 2.5M3 17l5 2.5M12 15h3v4h6v2.5h-9z',
    calculationBookLayerSettings: 'M12 3.5 3 8l9 4.5L21 8zM3 13l5 2.5M3 17l5 2.5M12 16h9M12 19h9M12 22h5',
  },
  messages,
})
