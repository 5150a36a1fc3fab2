/*
 * Registers the reference tools with the viewer: their jigs, the store they share, their toolbar
 * entries and their messages. On mount the store is tied to the scene, so that its objects can be
 * found by key and the controls take their pivot from it. Loading waits for afterInitModel; later
 * the host's notice of changed references refreshes the store. The function that mount returns
 * undoes what was added to its disposers, the store included.
 */
import { Disposers } from '#common/disposers.ts'
import { JIGID, REFERENCEFUNCID } from '../../model/ids.ts'
import { type ToolBarSubItem, toolFeature } from '../../viewer/feature.ts'
import { ReferenceCSManageJig, ReferenceObjManageJig } from './manageJig.ts'
import { referenceMessages } from './messages.ts'
import { ReferenceCSJig } from './referenceCSJig.ts'
import { ReferenceJig } from './referenceJig.ts'
import { ReferenceObjJig } from './referenceObjJig.ts'
import { ReferenceObjStore } from './referenceObjStore.ts'
import { WCS } from '../../model/ids.ts'

/**
 * Adds the store to the viewer's own type, so the name here must match the key under stores below.
 */
declare module '#viewer3d/viewer/feature.ts' {
  interface ToolStores {
    referenceObjStore: ReferenceObjStore
  }
}

const item = (id: string, order: number): ToolBarSubItem => ({ id, order, message: `viewer3d.reference.${id}` })

export default toolFeature({
  tools: {
    [JIGID.REFERNECE]: ReferenceJig,
    [JIGID.REFERNECEOBJ]: ReferenceObjJig,
    [JIGID.REFERNECEOBJMANAGE]: ReferenceObjManageJig,
    [JIGID.REFERNECECS]: ReferenceCSJig,
    [JIGID.REFERNECECSMANAGE]: ReferenceCSManageJig,
  },
  stores: { referenceObjStore: (view) => new ReferenceObjStore(view) },
  mount(view) {
    const { referenceObjStore: store, sceneView, isCompare } = view
    const find = (key: string) => store.findObject(key)
    sceneView.meshFinders.add(find)
    // Read from the store at each call, so the pivot follows a change of the current coordinate
    // system.
    sceneView.controls.getPivot = () => store.getCurrentCSPos
    const disposers = new Disposers().add(() => store.dispose())
    disposers.add(
      view.events.on('afterInitModel', () => {
        if (isCompare) store.loadCompareWCS()
        else void store.load()
      }),
    )
    disposers.add(
      view.events.on('executeAdjustWCS', () => {
        const world = store.systems.map.get(WCS)?.object
        // Copies the turn as it is at this event; turning the object later has no effect until the
        // event comes again.
        if (world) sceneView.worldTurn.copy(world.quaternion)
      }),
    )
    if (isCompare) disposers.add(view.viewerStore.compareOffset.changed.addEventListener(() => store.followModels()))
    // A host may lack this hook, or return nothing to end it with.
    const end = view.host.onReferencesChanged?.(() => void store.refresh())
    if (end) disposers.add(end)
    return () => disposers.clear()
  },
  toolbar: {
    coordinateSystem: {
      id: JIGID.REFERNECE,
      message: 'viewer3d.reference',
      icon: 'M5 19V5M5 19h14M5 19l9-9M3 7l2-2.5L7 7M17 17l2.5 2-2.5 2M16.5 7.5v.01',
      order: 50,
      func: [
        item(REFERENCEFUNCID.CREATEREFERENCE, 1),
        item(REFERENCEFUNCID.MANEGEREFERENCE, 2),
        item(REFERENCEFUNCID.CREATECS, 3),
        item(REFERENCEFUNCID.MANAGECS, 4),
      ],
      needsFaces: true,
    },
  },
  messages: referenceMessages,
})
