/*
 * Registers six commands for putting things on pipes, with their key sequences, buttons, icons and
 * texts. The name of a command ties the parts together: a button refers to it as its cmd, an icon
 * is keyed by it, and its title is the message under 'cmd.' plus that name, so a renaming has to
 * reach all four. Command modules are imported inside arrow functions and load only when these are
 * called. The remaining messages are prompts and hints that running commands ask for by key, such
 * as 'wsd.pipeBlock.place' for the pointer prompt in pipeBlockCmd.ts.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

/**
 * Shared by all six buttons, so that they stay in one place. They also share order 7, and only
 * JLattachments is marked with leads. The gullies and wells use the same place with order 6, so a
 * changed order here may mix the two groups.
 */
const place = 'left.wsd'
/**
 * Both commands are named exports of one module, while the other imports here hand over a module
 * with a default export. The chosen class is therefore wrapped in that shape: 'PLattachmentsCmd'
 * gives { default: cmds.PLattachmentsCmd }. The union type lets the compiler reject a name that
 * isn't one of the two. The module is evaluated once, even when both commands are used.
 */
const attachments = (name: 'JLattachmentsCmd' | 'PLattachmentsCmd') =>
  lazyCmd(() => import('./attachmentCmds.ts').then((cmds) => ({ default: cmds[name] })))

/** What stands on pipes or at the end of a branch. */
export default feature({
  commands: [
    { name: 'pipeBlock', keys: ['SBG'], cmd: modelCmd(() => import('./pipeBlockCmd.ts')) },
    { name: 'deviceConnectPipe', keys: ['SBLG'], cmd: lazyCmd(() => import('./deviceConnectPipeCmd.ts')) },
    { name: 'JLattachments', keys: ['JSFJ'], cmd: attachments('JLattachmentsCmd') },
    { name: 'PLattachments', keys: ['PSFJ'], cmd: attachments('PLattachmentsCmd') },
    { name: 'pipeAttachments', keys: ['GDFJ'], cmd: lazyCmd(() => import('./pipeAttachmentsCmd.ts')) },
    { name: 'systemValve', keys: ['XTFM'], cmd: lazyCmd(() => import('./systemValveCmd.ts')) },
  ],
  tools: [
    { place, order: 7, leads: true, item: { action: { cmd: 'JLattachments' } } },
    { place, order: 7, item: { action: { cmd: 'PLattachments' } } },
    { place, order: 7, item: { action: { cmd: 'pipeAttachments' } } },
    { place, order: 7, item: { action: { cmd: 'pipeBlock' } } },
    { place, order: 7, item: { action: { cmd: 'deviceConnectPipe' } } },
    { place, order: 7, item: { action: { cmd: 'systemValve' } } },
  ],
  icons: {
    pipeBlock: 'M2 12h5M17 12h5M7 7h10v10H7zM10 12h4',
    deviceConnectPipe: 'M3 17h18M8 17V9M16 17V9M6 7a2 2 0 1 0 4 0 2 2 0 1 0-4 0M14 7a2 2 0 1 0 4 0 2 2 0 1 0-4 0',
    JLattachments: 'M3 8h10a5 5 0 0 1 5 5v1M16 14h4M18 17v4M9 8V4M6 4h6',
    PLattachments: 'M4 6h16M6 6a6 6 0 0 0 12 0M12 12v9M9 18l3 3 3-3',
    pipeAttachments: 'M2 12h5M17 12h5M7 8v8M17 8v8M7 12h10M10 12l4 4',
    systemValve: 'M3 20 9 14M15 8l6-6M9 8l6 6M15 8l-6 6M9 8v6M15 8v6',
  },
  messages: {
    'cmd.pipeBlock': { en: 'Equipment on a pipe', cn: '管上设备', tw: '管上設備', ru: 'Оборудование на трубе' },
    'cmd.deviceConnectPipe': { en: 'Pipes to sprinklers', cn: '设备连管', tw: '設備連管', ru: 'Трубы к оросителям' },
    'cmd.JLattachments': { en: 'Taps and showers', cn: '给水附件', tw: '給水附件', ru: 'Водоразбор' },
    'cmd.PLattachments': { en: 'Drains', cn: '排水附件', tw: '排水附件', ru: 'Приёмники стоков' },
    'cmd.pipeAttachments': { en: 'Pipe fittings', cn: '管道附件', tw: '管道附件', ru: 'Фитинги' },
    'cmd.systemValve': { en: 'Valves of diagrams', cn: '系统阀门', tw: '系統閥門', ru: 'Арматура схемы' },
    'wsd.pipeBlock.place': {
      en: 'Click the pipe where it belongs',
      cn: '在管线上指定设备位置',
      tw: '在管線上指定設備位置',
      ru: 'Укажите место на трубе',
    },
    'wsd.pipe.none': { en: 'There is no pipe', cn: '此处没有管线', tw: '此處沒有管線', ru: 'Здесь нет трубы' },
    'wsd.deviceConnectPipe.pick': {
      en: 'Click the sprinkler pipe',
      cn: '选择喷淋主管',
      tw: '選擇噴淋主管',
      ru: 'Укажите спринклерную трубу',
    },
    'wsd.deviceConnectPipe.pickDevice': {
      en: 'Select the sprinklers, then press Enter',
      cn: '选择喷头，按 Enter 结束',
      tw: '選擇噴頭，按 Enter 結束',
      ru: 'Выберите оросители и нажмите Enter',
    },
    'wsd.deviceConnectPipe.noSpray': {
      en: 'Only straight sprinkler pipes lead to sprinklers',
      cn: '只能选择直的喷淋管线',
      tw: '只能選擇直的噴淋管線',
      ru: 'Подходят только прямые спринклерные трубы',
    },
    'wsd.jl.insertPoint': {
      en: 'Click a pipe, or a place beside all pipes',
      cn: '在管线上或空白处指定位置',
      tw: '在管線上或空白處指定位置',
      ru: 'Укажите трубу или место вне труб',
    },
    'wsd.jl.needNumber': {
      en: 'Specify where the branch ends, or type its length',
      cn: '指定支管终点，或输入长度',
      tw: '指定支管終點，或輸入長度',
      ru: 'Укажите конец отвода или его длину',
    },
    'wsd.jl.enlargement': { en: 'Larger', cn: '放大', tw: '放大', ru: 'Крупнее' },
    'wsd.jl.downsize': { en: 'Smaller', cn: '缩小', tw: '縮小', ru: 'Мельче' },
    'wsd.xt.group.给水附件': { en: 'Water supply', cn: '给水附件', tw: '給水附件', ru: 'Водоснабжение' },
    'wsd.xt.group.排水附件': { en: 'Drainage', cn: '排水附件', tw: '排水附件', ru: 'Канализация' },
    'wsd.xt.group.消防附件': { en: 'Fire fighting', cn: '消防附件', tw: '消防附件', ru: 'Пожаротушение' },
    'wsd.xt.group.其它设备': { en: 'Other equipment', cn: '其它设备', tw: '其它設備', ru: 'Прочее оборудование' },
    'wsd.xt.group.水处理设备': { en: 'Water treatment', cn: '水处理设备', tw: '水處理設備', ru: 'Водоподготовка' },
    'wsd.xt.group.水处理构筑': {
      en: 'Treatment structures',
      cn: '水处理构筑物',
      tw: '水處理構築物',
      ru: 'Сооружения водоподготовки',
    },
  },
})
