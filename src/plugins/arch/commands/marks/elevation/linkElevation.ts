import type { ElevationRow } from '../../../objects/annotation/elevation/values.ts'
import { type Heights, linkHeights } from './absolute.ts'
import { type Storeys, withoutElevations } from './elevationRows.ts'
import { styleOf } from './elevationStyle.ts'

type Known = Heights & Storeys & { type: Parameters<typeof styleOf>[0] }

/** What a changed value makes of the others in the panel. */
export function linkElevation(known: Known, field: string, value: unknown): Partial<Known> & { align?: boolean } {
  const { rows, manualInput, type } = known
  const change = linkHeights(known, field, value) ?? { [field]: value }
  switch (field) {
    case 'rows': {
      const written = value as readonly ElevationRow[]
      const floors = written.length
      // Measured ones would be those of the place where the pointer was.
      if (!manualInput) return { rows: withoutElevations(written), floors }
      return { rows: written, floors, ...linkHeights(known, 'elevation', written.at(-1)?.elevation ?? '') }
    }
    case 'floors':
    case 'floorNumStyle':
    case 'startFloorNum':
      return { ...change, rows: [] }
    case 'elevation':
    case 'absoluteElevation':
    case 'conversionRelationship':
    case 'floorHeight':
      return { ...change, rows: withoutElevations(rows) }
    case 'type': {
      const isLeavingArch = styleOf(type).name === 'arch' && styleOf(value as typeof type).name === 'general'
      return { ...change, ...(isLeavingArch && { align: false }) }
    }
    default:
      return change
  }
}
