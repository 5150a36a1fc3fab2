/*
 * Registers the offset command with its key, its place among the modify tools, its icon and its
 * prompts in four languages.
 */
import { feature } from '#common/feature.ts'
import { OffsetCmd } from './offsetCmd.ts'

/**
 * The name 'offset' ties the key, the tool's action and triggerCmd together. The message ids are
 * the ones OffsetJig passes to text or uses as intlId of its keywords, so an id has to change in
 * both places. Texts with {A} get '[]' for it from the jig, which sets them together with
 * keywords; a translation has to keep the mark.
 */
export default feature({
  commands: [{ name: 'offset', keys: ['O'], cmd: OffsetCmd }],
  tools: [{ place: 'home.modify', order: 6, item: { action: { cmd: 'offset' } } }],
  icons: {
    offset: 'M4 20.5V12a8 8 0 0 1 8-8h8.5M10.5 20.5V12.5a2 2 0 0 1 2-2h8',
  },
  messages: {
    'cmd.offset': { en: 'Offset', cn: '偏移', tw: '偏移', ru: 'Подобие' },
    'cmd.offset.distance': { en: 'offset distance', cn: '偏移距离', tw: '偏移距離', ru: 'расстояние смещения' },
    'cmd.offset.through': { en: 'Through', cn: '通过', tw: '通過', ru: 'Через точку' },
    'cmd.offset.erase': { en: 'Erase', cn: '删除', tw: '刪除', ru: 'Удалить' },
    'cmd.offset.eraseAsk': {
      en: 'Erase the source after offsetting? {A}',
      cn: '偏移后删除源对象？{A}',
      tw: '偏移後刪除來源物件？{A}',
      ru: 'Удалять исходный объект? {A}',
    },
    'cmd.offset.multiple': { en: 'Multiple', cn: '多个', tw: '多個', ru: 'Несколько' },
    'cmd.offset.selectObject': {
      en: 'Select an object to offset',
      cn: '选择要偏移的对象',
      tw: '選取要偏移的物件',
      ru: 'Выберите объект для смещения',
    },
    'cmd.offset.side': {
      en: 'Specify the side {A}',
      cn: '指定要偏移的一侧 {A}',
      tw: '指定要偏移的一側 {A}',
      ru: 'Укажите сторону {A}',
    },
    'cmd.offset.throughPoint': {
      en: 'Specify the through point {A}',
      cn: '指定通过点 {A}',
      tw: '指定通過點 {A}',
      ru: 'Укажите точку прохождения {A}',
    },
    'cmd.offset.impossible': {
      en: 'There is nothing at this distance on this side.',
      cn: '无法在此侧按该距离偏移。',
      tw: '無法在此側按該距離偏移。',
      ru: 'На этой стороне смещение невозможно.',
    },
  },
})
