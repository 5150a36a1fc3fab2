/*
 * Registers the command that slants extension lines under the key DOB, with its tool among the
 * annotations, its icon and its messages in four languages, tied together by the name
 * dimensionOblique.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The command's module is imported through a function, so it isn't loaded with this registration.
 */
export default feature({
  commands: [{ name: 'dimensionOblique', keys: ['DOB'], cmd: lazyCmd(() => import('./dimensionObliqueCmd.ts')) }],
  tools: [{ place: 'annotate', item: { action: { cmd: 'dimensionOblique' } } }],
  icons: { dimensionOblique: 'M3 20 8 5M16 20l5-15M7 8h13M4 20h13' },
  messages: {
    'cmd.dimensionOblique': {
      en: 'Slant extension lines',
      cn: '倾斜标注',
      tw: '傾斜標註',
      ru: 'Наклонить выносные линии',
    },
    'cmd.dimensionOblique.help': {
      en: 'The direction of the dimension line makes them straight again',
      cn: '输入尺寸线方向的角度可恢复垂直',
      tw: '輸入尺寸線方向的角度可恢復垂直',
      ru: 'Угол самой размерной линии снова делает их прямыми',
    },
    'cmd.dimension.obliqueAngle': {
      en: 'angle of the extension lines',
      cn: '尺寸界线的倾斜角度',
      tw: '尺寸界線的傾斜角度',
      ru: 'угол выносных линий',
    },
  },
})
