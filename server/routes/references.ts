import { type ReferringDrawing, referenceEndpoints } from '#common/protocol/references.ts'
import { References } from '../references.ts'
import { asText, Refusal } from '../refusal.ts'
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
          return { drawingId, name: asText(drawings.recordOf(other).name ?? '') }
        }
        const older = all.filter(({ target }) => target !== latest)
        const showing = new Set(all.filter(({ target }) => target === drawing.id).map(({ drawingId }) => drawingId))
        return {
          totalRefCount: all.reduce((sum, { count }) => sum + count, 0),
          notLatestVersionReferences: older.flatMap(({ drawingId, count }) => Array(count).fill(named(drawingId))),
          shownIn: [...showing].map(named),
        }
      },
      referenced: ({ drawing }) => ({ id: drawing.id, referenceName: asText(drawings.recordOf(drawing).name ?? '') }),
      drawingAttr: ({ drawing, path }) => {
        const value = Object.entries(drawings.recordOf(drawing)).find(([name]) => name === path.name)?.[1]
        if (typeof value !== 'object' || value === null) throw new Refusal('NOT_FOUND')
        return value as Record<string, unknown>
      },
    }
  },
})
