/*
 * Registers four commands that work on pipes already drawn, with their keys, tools, icons and
 * texts. The command name is the thread through it all: tools, icons and `cmd.` messages refer to
 * it, so a rename has to be made in each of them. The longer `wsd.` texts are prompts and
 * refusals, which the jigs look up by key when they ask their questions. Each command's code comes
 * in by a dynamic import.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * Shared by all four tools, as is their order of 9; only the first of them is marked with `leads`.
 */
const place = 'left.wsd'
/**
 * Both shelter commands are named exports of one module, while the other commands here are the
 * default export of theirs. The `then` wraps the chosen class to look the same: 'PipeLineDownCmd'
 * gives `{ default: PipeLineDownCmd }`. The union of names lets the compiler reject a misspelt
 * one.
 */
const shelter = (name: 'PipeLineShelterCmd' | 'PipeLineDownCmd') =>
  lazyCmd(() => import('./shelterCmds.ts').then((cmds) => ({ default: cmds[name] })))

/** How pipes that are there meet and pass each other. */
export default feature({
  commands: [
    { name: 'waterPipeConnect', keys: ['GLJ'], cmd: lazyCmd(() => import('./waterPipeConnectCmd.ts')) },
    { name: 'pipeLineShelter', keys: ['GZS'], cmd: shelter('PipeLineShelterCmd') },
    { name: 'pipeLineDown', keys: ['GZX'], cmd: shelter('PipeLineDownCmd') },
    { name: 'pipelineChamfer', keys: ['GDJ'], cmd: lazyCmd(() => import('./pipelineChamferCmd.ts')) },
  ],
  tools: [
    { place, order: 9, leads: true, item: { action: { cmd: 'waterPipeConnect' } } },
    { place, order: 9, item: { action: { cmd: 'pipeLineShelter' } } },
    { place, order: 9, item: { action: { cmd: 'pipeLineDown' } } },
    { place, order: 9, item: { action: { cmd: 'pipelineChamfer' } } },
  ],
  icons: {
    waterPipeConnect: 'M3 8h9M12 12v9M12 8a0 0 0 0 1 0 4M9 5v6M15 14H9',
    pipeLineShelter: 'M3 12h18M12 3v6M12 15v6M8 6l4-3 4 3',
    pipeLineDown: 'M12 3v18M3 12h6M15 12h6M8 18l4 3 4-3',
    pipelineChamfer: 'M3 17h18M8 3v8l6 6',
  },
  messages: {
    'cmd.waterPipeConnect': { en: 'Join two pipes', cn: '管线连接', tw: '管線連接', ru: 'Соединить две трубы' },
    'cmd.pipeLineShelter': { en: 'Pipe on top', cn: '管线置上', tw: '管線置上', ru: 'Трубу поверх' },
    'cmd.pipeLineDown': { en: 'Pipe below', cn: '管线置下', tw: '管線置下', ru: 'Трубу под' },
    'cmd.pipelineChamfer': { en: 'Chamfer branches', cn: '管道倒角', tw: '管道倒角', ru: 'Скос отводов' },
    'wsd.shelter.select': {
      en: 'Select the pipes, then press Enter',
      cn: '选择管线，按 Enter 结束',
      tw: '選擇管線，按 Enter 結束',
      ru: 'Выберите трубы и нажмите Enter',
    },
    'wsd.pipelineChamfer.mainPipe': {
      en: 'Click the main pipe',
      cn: '选择主管',
      tw: '選擇主管',
      ru: 'Укажите магистраль',
    },
    'wsd.pipelineChamfer.branchPipe': {
      en: 'Select the branches, then press Enter',
      cn: '选择支管，按 Enter 结束',
      tw: '選擇支管，按 Enter 結束',
      ru: 'Выберите отводы и нажмите Enter',
    },
    'wsd.pipelineChamfer.chamferDist': {
      en: 'Type the distance from the corner',
      cn: '输入倒角距离',
      tw: '輸入倒角距離',
      ru: 'Введите расстояние от угла',
    },
    'wsd.pipelineChamfer.filletDist': {
      en: 'Type the radius of the bend',
      cn: '输入圆角半径',
      tw: '輸入圓角半徑',
      ru: 'Введите радиус изгиба',
    },
    'wsd.pipelineChamfer.fillet': { en: 'Round', cn: '圆角', tw: '圓角', ru: 'Скругление' },
    'wsd.pipelineChamfer.chamfer': { en: 'Straight', cn: '直角', tw: '直角', ru: 'Прямой скос' },
    'wsd.pipelineChamfer.chamferDirect': {
      en: 'Specify to which side the branches turn',
      cn: '指定倒角方向',
      tw: '指定倒角方向',
      ru: 'Укажите сторону поворота отводов',
    },
    'wsd.pipelineChamfer.tooLong': {
      en: 'The branches are too short for this',
      cn: '支管过短，无法倒角',
      tw: '支管過短，無法倒角',
      ru: 'Отводы слишком коротки',
    },
  },
})
