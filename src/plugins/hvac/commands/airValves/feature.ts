/*
 * Registers the command that places air valves and the internal one that edits them, together with
 * their panel, toolbar entry, context menu, icon and texts. The command modules and the panel are
 * imported through functions, so they load on demand.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'
import { hvacTool } from '../../menu/bar.ts'
import { HvacType, DlgKeyEnum } from '../../names.ts'

/**
 * This one name ties command, tool, context menu and icon together, so they have to use the same
 * key.
 */
const { ARRANGE_AIR_VALVE } = DlgKeyEnum

/**
 * The message about upright ducts serves two callers: hostAt while placing, and the update command
 * when a change of kind is refused.
 */
export default feature({
  commands: [
    { name: ARRANGE_AIR_VALVE, keys: ['BZFM'], cmd: modelCmd(() => import('./arrangeAirValveCmd.ts')) },
    {
      name: 'updateAirValve',
      cmd: lazyCmd(() => import('./updateAirValveCmd.ts')),
      spec: { edits: [HvacType.AIR_VALVE] },
      internal: true,
    },
  ],
  panels: { airValvePanel: () => import('./AirValvePanel.tsx') },
  tools: [hvacTool('inDucts', ARRANGE_AIR_VALVE)],
  contextMenu: { [HvacType.AIR_VALVE]: [ARRANGE_AIR_VALVE] },
  icons: { [ARRANGE_AIR_VALVE]: 'M2 6h20M2 18h20M8 6v12M16 6v12M9 17l6-10' },
  messages: {
    'cmd.arrangeAirValve': { en: 'Air valves', cn: '布置阀门', tw: '佈置閥門', ru: 'Воздушные клапаны' },
    'cmd.updateAirValve': { en: 'Air valve', cn: '修改阀门', tw: '修改閥門', ru: 'Воздушный клапан' },
    'hvac.airValve.insertPoint': {
      en: 'Click the duct, or a free place',
      cn: '请点选风管或空白处插入阀门',
      tw: '請點選風管或空白處插入閥門',
      ru: 'Укажите воздуховод или свободное место',
    },
    'hvac.airValve.selectStandDuct': {
      en: 'Caps go on upright ducts',
      cn: '风帽只能布置在立管上',
      tw: '風帽只能佈置在立管上',
      ru: 'Зонты ставятся на вертикальные воздуховоды',
    },
  },
})
