/*
 * Registers the centre mark command with its key, its button, icon and texts; the dynamic import
 * runs only when the loader given to lazyCmd is called, so registering does not load the command's
 * own module.
 */
import { feature, lazyCmd } from '#common/feature.ts'

export default feature({
  commands: [{ name: 'createCenterMark', keys: ['CENTERMARK'], cmd: lazyCmd(() => import('./centerMarkCmd.ts')) }],
  tools: [{ place: 'annotate', order: 24, item: { action: { cmd: 'createCenterMark' } } }],
  icons: {
    createCenterMark: 'M18 12a6 6 0 1 1-12 0 6 6 0 0 1 12 0zM12 2v6M12 16v6M2 12h6M16 12h6M12 10.500v3M10.500 12h3',
  },
  messages: {
    'cmd.createCenterMark': { en: 'Mark centers', cn: '圆心标记', tw: '圓心標記', ru: 'Маркер центра' },
    'cmd.createCenterMark.help': {
      en: 'Marks the centers of circles and arcs',
      cn: '为圆和圆弧添加中心标记',
      tw: '為圓和弧加入中心標記',
      ru: 'Отмечает центры окружностей и дуг',
    },
  },
})
