/*
 * Registers the commands for radius and diameter dimensions, with their keys, buttons, icons and
 * texts. Both load the same module on demand, and each takes its own class out of it.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * One import serves both commands. The module has named exports, so the loaders below wrap the
 * class they want as the default of a new object.
 */
const radial = () => import('./radialCmds.ts')

export default feature({
  commands: [
    {
      name: 'radialDimension',
      keys: ['DRA'],
      cmd: lazyCmd(async () => ({ default: (await radial()).RadialDimensionCmd })),
    },
    {
      name: 'diametricDimension',
      keys: ['DDI'],
      cmd: lazyCmd(async () => ({ default: (await radial()).DiametricDimensionCmd })),
    },
  ],
  tools: [
    { place: 'annotate', item: { action: { cmd: 'radialDimension' } } },
    { place: 'annotate', item: { action: { cmd: 'diametricDimension' } } },
  ],
  icons: {
    radialDimension: 'M12 4a8 8 0 1 0 0 16a8 8 0 1 0 0-16M12 12l5.6-5.6M13.6 6.6l4 -.2-.2 4',
    diametricDimension: 'M12 4a8 8 0 1 0 0 16a8 8 0 1 0 0-16M6.4 17.6 17.6 6.4M13.6 6.6l4 -.2-.2 4M10.4 17.4l-4 .2.2-4',
  },
  messages: {
    'cmd.radialDimension': { en: 'Radius dimension', cn: '半径标注', tw: '半徑標註', ru: 'Радиус' },
    'cmd.diametricDimension': { en: 'Diameter dimension', cn: '直径标注', tw: '直徑標註', ru: 'Диаметр' },
    'noun.arcOrCircle': { en: 'arc or circle', cn: '圆弧或圆', tw: '弧或圓', ru: 'дугу или круг' },
  },
})
