/*
 * Registers the commands that place fire hydrants, outdoor hydrants and extinguishers, with their
 * short keys, tool buttons, icons and texts in four languages. The name of a command ties its
 * parts together: the tool's `cmd`, the key of the icon and the message 'cmd.' plus name repeat
 * it, so a rename has to reach all of them. The command modules are named in import functions and
 * are not imported along with this registration. Prompts are found by their full key, and some
 * keys are put together at run time: the outdoor jig appends the chosen type to
 * 'wsd.outdoorHydrant.'.
 */
import { feature } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

/**
 * The three tools share this place and the order 10, and the first of them is the one marked with
 * `leads`.
 */
const place = 'left.wsd'

/** What puts out fires. */
export default feature({
  commands: [
    { name: 'fireHydrant', keys: ['XHS'], cmd: modelCmd(() => import('./fireHydrantCmd.ts')) },
    { name: 'outdoorFireHydrant', keys: ['SWXHS'], cmd: modelCmd(() => import('./outdoorFireHydrantCmd.ts')) },
    { name: 'layoutExtinguisher', keys: ['MHQ'], cmd: modelCmd(() => import('./layoutExtinguisherCmd.ts')) },
  ],
  tools: [
    { place, order: 10, leads: true, item: { action: { cmd: 'fireHydrant' } } },
    { place, order: 10, item: { action: { cmd: 'outdoorFireHydrant' } } },
    { place, order: 10, item: { action: { cmd: 'layoutExtinguisher' } } },
  ],
  icons: {
    fireHydrant: 'M4 6h16v12H4zM4 18 20 6v12z',
    outdoorFireHydrant: 'M7 20h10M9 20V9a3 3 0 0 1 6 0v11M6 12h3M15 12h3M12 6V3',
    layoutExtinguisher: 'M9 9h6v11H9zM12 9V6M12 6h5M12 6 8 4M9 13h6',
  },
  messages: {
    'cmd.fireHydrant': { en: 'Fire hydrant', cn: '布置消火栓', tw: '佈置消火栓', ru: 'Пожарный кран' },
    'cmd.outdoorFireHydrant': { en: 'Outdoor hydrant', cn: '室外消火栓', tw: '室外消火栓', ru: 'Наружный гидрант' },
    'cmd.layoutExtinguisher': { en: 'Extinguishers', cn: '布置灭火器', tw: '佈置滅火器', ru: 'Огнетушители' },
    'wsd.fireHydrant.selectPositionToInsert': {
      en: 'Specify where it stands',
      cn: '指定插入位置',
      tw: '指定插入位置',
      ru: 'Укажите место',
    },
    'wsd.fireHydrant.selectLineToInsert': {
      en: 'Click the line at which it stands',
      cn: '选择参照线',
      tw: '選擇參照線',
      ru: 'Укажите линию, у которой стоит',
    },
    'wsd.fireHydrant.selectInsertDirection': {
      en: 'Specify the side',
      cn: '指定插入方向',
      tw: '指定插入方向',
      ru: 'Укажите сторону',
    },
    'wsd.extinguisher.alongLine': { en: 'At a line', cn: '沿线布置', tw: '沿線佈置', ru: 'Вдоль линии' },
    'wsd.extinguisher.anywhere': { en: 'Anywhere', cn: '任意布置', tw: '任意佈置', ru: 'Где угодно' },
    'wsd.outdoorHydrant.type': { en: 'Kind', cn: '类型', tw: '類型', ru: 'Вид' },
    'wsd.outdoorHydrant.aboveGround': { en: 'Above ground', cn: '地上式', tw: '地上式', ru: 'Надземный' },
    'wsd.outdoorHydrant.belowGround': { en: 'Below ground', cn: '地下式', tw: '地下式', ru: 'Подземный' },
    'wsd.outdoorHydrant.place': {
      en: 'Specify where it stands, or click a pipe to lead pipes from it',
      cn: '指定位置，或点取管线以引出支管',
      tw: '指定位置，或點取管線以引出支管',
      ru: 'Укажите место или трубу, от которой вести отводы',
    },
    'wsd.outdoorHydrant.pipeTo': {
      en: 'Specify where the pipe leads',
      cn: '指定支管终点',
      tw: '指定支管終點',
      ru: 'Укажите, куда ведёт труба',
    },
  },
})
