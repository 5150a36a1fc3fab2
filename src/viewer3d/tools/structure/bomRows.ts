import type { TreeNode } from '../../viewer/structureStore.ts'

export type TableType = 'Level' | 'Summary'
export type BomNode = Pick<TreeNode, 'id' | 'name' | 'type' | 'refName' | 'checked'> & {
  subShapes: readonly BomNode[]
}
/** A row of the sheet by the names of its columns. */
export type BomRow = Record<string, string | number>

/** What repeats a part has more text behind a ";". */
const baseOf = ({ id }: BomNode) => id.split(';', 1)[0]
const isCopy = ({ type, refName }: BomNode) => type === 'tSolid' && Boolean(refName)

interface Entry {
  node: BomNode
  base: string
  level: number
  siblings: readonly BomNode[]
}

/** The ticked nodes of the tree: all that an assembly consists of, and then what each of these holds. */
function entriesOf(siblings: readonly BomNode[], level = 0): Entry[] {
  const ticked = siblings.filter(({ checked }) => checked)
  return [
    ...ticked.map((node) => ({ node, base: baseOf(node), level, siblings })),
    ...ticked.flatMap((node) => entriesOf(node.subShapes, level + 1)),
  ]
}

/**
 * The parts list. "Level" follows the tree: parts that stand together and are the same share a row. "Summary" has one
 * row for each part.
 */
export function bomRows(nodes: readonly BomNode[], tableType: TableType): BomRow[] {
  const entries = entriesOf(nodes)
  const counts = new Map<string, number>()
  const count = (key: string) => counts.set(key, (counts.get(key) ?? 0) + 1)
  const originals = new Set<string>()
  for (const { node, base, level } of entries) {
    count(base)
    count(`${level} ${base}`)
    if (!isCopy(node)) originals.add(base)
  }
  const told = new Map<unknown, Set<string>>()
  const isFirst = (place: unknown, base: string) => {
    const known = told.get(place) ?? new Set()
    if (known.has(base)) return false
    told.set(place, known.add(base))
    return true
  }
  const rows = entries.filter(({ node, base, siblings }) => {
    if (tableType === 'Summary') return isFirst(nodes, base)
    // A copy is counted with its original, unless that one isn't in the list.
    return !(isCopy(node) && originals.has(base)) && isFirst(siblings, base)
  })
  return rows.map(({ node: { name }, base, level }, i): BomRow => {
    const total = counts.get(base) ?? 0
    if (tableType === 'Summary') return { 序号: i + 1, 名称: name, 总数量: total }
    return { 序号: i + 1, 级别: level, 名称: name, 本级别数量: counts.get(`${level} ${base}`) ?? 0, 总数量: total }
  })
}
