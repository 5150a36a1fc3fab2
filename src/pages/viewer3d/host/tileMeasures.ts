import { unzipSync } from 'fflate'
import type { MeasureData, StructureNode } from '#common/protocol/models.ts'
import type { SolidModel } from '#common/protocol/solids.ts'
import { solidContent } from '#viewer3d/model/solidContent.ts'
import { cloneMeasureData } from '#viewer3d/viewer/loading/archives.ts'
import { matrixOf } from '#viewer3d/viewer/loading/loadData.ts'

/** Each form is described once in the archive; its measures are those of every part that shows it. */
export function tileMeasures(structure: StructureNode, archive: ArrayBuffer): Record<string, MeasureData> {
  const entries = unzipSync(new Uint8Array(archive))
  const places = new Map<string, { id: string; matrix: ReturnType<typeof matrixOf> }[]>()
  const visit = ({ id, matrix, references, subShapes = [] }: StructureNode) => {
    const form = references?.[0].replace(/\.stp$/, '')
    const known = places.get(form ?? '')
    if (known) known.push({ id, matrix: matrixOf(matrix) })
    else if (form) places.set(form, [{ id, matrix: matrixOf(matrix) }])
    subShapes.forEach(visit)
  }
  visit(structure)
  const measures = new Map<string, MeasureData>()
  for (const [form, placements] of places) {
    const entry = entries[`${form}.json`]
    if (!entry) continue
    const {
      faces = [],
      edges = [],
      solids = [],
    } = solidContent(JSON.parse(new TextDecoder().decode(entry)) as SolidModel)
    const records = Object.fromEntries(
      [...faces, ...edges, ...solids].map((record) => [record.occId ?? record.solidId, record]),
    )
    cloneMeasureData(records, placements, measures)
  }
  return Object.fromEntries(measures)
}
