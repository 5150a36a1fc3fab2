import { type Unzipped, unzip } from 'fflate'
import type { Matrix4 } from 'three'
import type { MeasureData, SplitFile } from '#common/protocol/models.ts'
import { unpackModel } from '#common/protocol/packedModels.ts'
import type { SolidTriangulation } from '#common/protocol/solids.ts'
import { MeshData, type StructureMeshData } from '../../model/meshData.ts'
import { createMeshes, createRefMesh, type PickNumbers } from './loadData.ts'
import { placedKey, placeMeasure } from './placeMeasure.ts'

/** Where a part file is shown. */
export interface Placement {
  matrix: Matrix4
  /** The part that shows it. */
  id: string
}

type Archived = Pick<StructureMeshData, 'zip' | 'levelData'>

interface Reading {
  getBin(name: string): Promise<ArrayBuffer>
  /** Percent; 0 at the end. */
  setFileProgress?(percent: number): void
}

/** For each part file the parts that show it. Parts without a place, and files that the model doesn't name, are left out. */
export function calculateSplitInfo(
  parts: Iterable<MeshData>,
  splitFiles: Readonly<Record<string, SplitFile>> = {},
): Map<string, Placement[]> {
  const info = new Map<string, Placement[]>()
  for (const { id, matrix, references } of parts) {
    const file = references?.[0]
    if (file === undefined || !Object.hasOwn(splitFiles, file)) continue
    const known = info.get(file)
    if (known) known.push({ matrix, id })
    else info.set(file, [{ matrix, id }])
  }
  return info
}

const unpack = (bytes: ArrayBuffer) =>
  new Promise<Unzipped>((resolve, reject) =>
    unzip(new Uint8Array(bytes), (error, entries) => (error ? reject(error) : resolve(entries))),
  )

/** "bolt.stp" and "bolt.stp-2" are both "bolt" in their archive. */
const baseOf = (file: string) => file.split('.stp', 1)[0]

/**
 * Goes through the archives of a model one after the other, and through the part files in each. An entry that an
 * archive lacks is passed over. Each reading counts for itself.
 */
async function readEntries(
  { zip = [], levelData = [] }: Archived,
  { getBin, setFileProgress }: Reading,
  ending: string,
  take: (file: string, entry: Uint8Array) => void,
): Promise<void> {
  const total = zip.reduce((sum, _, i) => sum + (levelData[i]?.length ?? 0), 0)
  let done = 0
  try {
    for (const [i, name] of zip.entries()) {
      const entries = await unpack(await getBin(name))
      for (const file of levelData[i] ?? []) {
        const entry = baseOf(file) + ending
        if (Object.hasOwn(entries, entry)) take(file, entries[entry])
        setFileProgress?.((++done * 100) / total)
      }
    }
  } finally {
    setFileProgress?.(0)
  }
}

/** Puts the measures of a part file to each place where it is shown. */
export function cloneMeasureData(
  records: Readonly<Record<string, MeasureData>>,
  placements: readonly Placement[],
  measures: Map<string, MeasureData>,
): void {
  for (const { matrix, id } of placements)
    for (const [key, record] of Object.entries(records))
      measures.set(placedKey(id, key, record), placeMeasure(record, matrix))
}

/** The measures of all part files. */
export async function loadMeasureData(
  structure: StructureMeshData,
  reading: Reading,
): Promise<Map<string, MeasureData>> {
  const placements = calculateSplitInfo(structure.meshDataMap.values(), structure.splitFiles)
  const measures = new Map<string, MeasureData>()
  await readEntries(structure, reading, '-measurement.json', (file, entry) => {
    const records = JSON.parse(new TextDecoder().decode(entry)) as Record<string, MeasureData>
    cloneMeasureData(records, placements.get(file) ?? [], measures)
  })
  return measures
}

/** Gives the parts their triangles, and tells which ones have them now. */
export async function loadSplitFiles(
  structure: StructureMeshData,
  reading: Reading & { numbers: PickNumbers; onParts(parts: readonly MeshData[]): void },
): Promise<void> {
  const placements = calculateSplitInfo(structure.meshDataMap.values(), structure.splitFiles)
  await readEntries(structure, reading, '-part.bin', (file, entry) => {
    const triangles = unpackModel<SolidTriangulation>(entry)
    const source = new MeshData(file, 0)
    createMeshes({ id: file, type: 'tSolid', ...triangles }, source, reading.numbers)
    const filled = (placements.get(file) ?? []).flatMap(({ id }) => structure.meshDataMap.get(id) ?? [])
    for (const part of filled) createRefMesh(source, part, reading.numbers)
    reading.onParts(filled)
  })
}
