/*
 * Registers the ordinateDimension command with its key DOR, its button, its icon and its texts.
 * The class of the command comes through a dynamic import, so its module is fetched separately
 * from this registration.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The string 'ordinateDimension' ties command, button and icon together, so a new name must be
 * given in these places at once. The point and datum messages are the ones that the steps in
 * ordinate.ts name.
 */
export default feature({
  commands: [{ name: 'ordinateDimension', keys: ['DOR'], cmd: lazyCmd(() => import('./ordinateDimensionCmd.ts')) }],
  tools: [{ place: 'annotate', item: { action: { cmd: 'ordinateDimension' } } }],
  icons: { ordinateDimension: 'M4 4v16h16M8 16h3l3-5h6M8 14.5v3M6.5 16h3M15 8h5' },
  messages: {
    'cmd.ordinateDimension': { en: 'Ordinate', cn: '坐标标注', tw: '座標標註', ru: 'Ордината' },
    'cmd.dimension.featurePoint': {
      en: 'point whose coordinate is shown',
      cn: '要标注坐标的点',
      tw: '要標註座標的點',
      ru: 'точку, координата которой указывается',
    },
    'cmd.dimension.leaderEndPoint': {
      en: 'end of the leader',
      cn: '引线端点',
      tw: '引線端點',
      ru: 'конец выноски',
    },
    'noun.xDatum': { en: 'X coordinate', cn: 'X 坐标', tw: 'X 座標', ru: 'Координата X' },
    'noun.yDatum': { en: 'Y coordinate', cn: 'Y 坐标', tw: 'Y 座標', ru: 'Координата Y' },
  },
})
