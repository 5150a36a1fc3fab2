/*
 * Registers the boundary command with its shortcut, its button, its icon and its texts in four
 * languages.
 */
import { feature } from '#common/feature.ts'
import { BoundaryCmd } from './boundaryCmd.ts'

/**
 * The button names the command by the string 'boundary', and the jig asks for the messages by
 * their keys. Whoever renames one of these must change it in both places, as they are joined by
 * nothing but equal strings.
 */
export default feature({
  commands: [{ name: 'boundary', keys: ['BO'], cmd: BoundaryCmd }],
  tools: [{ place: 'home.draw', order: 14, item: { action: { cmd: 'boundary' } } }],
  icons: {
    boundary: 'M4 8l8-4 8 4-2 12H6zM12 10v5M9.5 12.5h5',
  },
  messages: {
    'cmd.boundary': { en: 'Boundary', cn: '边界', tw: '邊界', ru: 'Контур' },
    'cmd.boundary.pickInsidePoint': {
      en: 'Pick a point inside a closed region',
      cn: '拾取内部点',
      tw: '點選內部點',
      ru: 'Укажите точку внутри замкнутой области',
    },
    'cmd.boundary.tooManyEntityTips': {
      en: 'There are too many objects. Select those that form the boundary',
      cn: '对象过多，请选择构成边界的对象',
      tw: '物件過多，請選取構成邊界的物件',
      ru: 'Объектов слишком много. Выберите те, что образуют контур',
    },
    'cmd.boundary.none': {
      en: 'No lines and arcs close a region here.',
      cn: '此处没有由直线和圆弧围成的封闭区域。',
      tw: '此處沒有由直線和圓弧圍成的封閉區域。',
      ru: 'Здесь нет области, замкнутой отрезками и дугами.',
    },
  },
})
