/*
 * Registers the image class and the label of its path property.
 */
import { feature } from '#common/feature.ts'
import { DbImage } from './image.ts'

export default feature({
  classes: [DbImage],
  messages: {
    'noun.property.path': { en: 'Path', cn: '路径', tw: '路徑', ru: 'Путь' },
  },
})
