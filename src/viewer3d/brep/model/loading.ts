import type { SolidTriangulation, TopologyData } from '#common/protocol/solids.ts'
import type { AdjoinStore } from './adjoin.ts'
import { convertShape, linkBasis } from './converters.ts'
import { setCurrentStore } from './current.ts'
import { adjustWireSort, edgeDirection, faceDirection } from './directions.ts'
import { kinds } from './kinds.ts'
import { TCompound, TCompSolid, TEdge, TSolid } from './shapes.ts'
import { DataStore } from './store.ts'
import { initSolidTriPoints } from './triangles.ts'
import { TFace } from './face.ts'

export interface BrepModel {
  /** What holds the whole model. */
  compound: TCompound | TCompSolid
  store: DataStore
  adjoin: AdjoinStore
}

/** Makes a model of what a server describes. An unknown kind of item throws, and the last model stays in force. */
export function loadBrepModel(
  topology: TopologyData,
  triangulations: Readonly<Record<string, SolidTriangulation>>,
): BrepModel {
  const store = new DataStore(Object.values(kinds))
  const { adjoin } = store
  const compound = createTopo(topology, store)
  for (const solid of store.getAllOf(TSolid)) {
    const id = solid.get('id')
    if (Object.hasOwn(triangulations, id)) initSolidTriPoints(solid, triangulations[id])
  }
  const faces = store.getAllOf(TFace)
  adjoin.fill(faces)
  adjustWireSort(faces)
  faceDirection(faces)
  for (const edge of store.getAllOf(TEdge)) {
    try {
      edgeDirection(edge)
    } catch (error) {
      // A curve that can't be evaluated costs its edge the kind, not the user the model.
      console.error(`Edge ${edge.id} is damaged`, error)
    }
  }
  setCurrentStore(store)
  return { compound, store, adjoin }
}

/** Makes a record of each item, and returns the last compound of solids. */
export function createTopo(topology: TopologyData, store: DataStore): TCompound | TCompSolid {
  const { curve2ds, curve3ds, surfaces, shapes } = topology
  const geometry = { curve2d: curve2ds, curve3d: curve3ds, surface: surfaces } as const
  const lists = Object.entries(geometry) as [keyof typeof geometry, typeof curve2ds][]
  const made = lists.flatMap(([list, items]) =>
    items.flatMap((item) =>
      store.hasItem(list, item.index) ? [] : store.createItem(list, item.index, item.type, { ...item }),
    ),
  )
  for (const record of made) linkBasis(record, store)

  let result: TCompound | TCompSolid | undefined
  for (const item of shapes) {
    if (store.hasItem('topo', item.index)) continue
    if (item.type === 'vertex' && !item.pnt) {
      console.error(`Vertex ${item.id ?? item.index} lies nowhere`)
      continue
    }
    const typeName = `t${item.type.charAt(0).toUpperCase()}${item.type.slice(1)}`
    const shape = store.createItem('topo', item.index, typeName, convertShape(item, store))
    const holds = shape instanceof TCompound || shape instanceof TCompSolid
    if (holds && (shape.getMaxSolid()?.getSize() ?? 0) > 0) result = shape
  }
  return result ?? store.create<TCompound>('tCompound')
}
