/*
 * Registers the format painter command with its key, its tool button, its icon and the texts that
 * its prompts look up by id.
 */
import { feature } from '#common/feature.ts'
import { FormatPainterCmd } from './formatPainterCmd.ts'

/**
 * The ids under messages have to match those the jig passes to text() and to its keyword, as
 * 'noun.setting' does; renaming one means changing both.
 */
export default feature({
  commands: [{ name: 'formatPainter', keys: ['MA'], cmd: FormatPainterCmd }],
  tools: [{ place: 'home.properties', order: 10, item: { action: { cmd: 'formatPainter' } } }],
  icons: {
    formatPainter: 'M5 4h13v5H5zM18 6.5h2.5v6h-9V15M10 15h3v6h-3z',
  },
  messages: {
    'cmd.formatPainter': { en: 'Match properties', cn: '特性匹配', tw: '複製性質', ru: 'Копирование свойств' },
    'noun.object.source': { en: 'the source object', cn: '源对象', tw: '來源物件', ru: 'исходный объект' },
    'noun.object.target': { en: 'target objects', cn: '目标对象', tw: '目標物件', ru: 'целевые объекты' },
    'noun.formatPainterTips': {
      en: 'target objects, Enter when done',
      cn: '目标对象，完成后按回车',
      tw: '目標物件，完成後按 Enter',
      ru: 'целевые объекты, в конце нажмите Enter',
    },
    'noun.setting': { en: 'Settings', cn: '设置', tw: '設定', ru: 'Параметры' },
  },
})
