import type { Attrs, Model } from './record.ts'
import type { DataStore, ItemList } from './store.ts'

const MISSING: Record<ItemList, string> = {
  curve2d: '没有找到 curve2d 数据',
  curve3d: '没有找到 curve3d 数据',
  surface: '没有找到 surface 数据',
  topo: '没有找到 shape 数据',
}

/** The identifier of the record made for an item. One that the description doesn't have is left empty. */
function find(store: DataStore, list: ItemList, index: unknown): string | undefined {
  const record = typeof index === 'number' ? store.getItem(list, index) : undefined
  if (!record) console.error(MISSING[list])
  return record?.id
}

/** A copy in which some attributes name records in place of items. */
function linked(attrs: Attrs, store: DataStore, lists: Record<string, ItemList>): Attrs {
  const named = Object.entries(lists).filter(([name]) => attrs[name] != null)
  return { ...attrs, ...Object.fromEntries(named.map(([name, list]) => [name, find(store, list, attrs[name])])) }
}

const REPRESENTATION: Record<string, ItemList> = {
  curve3d: 'curve3d',
  curve2d: 'curve2d',
  curve2d1: 'curve2d',
  surface: 'surface',
  surface1: 'surface',
}

/** The attributes of the record for a shape. */
export function convertShape(item: Attrs, store: DataStore): Attrs {
  const attrs = { ...item }
  const { subShapes, subShapeOrients } = item as { subShapes?: unknown[]; subShapeOrients?: unknown[] }
  if (subShapeOrients?.some((orient) => orient === 'i' || orient === 'e')) {
    console.error('orient turn out to be internal or external')
  }
  if (item.type === 'vertex') return attrs
  attrs.subShapes = (subShapes ?? []).map((index) => find(store, 'topo', index))
  if (item.type === 'edge') {
    const geometry = (item.geometry as Attrs[] | undefined) ?? []
    attrs.geometry = geometry.map((entry) => linked(entry, store, REPRESENTATION))
  }
  return item.type === 'face' ? linked(attrs, store, { surface: 'surface' }) : attrs
}

/** Links curves and surfaces to those that they are made from, which may stand later in their list. */
export function linkBasis(record: Model, store: DataStore): void {
  const lists: Record<string, ItemList> = {
    basisCurve: record.isCurve2d() ? 'curve2d' : 'curve3d',
    basisSurface: 'surface',
  }
  for (const [name, list] of Object.entries(lists)) {
    const index = record.get(name)
    if (index != null) record.set(name, find(store, list, index))
  }
}
