/*
 * Registers the command for bath fittings with its key, panel, toolbar button, icon and texts in
 * four languages. Names tie the entries together: the button and the icon use the name of the
 * command, and the panel stands under the panelKey of the jig. Command and panel are imported
 * through functions and so loaded on demand.
 */
import { feature } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

/**
 * The prompts along a wall are chosen by a key that the jig puts together: "wall" before one is
 * picked, then "endOfRow" for a tight row or "place" otherwise, each after "arch.fittings.". Both
 * later prompts promise that Enter leads to another wall, which onEnterEmpty of the jig carries
 * out, so text and behaviour have to change together. The texts noRoom, wallGone and isThere
 * appear as hints while the command goes on, whereas noWall is a warning given just before it is
 * cancelled.
 */
export default feature({
  commands: [{ name: 'arrangeBathFitting', keys: ['BF'], cmd: modelCmd(() => import('./arrangeBathFittingCmd.ts')) }],
  panels: { ARRANGE_CLEANER_FITTINGS: () => import('./BathFittingPanel.tsx') },
  tools: [{ place: 'left.arch', order: 10, item: { action: { cmd: 'arrangeBathFitting' } } }],
  icons: {
    arrangeBathFitting: 'M3 3.5h18M5 3.5v4h5v-4M6 7.5c0 6 3 6 3 0M14 3.5h6V9a3 3 0 0 1-6 0zM17 6.5v.1M3 20.5h18',
  },
  messages: {
    'cmd.arrangeBathFitting': { en: 'Bath fittings', cn: '布置洁具', tw: '佈置潔具', ru: 'Сантехника' },
    'arch.fittings.arrangement': { en: 'Arrangement', cn: '布置方式', tw: '佈置方式', ru: 'Размещение' },
    'arch.fittings.single': { en: 'Freely', cn: '自由布置', tw: '自由佈置', ru: 'Свободно' },
    'arch.fittings.evenly': {
      en: 'Evenly along a wall',
      cn: '沿墙均匀布置',
      tw: '沿牆均勻佈置',
      ru: 'Равномерно вдоль стены',
    },
    'arch.fittings.byDistance': {
      en: 'One by one along a wall',
      cn: '沿墙逐个布置',
      tw: '沿牆逐個佈置',
      ru: 'По одному вдоль стены',
    },
    'arch.fittings.sideBySide': {
      en: 'Side by side',
      cn: '沿墙紧靠布置',
      tw: '沿牆緊靠佈置',
      ru: 'Вплотную друг к другу',
    },
    'arch.fittings.length': { en: 'Length', cn: '长度', tw: '長度', ru: 'Длина' },
    'arch.fittings.width': { en: 'Depth', cn: '宽度', tw: '寬度', ru: 'Глубина' },
    'arch.fittings.symbol': { en: 'Fitting', cn: '洁具', tw: '潔具', ru: 'Прибор' },
    'arch.fittings.wall': {
      en: 'Pick a wall at the side of the room',
      cn: '在房间一侧点取墙体',
      tw: '在房間一側點取牆體',
      ru: 'Укажите стену со стороны помещения',
    },
    'arch.fittings.place': {
      en: 'Specify the place along the wall; Enter leads to another wall',
      cn: '指定沿墙位置，按回车选择其他墙体',
      tw: '指定沿牆位置，按 Enter 選擇其他牆體',
      ru: 'Укажите место вдоль стены; Enter — другая стена',
    },
    'arch.fittings.endOfRow': {
      en: 'Specify how far the row reaches; Enter leads to another wall',
      cn: '指定布置到何处，按回车选择其他墙体',
      tw: '指定佈置到何處，按 Enter 選擇其他牆體',
      ru: 'Укажите, докуда идёт ряд; Enter — другая стена',
    },
    'arch.fittings.noWall': {
      en: 'There is no straight wall with room for fittings here.',
      cn: '此处没有可布置洁具的直墙。',
      tw: '此處沒有可佈置潔具的直牆。',
      ru: 'Здесь нет прямой стены со свободным местом.',
    },
    'arch.fittings.noRoom': {
      en: 'The fitting is longer than the free wall.',
      cn: '洁具长度超出墙体可用范围。',
      tw: '潔具長度超出牆體可用範圍。',
      ru: 'Прибор длиннее свободной части стены.',
    },
    'arch.fittings.isThere': {
      en: 'Such fittings stand here already.',
      cn: '此处已布置该洁具。',
      tw: '此處已佈置該潔具。',
      ru: 'Такие приборы здесь уже стоят.',
    },
    'arch.fittings.wallGone': {
      en: 'Somebody else has erased the wall. Pick another one.',
      cn: '该墙体已被他人删除，请选择其他墙体。',
      tw: '該牆體已被他人刪除，請選擇其他牆體。',
      ru: 'Стену удалил другой пользователь. Укажите другую.',
    },
  },
})
