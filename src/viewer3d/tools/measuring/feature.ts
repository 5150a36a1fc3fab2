/*
 * Plugs measuring into the viewer: it offers the jig, a store built for the view, a toolbar button
 * and the messages, and merges the store's type into the viewer's `ToolStores`.
 */
import { JIGID } from '../../model/ids.ts'
import { toolFeature } from '../../viewer/feature.ts'
import { MeasureJig } from './measureJig.ts'
import { MeasureStore } from './measureStore.ts'
import { measureMessages } from './messages.ts'

declare module '#viewer3d/viewer/feature.ts' {
  interface ToolStores {
    measureStore: MeasureStore
  }
}

export default toolFeature({
  tools: { [JIGID.MEASURE]: MeasureJig },
  stores: { measureStore: (view) => new MeasureStore(view) },
  // Ends the listeners that the store sets up when it is built.
  mount: (view) => () => view.measureStore.dispose(),
  toolbar: {
    measure: {
      id: JIGID.MEASURE,
      message: 'viewer3d.measure',
      icon: 'M3 16.5 16.5 3 21 7.5 7.5 21zM7 12.5l2 2M10 9.5l3 3M13 6.5l2 2',
      order: 20,
      needsFaces: true,
    },
  },
  messages: measureMessages,
})
