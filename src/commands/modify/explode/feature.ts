/*
 * Registers the explode command with its key, its tool, its icon and its texts, among them a help
 * text. ExplodeCmd does the work.
 */
import { feature } from '#common/feature.ts'
import { ExplodeCmd } from './explodeCmd.ts'

/**
 * ExplodeCmd sends the message about objects left with a value named count, so the placeholder has
 * to keep that name in each language.
 */
export default feature({
  commands: [{ name: 'explode', keys: ['X'], cmd: ExplodeCmd }],
  tools: [{ place: 'home.modify', order: 13.5, item: { action: { cmd: 'explode' } } }],
  icons: { explode: 'M10 10h4v4h-4zM3.5 3.5h4v4h-4zM16.5 3.5h4v4h-4zM3.5 16.5h4v4h-4zM16.5 16.5h4v4h-4z' },
  messages: {
    'cmd.explode': { en: 'Explode', cn: '分解', tw: '分解', ru: 'Расчленить' },
    'cmd.explode.help': {
      en: 'Puts the parts of an object in its place, one level at a time',
      cn: '用对象的组成部分代替对象，每次分解一层',
      tw: '用物件的組成部分代替物件，每次分解一層',
      ru: 'Заменяет объект его частями, по одному уровню за раз',
    },
    'cmd.explode.left': {
      en: 'Objects that can’t be taken apart: {count}',
      cn: '无法分解的对象：{count}',
      tw: '無法分解的物件：{count}',
      ru: 'Не удалось расчленить объектов: {count}',
    },
  },
})
