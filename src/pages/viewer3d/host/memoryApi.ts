/*
 * Keeps reference objects and coordinate systems in two maps and answers in the `data.result` form
 * that callers of the viewer read. Nothing is stored beyond the object returned, and asking for an
 * archive is an error.
 */
import type { ReferenceCSData, ReferenceObjData } from '#common/protocol/models.ts'
import type { ViewerApi } from '#viewer3d/viewer/host.ts'

/** Answers like the server, for as long as the window is open. */
export function memoryApi(): ViewerApi {
  const answer = async (result: unknown) => ({ data: { result } }) as never
  // Called once for each kind of record, so each has its own map and its own count of ids.
  const keep = <T extends { id?: string }>() => {
    const records = new Map<string, T>()
    let count = 0
    return {
      get: () => answer([...records.values()]),
      add(record: T) {
        const id = String(++count)
        // The new id comes last and so wins over one the record brought along.
        records.set(id, { ...record, id })
        return answer(id)
      },
      update(record: T) {
        records.set(record.id ?? '', record)
        return answer(true)
      },
      del: (id: string) => answer(records.delete(id)),
    }
  }
  const objects = keep<ReferenceObjData>()
  const systems = keep<ReferenceCSData>()
  return {
    getBin: async (name) => {
      throw new Error(`There is no archive "${name}"`)
    },
    getReferenceObjData: objects.get,
    addReferenceObjData: objects.add,
    updateReferenceObjData: objects.update,
    delReferenceObjData: objects.del,
    getReferenceCSData: systems.get,
    addReferenceCSData: systems.add,
    updateReferenceCSData: systems.update,
    delReferenceCSData: systems.del,
  }
}
