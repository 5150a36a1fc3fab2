import { feature } from '#common/feature.ts'
import { FormatPainterCmd } from './formatPainterCmd.ts'

export default feature({
  commands: [{ name: 'formatPainter', keys: ['MA'], cmd: FormatPainterCmd }],
  messages: {
    'cmd.formatPainter': { en: 'Match properties', cn: '特性匹配', tw: '複製性質', ru: 'Копирование свойств' },
    'cmd.select.A': { en: 'Select {A}', cn: '选择{A}', tw: '選取{A}', ru: 'Выберите: {A}' },
    'cmd.select.AorB': { en: 'Select {A} or {B}', cn: '选择{A}或{B}', tw: '選取{A}或{B}', ru: 'Выберите: {A} или {B}' },
    'noun.object.source': { en: 'the source object', cn: '源对象', tw: '來源物件', ru: 'исходный объект' },
    'noun.object.target': { en: 'target objects', cn: '目标对象', tw: '目標物件', ru: 'целевые объекты' },
    'noun.setting': { en: 'Settings', cn: '设置', tw: '設定', ru: 'Параметры' },
  },
})
