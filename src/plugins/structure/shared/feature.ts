/*
 * Registers what fields of the kind 'layers' need: their component, loaded by a dynamic import,
 * the icon of the pick button, and the texts of both buttons and of the picking stage in four
 * languages.
 */
import { feature } from '#common/feature.ts'

export default feature({
  panels: { 'field.layers': () => import('./LayersField.tsx') },
  icons: { 'structure.pick': 'M12 4 4 8l8 4 8-4zM4 12l6 3M4 16l6 3M14 13l7 2.5-3 1.5-1.5 3z' },
  messages: {
    'structure.pickLayers': {
      en: 'Click on objects to add their layers; with Shift a click takes a layer out again',
      cn: '点选图元以添加其图层，按住 Shift 点选可取消该图层',
      tw: '點選圖元以新增其圖層，按住 Shift 點選可取消該圖層',
      ru: 'Щёлкайте по объектам, чтобы добавить их слои; щелчок с Shift убирает слой',
    },
    'structure.layers.pick': {
      en: 'Pick layers in the drawing',
      cn: '在图中拾取图层',
      tw: '在圖中拾取圖層',
      ru: 'Указать слои на чертеже',
    },
    'structure.calculationBook.clear': { en: 'Clear', cn: '清空', tw: '清空', ru: 'Очистить' },
  },
})
