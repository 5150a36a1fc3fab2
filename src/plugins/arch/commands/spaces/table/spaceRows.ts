/*
 * Turns rooms into the text rows of an area table, together with the cell ranges to merge. Each
 * room is first joined with its storey and suite, then the list is sorted so that rooms of one
 * group stand together. The merging relies on that order, as it compares neighbouring rows only.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { CellRange } from '#database/entities/table/records.ts'
import { type DbRoom, oncePerSpace } from '../../../objects/spaces/room.ts'
import { inSquareMetres } from '../../../shared/units.ts'
import { floorsOf, suitesOf } from '../groups/groupRecords.ts'

export interface SpaceTable {
  rows: string[][]
  merged: CellRange[]
}

interface Texts {
  headings: Record<'floor' | 'suite' | 'number' | 'room' | 'area', string>
  total: string
}

/**
 * Compares digits as numbers, so that room 2 comes before room 10.
 */
const inOrder = new Intl.Collator(undefined, { numeric: true })

/** Rooms with their areas, below each other by storey and suite, whose names stand once for all their rooms. */
export function spaceRows(drawing: DbDrawing, rooms: readonly DbRoom[], { headings, total }: Texts): SpaceTable {
  const [floors, suites] = [floorsOf(drawing), suitesOf(drawing)]
  const listed = rooms
    .map((room) => {
      const floor = floors.find((one) => one.getRooms().includes(room))
      const suite = suites.find((one) => one.getRooms().includes(room))
      const { name = '', number = '', area } = room.customedProps
      // Rooms without a storey go to the end.
      const order = floor?.customedProps.floorNum ?? Number.POSITIVE_INFINITY
      return { order, floor, suite, name, number: String(number), area }
    })
    .sort(
      (a, b) =>
        (a.order === b.order ? 0 : a.order - b.order) ||
        inOrder.compare(a.floor?.customedProps.name ?? '', b.floor?.customedProps.name ?? '') ||
        Number(!a.suite) - Number(!b.suite) ||
        inOrder.compare(a.suite?.customedProps.name ?? '', b.suite?.customedProps.name ?? '') ||
        inOrder.compare(`${a.number} ${a.name}`, `${b.number} ${b.name}`),
    )
  // A column for storeys or suites appears only if at least one listed room has one.
  const groups = (['floor', 'suite'] as const).filter((key) => listed.some((row) => row[key]))
  const merged: CellRange[] = []
  const rows = listed.map((row, r) => {
    const names = groups.map((key, col) => {
      // The columns to the left must agree too, so a merged suite cell can't reach across two
      // storeys. Before the first row and after the last, other is undefined and ends the run.
      const isSame = (other?: (typeof listed)[number]) =>
        other !== undefined && groups.slice(0, col + 1).every((one) => other[one] === row[one])
      if (isSame(listed[r - 1])) return ''
      // If rows 0 and 1 share a storey, last becomes 1 and the range runs from table row 1 to 2,
      // because row 0 holds the headings.
      let last = r
      while (isSame(listed[last + 1])) last++
      // The headings are above.
      if (last > r) merged.push({ topRow: r + 1, bottomRow: last + 1, leftCol: col, rightCol: col })
      return row[key]?.customedProps.name ?? ''
    })
    return [...names, row.number, row.name, inSquareMetres(drawing, row.area).toFixed(2)]
  })
  // What stands in the rows adds up, but for a space that has two names.
  const sum = oncePerSpace(rooms).reduce(
    (all, { customedProps }) => all + inSquareMetres(drawing, customedProps.area),
    0,
  )
  // With two rooms the headings are row 0, the rooms 1 and 2, and the total row 3. Its label spans
  // all columns but the last, which keeps the sum.
  const last = rows.length + 1
  merged.push({ topRow: last, bottomRow: last, leftCol: 0, rightCol: groups.length + 1 })
  return {
    rows: [
      [...groups, 'number' as const, 'room' as const, 'area' as const].map((key) => headings[key]),
      ...rows,
      [total, ...Array<string>(groups.length + 1).fill(''), sum.toFixed(2)],
    ],
    merged,
  }
}
