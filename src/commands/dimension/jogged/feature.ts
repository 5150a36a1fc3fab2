/*
 * Registers the jogged radius command under the key DJO, with its tool among the annotations, its
 * icon and its messages in four languages, tied together by the name joggedDimension.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The import sits inside a function, so registering the feature doesn't load the command yet.
 */
export default feature({
  commands: [{ name: 'joggedDimension', keys: ['DJO'], cmd: lazyCmd(() => import('./joggedDimensionCmd.ts')) }],
  tools: [{ place: 'annotate', item: { action: { cmd: 'joggedDimension' } } }],
  icons: { joggedDimension: 'M4 14A13 13 0 0 1 20 6M5.5 20l4-4.5 2.5 2.5.5-5.5 3.8-4M12.6 9l3.7-.5.2 3.8' },
  messages: {
    'cmd.joggedDimension': { en: 'Jogged radius', cn: '折弯半径标注', tw: '轉折半徑標註', ru: 'Радиус с изломом' },
    'help.selectArcOrCircle': { en: 'arc or circle', cn: '圆弧或圆', tw: '弧或圓', ru: 'дугу или круг' },
    'cmd.dimension.centerOfIllustration': {
      en: 'center to show instead of the true one',
      cn: '图示中心位置',
      tw: '圖示中心位置',
      ru: 'условный центр',
    },
    'cmd.dimension.bendLocation': { en: 'position of the jog', cn: '折弯位置', tw: '轉折位置', ru: 'положение излома' },
  },
})
