/*
 * Tells which drawings refer to a source and to which version of it, and reads single properties
 * of a drawing's record. References come as counted entries of drawing and target, and names are
 * added only for drawings that the account may open.
 */
import { type ReferringDrawing, referenceEndpoints } from '#common/protocol/references.ts'
import { References } from '../references.ts'
import { asText, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'
import { inSlices } from '../slices.ts'

export default routes({
  endpoints: referenceEndpoints,
  handlers: ({ db, drawings }) => {
    const references = new References(db, drawings)
    const nameOf = db.prepare<[number], string>('SELECT name FROM listed WHERE holder = ?').pluck()
    return {
      referring: async ({ drawing, user }) => {
        const source = references.sourceOf(drawing)
        const latest = references.latestOf(source)
        const all = references.to(source)
        const named = new Map<string, ReferringDrawing>()
        // Each referring drawing is looked up once, however many entries it has.
        await inSlices(new Set(all.map(({ drawingId }) => drawingId)), (drawingId) => {
          const other = drawings.find(drawingId)
          const isOpen = other && drawings.access(user, other)
          // A drawing that the account may not open stays in the lists as an empty object, so
          // their lengths remain right.
          named.set(drawingId, isOpen ? { drawingId, name: nameOf.get(other.key) ?? '' } : {})
        })
        // An entry for an older version with count 3 becomes three elements in the answer.
        const older = all.filter(({ target }) => target !== latest)
        const showing = new Set(all.filter(({ target }) => target === drawing.id).map(({ drawingId }) => drawingId))
        return {
          totalRefCount: all.reduce((sum, { count }) => sum + count, 0),
          notLatestVersionReferences: older.flatMap(({ drawingId, count }) =>
            Array<ReferringDrawing>(count).fill(named.get(drawingId) ?? {}),
          ),
          shownIn: [...showing].map((drawingId) => named.get(drawingId) ?? {}),
        }
      },
      referenced: ({ drawing }) => ({ id: drawing.id, referenceName: asText(drawings.recordOf(drawing).name ?? '') }),
      drawingAttr: ({ drawing, path }) => {
        // Only the record's own properties are found, and plain values such as text count as not
        // found.
        const value = Object.entries(drawings.recordOf(drawing)).find(([name]) => name === path.name)?.[1]
        if (typeof value !== 'object' || value === null) throw new Refusal('NOT_FOUND')
        return value as Record<string, unknown>
      },
    }
  },
})
