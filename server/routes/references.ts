import { type ReferringDrawing, referenceEndpoints } from '#common/protocol/references.ts'
import { References } from '../references.ts'
import { Refusal } from '../refusal.ts'
import { routes } from '../route.ts'

export default routes({
  endpoints: referenceEndpoints,
  handlers: ({ db, drawings }) => {
    const references = new References(db, drawings)
    return {
      referring: ({ drawing, user }) => {
        const source = references.sourceOf(drawing)
        const latest = references.latestOf(source)
        const all = references.to(source)
        const named = (drawingId: string): ReferringDrawing => {
          const other = drawings.find(drawingId)
          if (!other || !drawings.access(user, other)) return {}
          return { drawingId, name: String(drawings.recordOf(other).name ?? '') }
        }
        const older = all.filter(({ target }) => target !== latest)
        const showing = new Set(all.filter(({ target }) => target === drawing.id).map(({ drawingId }) => drawingId))
        return {
          totalRefCount: all.length,
          notLatestVersionReferences: older.map(({ drawingId }) => named(drawingId)),
          shownIn: [...showing].map(named),
        }
      },
      referenced: ({ drawing }) => ({ id: drawing.id, referenceName: String(drawings.recordOf(drawing).name ?? '') }),
      drawingAttr: ({ drawing, path }) => {
        const value = Object.entries(drawings.recordOf(drawing)).find(([name]) => name === path.name)?.[1]
        if (typeof value !== 'object' || value === null) throw new Refusal('NOT_FOUND')
        return value as Record<string, unknown>
      },
    }
  },
})
