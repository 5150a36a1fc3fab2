/*
 * Registers the commands for single pipes, standpipes, valves and branch joints, with their tools,
 * context menus, icons and texts. A command's name is the key that joins these parts: tools and
 * menus refer to it, icons are listed under it, and its title is the text 'cmd.' plus the name.
 * The command modules sit behind dynamic imports, so registering them doesn't load their code.
 * Drawing commands have keys, a tool and an icon, while the internal ones have only a title.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'
import { HvacType } from '../../names.ts'
import { hvacTool } from '../../menu/bar.ts'

/**
 * Four names share this one command: waterPipeLine, condensatePipe, refrigerantPipeDraw and the
 * internal refrigerationPipe. A change in hvacPipeCmd.ts therefore reaches all four, and whatever
 * differs between them can't come from this registration except through the name.
 */
const pipe = lazyCmd(() => import('./hvacPipeCmd.ts'))
/**
 * Shared in the same way by the standpipes for water and for condensate.
 */
const standpipe = lazyCmd(() => import('./hvacStandpipeCmd.ts'))
/**
 * These type names serve twice: as the keys of contextMenu, which say on what entity a menu
 * appears, and in spec.edits, which tells an editing command its entities. updateCondensatePipe
 * covers two of them, pipes and branch joints, so a change to its spec concerns both.
 */
const { CONDENSATE_PIPE, HVAC_STANDPIPE, HVAC_VALVE, DIVIDE_PIPE } = HvacType

/**
 * waterPipeLine stands apart from the other tools because it alone passes leads. The texts
 * 'hvac.dividePipe.arbitrary' and 'hvac.dividePipe.connectPipe' are looked up by a key put
 * together from the option's value in dividePipeCmd.ts, so a search for the full key doesn't find
 * that use, and renaming an option means renaming its text here. A new drawing command needs an
 * entry in commands, tools, icons and messages to be complete like its neighbours.
 */
