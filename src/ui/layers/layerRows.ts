import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import type { DbLayerGroup } from '#database/core/tables/layerGroup.ts'
import { groupsOf, idsOf, isForeign } from './layerChanges.ts'

/** What the table of layers shows. Rows are found by the client identifiers of their objects, which never change. */
export interface LayerRow {
  key: string
  layer?: DbLayer
  group?: DbLayerGroup
  /** Inside a group that is shown above it. */
  isChildren?: boolean
}

export interface TableState {
  /** "all", "used", "non-ref", "ref", the identifier of a referenced drawing, or the key of a group. */
  filterKey: string
  /** Layers of referenced drawings aren't listed. */
  isOwnOnly?: boolean
  /** Shows what the filter leaves out. */
  isReverse: boolean
  search: string
  /** Groups whose layers are shown, by key. */
  expanded: ReadonlySet<string>
}

const order = new Intl.Collator('zh', { numeric: true })
const byName = (a: { attrs: { name: string } }, b: { attrs: { name: string } }) =>
  order.compare(a.attrs.name, b.attrs.name)

/** The drawing's own layers come first, then those of references. */
export function layersSort(drawing: DbDrawing): DbLayer[] {
  const sorted = [...drawing.layers].sort(byName)
  return [
    ...sorted.filter((layer) => !isForeign(layer, drawing)),
    ...sorted.filter((layer) => isForeign(layer, drawing)),
  ]
}

export const filterLayerGroups = (drawing: DbDrawing): DbLayerGroup[] => [...groupsOf(drawing)].sort(byName)

const isOwnFilter = (key: string) => key === 'all' || key === 'used' || key === 'non-ref'

function filterOf(drawing: DbDrawing, groups: readonly DbLayerGroup[], key: string): (layer: DbLayer) => boolean {
  if (key === 'all' || key === 'used') return () => true
  if (key === 'non-ref') return (layer) => !isForeign(layer, drawing)
  if (key === 'ref') return (layer) => isForeign(layer, drawing)
  const group = groups.find(({ cid }) => cid === key)
  if (!group) return ({ attrs }) => attrs.parent_id === key
  const ids = new Set(idsOf(group))
  return ({ selId }) => ids.has(selId)
}

const nameLength = ({ layer, group }: LayerRow) => (layer ?? group)?.attrs.name.length ?? 0

/** The rows from top to bottom: groups with their layers, then the other layers; while one searches the closest first. */
export function loadGroup(drawing: DbDrawing, state: TableState): LayerRow[] {
  const { filterKey, isReverse, expanded } = state
  const search = state.search.trim().toLowerCase()
  const groups = filterLayerGroups(drawing)
  const isIn = filterOf(drawing, groups, filterKey)
  const layers = layersSort(drawing).filter(
    (layer) => isIn(layer) !== isReverse && !(state.isOwnOnly && isForeign(layer, drawing)),
  )
  const isFound = ({ attrs }: { attrs: { name: string } }) => attrs.name.toLowerCase().includes(search)
  const isOfGroup = groups.some(({ cid }) => cid === filterKey)
  /** Those of a group that the table shows under it. */
  const nested = new Set<DbLayer>()

  const groupRows = (isOfGroup ? [] : groups).flatMap((group): LayerRow[][] => {
    const ids = new Set(idsOf(group))
    const children = layers.filter(({ selId }) => ids.has(selId))
    const isShown = children.length > 0 || (!ids.size && isOwnFilter(filterKey) !== isReverse)
    if (!isShown || !isFound(group)) return []
    const isOpen = expanded.has(group.cid)
    if (isOpen || !search) for (const layer of children) nested.add(layer)
    const rows = children.map((layer) => ({ key: `${group.cid}/${layer.cid}`, layer, isChildren: true }))
    return [[{ key: group.cid, group }, ...(isOpen ? rows : [])]]
  })
  const others = layers
    .filter((layer) => !nested.has(layer) && isFound(layer))
    .map((layer): LayerRow[] => [{ key: layer.cid, layer }])
  const all = [...groupRows, ...others]
  return (search ? all.sort(([a], [b]) => nameLength(a) - nameLength(b)) : all).flat()
}

/** With the group of the current layer, so that this one is in view. */
export function withCurrentGroup(drawing: DbDrawing, expanded: ReadonlySet<string>): ReadonlySet<string> {
  const current = drawing.currentLayer?.selId
  const holders = current ? groupsOf(drawing).filter((group) => idsOf(group).includes(current)) : []
  return new Set([...expanded, ...holders.map(({ cid }) => cid)])
}

/** What is ticked, and where the last click was. */
export interface Choice {
  /** Client identifiers of layers and groups. */
  checked: ReadonlySet<string>
  /** Key of a row. */
  last?: string
}

export const cidOf = ({ layer, group }: LayerRow): string => (layer ?? group)?.cid ?? ''

/** The layers of a ticked group are ticked with it. */
const withLayers = (row: LayerRow, layers: readonly DbLayer[]): string[] => {
  const ids = row.group && new Set(idsOf(row.group))
  return [cidOf(row), ...(ids ? layers.filter(({ selId }) => ids.has(selId)).map(({ cid }) => cid) : [])]
}

/** The tick box of a row. */
export function handleSelect(row: LayerRow, layers: readonly DbLayer[], { checked }: Choice): Choice {
  const next = new Set(checked)
  const isOn = !checked.has(cidOf(row))
  for (const cid of withLayers(row, layers))
    if (isOn) next.add(cid)
    else next.delete(cid)
  return { checked: next, last: row.key }
}

/** The tick box above the rows: everything that the filter and the search leave, or nothing at all. */
export const handleSelectAll = (isOn: boolean, rows: readonly LayerRow[], layers: readonly DbLayer[]): Choice => ({
  checked: new Set(isOn ? rows.flatMap((row) => withLayers(row, layers)) : []),
})

interface RowClick {
  ctrlKey?: boolean
  metaKey?: boolean
  shiftKey?: boolean
  /** In one of the columns that say which layer it is. The others change what is ticked. */
  isName: boolean
}

/** A click beside the tick boxes. */
export function handleRow(
  row: LayerRow,
  rows: readonly LayerRow[],
  click: RowClick,
  { checked, last }: Choice,
): Choice {
  const cid = cidOf(row)
  if (click.ctrlKey || click.metaKey) {
    const next = new Set(checked)
    if (!next.delete(cid)) next.add(cid)
    return { checked: next, last: row.key }
  }
  const from = click.shiftKey ? rows.findIndex(({ key }) => key === last) : -1
  if (from >= 0) {
    const to = rows.findIndex(({ key }) => key === row.key)
    const between = rows.slice(Math.min(from, to), Math.max(from, to) + 1)
    return { checked: new Set([...checked, ...between.map(cidOf)]), last: row.key }
  }
  return { checked: click.isName || !checked.has(cid) ? new Set([cid]) : checked, last: row.key }
}
