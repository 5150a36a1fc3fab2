/*
 * Registers the stretch command under the key S, with its tool, icon and texts. StretchJig shows
 * cmd.stretch.select while entities are being selected, because the windows drawn then also decide
 * which points move.
 */
import { feature } from '#common/feature.ts'
import { StretchCmd } from './stretchCmd.ts'

/**
 * The order of 3.1 lies between rotate at 3 and trim at 4, so neither needs another number.
 */
export default feature({
  commands: [{ name: 'stretch', keys: ['S'], cmd: StretchCmd }],
  tools: [{ place: 'home.modify', order: 3.1, item: { action: { cmd: 'stretch' } } }],
  icons: { stretch: 'M3.5 6.5h10v11h-10M10 3.5v17M17 12h4M18.5 9.5 21 12l-2.5 2.5M13.5 6.5h4M13.5 17.5h4' },
  messages: {
    'cmd.stretch': { en: 'Stretch', cn: '拉伸', tw: '拉伸', ru: 'Растянуть' },
    'cmd.stretch.help': {
      en: 'Moves what lies in a window and takes what reaches into it along',
      cn: '移动窗口内的对象，并拉伸伸入窗口的对象',
      tw: '移動窗口內的物件，並拉伸伸入窗口的物件',
      ru: 'Сдвигает всё, что в рамке, и тянет за собой то, что в неё входит',
    },
    'cmd.stretch.select': {
      en: 'Pull windows from right to left over the points to move, then Enter',
      cn: '从右向左拉出窗口，框住要移动的点，然后按 Enter',
      tw: '從右向左拉出窗口，框住要移動的點，然後按 Enter',
      ru: 'Обведите точки рамками справа налево и нажмите Enter',
    },
  },
})
