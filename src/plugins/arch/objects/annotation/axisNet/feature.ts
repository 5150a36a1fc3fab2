/*
 * Registers the axis dimension class and names its kind for the user in four languages.
 */
import { feature } from '#common/feature.ts'
import { DbAxisNetDimension } from './axisNetDimension.ts'

export default feature({
  customClasses: [DbAxisNetDimension],
  messages: {
    'kind.AxisNetDimension': {
      en: 'Axis dimensions',
      cn: '轴网标注',
      tw: '軸網標註',
      ru: 'Размеры между осями',
    },
  },
})
