/*
 * Finds and loads drawings that can be referred to, with the errors the user sees when that fails.
 * A name or id is first turned into an id, and the id is then loaded through the drawing's
 * reference manager and checked for cycles.
 */
import { UserError } from '#common/program/notify.ts'
import { ApiService } from '#database/api/apiService.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbExternalReferenceManager } from '#database/core/references/externalReferences.ts'

export const referencesOf = (drawing: DbDrawing): DbExternalReferenceManager | undefined =>
  drawing.externalReferenceManager as DbExternalReferenceManager | undefined

/** The drawings that the user may open, besides this one. */
export async function otherDrawings(drawing: DbDrawing): Promise<{ id: string; name: string }[]> {
  const all = await ApiService.instance.getDrawings()
  // A drawing without a name gets an empty string, so callers can compare and join names without a
  // null check.
  return all.filter(({ id }) => id !== drawing.id).map(({ id, name }) => ({ id, name: String(name ?? '') }))
}

export async function findDrawing(drawing: DbDrawing, name: string): Promise<string> {
  // Names match regardless of case and of blanks around the typed text, so " site " finds "Site".
  // An id has to match exactly, and of several equal names the first listed wins.
  const wanted = name.trim().toLowerCase()
  const found = (await otherDrawings(drawing)).find((other) => other.name.toLowerCase() === wanted || other.id === name)
  if (!found) throw new UserError('tips.reference.unknown', { name })
  return found.id
}

/** Reads a drawing that is to be shown in this one. None may show itself, however deep. */
export async function loadReferenced(drawing: DbDrawing, drawingId: string): Promise<DbDrawing> {
  const manager = referencesOf(drawing)
  if (drawingId === drawing.id) throw new UserError('tips.reference.itself')
  // The manager loads by reference entities, so a temporary one stands for the reference that is
  // not placed yet.
  const sample = drawing.createTempEntity('externalReference', { extractId: drawingId })
  await manager?.loadData([sample])
  const shown = manager?.externalReferenceDrawing.get(drawingId)
  if (!manager || !shown) throw new UserError('tips.reference.unreadable')
  // Starts at the loaded drawing and follows its references. If any drawing reached this way
  // refers to the current one, placing it would close a circle.
  const reached = manager.getAllrefDrawings(new Map([[drawingId, shown]])).values()
  for (const inner of reached)
    if (
      referencesOf(inner)
        ?.getExternalReferences()
        .some(({ attrs }) => attrs.extractId === drawing.id)
    )
      throw new UserError('tips.reference.itself')
  return shown
}
