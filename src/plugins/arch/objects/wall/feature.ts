/*
 * Registers the wall class with the program and names two layer properties in English, Chinese and
 * Russian.
 */
import { feature } from '#common/feature.ts'
import { DbWall } from './wall.ts'

export default feature({
  customClasses: [DbWall],
  messages: {
    'noun.property.stairInnerLayer': { en: 'Layers inside', cn: '内部图层', tw: '內部圖層', ru: 'Внутренние слои' },
    'noun.property.hatchLayer': { en: 'Layer of the filling', cn: '填充图层', tw: '填充圖層', ru: 'Слой штриховки' },
  },
})
