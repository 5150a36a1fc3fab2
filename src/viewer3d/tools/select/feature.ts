/*
 * Registers the tool that switches picking of faces, edges and points, with one toolbar entry for
 * each. SelectJig does the switching, and the entries read their state back through isPicked.
 */
import { JIGID } from '../../model/ids.ts'
import { type ToolBarSubItem, toolFeature } from '../../viewer/feature.ts'
import type { Capture } from '../../viewer/picking/selectModelHelper.ts'
import { isPicked, SelectJig } from './selectJig.ts'

/**
 * The id is both the key in Capture and the end of the text key, so a new entry also needs its
 * message below.
 */
const item = (id: keyof Capture, order: number): ToolBarSubItem => ({
  id,
  order,
  message: `viewer3d.select.${id}`,
  // On until something is switched, as isPicked takes everything for pickable while no capture is
  // set.
  isOn: (view) => isPicked(view, id),
})

export default toolFeature({
  tools: { [JIGID.SELECT]: SelectJig },
  toolbar: {
    select: {
      id: JIGID.SELECT,
      message: 'viewer3d.select',
      icon: 'M10 20H4v-6M4 10V4h6M14 4h6v6M12 11l9 3.5-4 1.5-1.5 4z',
      order: 50,
      func: [item('face', 1), item('edge', 2), item('point', 3)],
      needsFaces: true,
    },
  },
  messages: {
    'viewer3d.select': { en: 'What can be picked', cn: '可拾取对象', tw: '可拾取物件', ru: 'Что выбирается' },
    'viewer3d.select.face': { en: 'Faces', cn: '面', tw: '面', ru: 'Грани' },
    'viewer3d.select.edge': { en: 'Edges', cn: '边', tw: '邊', ru: 'Рёбра' },
    'viewer3d.select.point': { en: 'Points', cn: '点', tw: '點', ru: 'Точки' },
  },
})