export default feature({
  commands: [
    { name: 'waterPipeLine', keys: ['KTSG'], cmd: pipe },
    { name: 'condensatePipe', keys: ['LNSG'], cmd: pipe },
    { name: 'refrigerantPipeDraw', keys: ['LMG'], cmd: pipe },
    { name: 'refrigerationPipe', cmd: pipe, internal: true },
    { name: 'waterStandpipe', keys: ['SLG'], cmd: standpipe },
    { name: 'condensateStandpipe', keys: ['LNLG'], cmd: standpipe },
    { name: 'pipeValveAssembly', keys: ['SGFJ'], cmd: lazyCmd(() => import('./pipeValveAssemblyCmd.ts')) },
    { name: 'dividePipe', keys: ['FQG'], cmd: modelCmd(() => import('./dividePipeCmd.ts')) },
    { name: 'pipeConnect', keys: ['SGLJ'], cmd: lazyCmd(() => import('./pipeConnectCmd.ts')) },
    {
      name: 'updateCondensatePipe',
      cmd: lazyCmd(() => import('../../../shared/objects/editFieldsCmd.ts')),
      spec: { edits: [CONDENSATE_PIPE, DIVIDE_PIPE] },
      internal: true,
    },
    {
      name: 'updateHvacValve',
      cmd: lazyCmd(() => import('../../../shared/pipes/valves/updatePlacedValveCmd.ts')),
      spec: { edits: [HVAC_VALVE] },
      internal: true,
    },
    {
      name: 'updateHvacStandpipe',
      cmd: lazyCmd(() => import('./updateHvacStandpipeCmd.ts')),
      spec: { edits: [HVAC_STANDPIPE] },
      internal: true,
    },
  ],
  tools: [
    hvacTool('pipes', 'waterPipeLine', { leads: true }),
    ...[
      'condensatePipe',
      'refrigerantPipeDraw',
      'waterStandpipe',
      'condensateStandpipe',
      'pipeValveAssembly',
      'pipeConnect',
      'dividePipe',
    ].map((cmd) => hvacTool('pipes', cmd)),
  ],
  contextMenu: {
    [CONDENSATE_PIPE]: ['pipeValveAssembly', 'waterStandpipe', 'pipeConnect'],
    [HVAC_STANDPIPE]: ['waterPipeLine', 'refrigerantPipeDraw'],
    [HVAC_VALVE]: ['pipeValveAssembly'],
  },
  icons: {
    waterPipeLine: 'M3 8h11v13M3 13h6v8M19 3c-2 3-3 4-3 5a3 3 0 0 0 6 0c0-1-1-2-3-5',
    condensatePipe: 'M3 5h13M3 9h9v4M16 5v8M12 17v.5M16 17v.5M12 20.5v.5M16 20.5v.5M20 5h1',
    refrigerantPipeDraw: 'M3 8h9v13M3 12h5v9M18 3v10M13.7 5.5l8.6 5M13.7 10.5l8.6-5',
    waterStandpipe: 'M4 16a4 4 0 1 0 8 0 4 4 0 1 0-8 0M8 12V3M12 16h9',
    condensateStandpipe: 'M4 14a4 4 0 1 0 8 0 4 4 0 1 0-8 0M8 10V3M12 14h9M8 20.5v1M12 20.5v1',
    dividePipe: 'M21 12h-5L8 6v12l8-6M8 12H2M8 16H2',
    pipeConnect: 'M3 8h7M14 12v9M10 8a4 4 0 0 1 4 4M10 5v6M11 12h6',
    pipeValveAssembly: 'M2 13h2M20 13h2M4 8v10l16-10v10zM12 13V5M9 5h6',
  },
  messages: {
    'cmd.waterPipeLine': { en: 'Air-conditioning pipe', cn: '空调水管', tw: '空調水管', ru: 'Труба с водой' },
    'cmd.condensatePipe': { en: 'Condensate pipe', cn: '冷凝水管', tw: '冷凝水管', ru: 'Конденсатопровод' },
    'cmd.refrigerantPipeDraw': { en: 'Refrigerant pipe', cn: '冷媒管', tw: '冷媒管', ru: 'Труба хладагента' },
    'cmd.refrigerationPipe': { en: 'Refrigerant pipe', cn: '冷媒管', tw: '冷媒管', ru: 'Труба хладагента' },
    'cmd.waterStandpipe': { en: 'Air-conditioning standpipe', cn: '水管立管', tw: '水管立管', ru: 'Стояк с водой' },
    'cmd.condensateStandpipe': {
      en: 'Condensate standpipe',
      cn: '冷凝水立管',
      tw: '冷凝水立管',
      ru: 'Стояк конденсата',
    },
    'cmd.pipeValveAssembly': { en: 'Pipe valve', cn: '水管阀件', tw: '水管閥件', ru: 'Арматура на трубе' },
    'cmd.dividePipe': { en: 'Branch joint', cn: '分歧管', tw: '分歧管', ru: 'Разветвитель' },
    'step.hvacWaterPipeConnect': { en: 'Connect pipes', cn: '水管连接', tw: '水管連接', ru: 'Соединить трубы' },
    'hvac.dividePipe.arrange': { en: 'Where it goes', cn: '布置方式', tw: '佈置方式', ru: 'Размещение' },
    'hvac.dividePipe.arbitrary': { en: 'Anywhere', cn: '任意布置', tw: '任意佈置', ru: 'Произвольно' },
    'hvac.dividePipe.connectPipe': { en: 'Between pipes', cn: '连接管线', tw: '連接管線', ru: 'Между трубами' },
    'hvac.dividePipe.pickMain': {
      en: 'Click the main pipe',
      cn: '选择主管',
      tw: '選擇主管',
      ru: 'Укажите главную трубу',
    },
    'hvac.dividePipe.pickBranch': {
      en: 'Click one or two branch pipes, then press Enter',
      cn: '选择一根或两根支管，按回车确认',
      tw: '選擇一根或兩根支管，按 Enter 確認',
      ru: 'Укажите одну или две отводящие трубы и нажмите Enter',
    },
    'hvac.dividePipe.isPicked': {
      en: 'This pipe is picked already: click another one',
      cn: '该管线已选中，请点选另一根',
      tw: '該管線已選取，請點選另一根',
      ru: 'Эта труба уже выбрана: укажите другую',
    },
    'hvac.dividePipe.crosses': {
      en: 'This pipe runs across the main pipe instead of ending there',
      cn: '支管与主管交叉，无法连接',
      tw: '支管與主管交叉，無法連接',
      ru: 'Эта труба пересекает главную, а не отходит от неё',
    },
    'cmd.pipeConnect': { en: 'Connect pipes', cn: '水管连接', tw: '水管連接', ru: 'Соединить трубы' },
    'cmd.updateCondensatePipe': { en: 'Pipe', cn: '修改水管', tw: '修改水管', ru: 'Труба' },
    'cmd.updateHvacValve': { en: 'Valve', cn: '修改阀件', tw: '修改閥件', ru: 'Арматура' },
    'cmd.updateHvacStandpipe': { en: 'Standpipe', cn: '修改立管', tw: '修改立管', ru: 'Стояк' },
  },
})
