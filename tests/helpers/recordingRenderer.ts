/*
 * Keeps a list of drawing calls in the order they arrive and answers each with a geometry that
 * carries its own operation, arguments and children. As these geometries are passed back into
 * later calls, an entry such as a transform leads down to what it was made from. Extracts and
 * merged extracts are kept by id in two maps and leave no entry in the list.
 */
import type { EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'

export interface Recorded extends RenderGeometry {
  op: string
  args: any[]
  children: Recorded[]
}

export const renderOptions: RenderOptions = { width: 1000, height: 800, scale: 1, precisionLevel: 0 }

/** A renderer that writes down what an entity draws, so that drawing is tested without a canvas. */
export function recordingRenderer(): EntityRenderer & { calls: Recorded[]; ops(): string[] } {
  const calls: Recorded[] = []
  const extracts = new Map<string, RenderGeometry[]>()
  const merged = new Map<string, RenderGeometry[]>()
  const record = (op: string, args: any[], children: RenderGeometry[] = []): Recorded => {
    // The id is taken from the length of the list before the push, so the first geometry is g1 and
    // the third g3.
    const geometry = { id: `g${calls.length + 1}`, op, args, children: children as Recorded[] }
    calls.push(geometry)
    return geometry
  }
  const plain = [
    'drawPoint',
    'drawPoints',
    'drawPolyline',
    'drawMeshPoints',
    'drawHatchPattern',
    'drawLetters',
    'drawImage',
    'drawRay',
    'drawXLine',
    'drawIconGeometry',
    'newBlockGeometry',
  ] as const
  const simple = Object.fromEntries(plain.map((op) => [op, (...args: any[]) => record(op, args)])) as unknown as Pick<
    EntityRenderer,
    (typeof plain)[number]
  >
  return {
    ...simple,
    calls,
    ops: () => calls.map((c) => c.op),
    backgroundColor: '#000000',
    // Each run gets an entry of its own under drawPoints: two runs add two entries, and ops()
    // doesn't show drawLines.
    drawLines: (runs, style) => runs.map((run) => record('drawPoints', [run, style])),
    drawSubGeometries: (list, ...rest) => record('drawSubGeometries', rest, list),
    setGeometryMask: (geometry, ...rest) => record('setGeometryMask', rest, [geometry]),
    transformGeometry: (geometry, ...rest) => record('transformGeometry', rest, [geometry]),
    useGeometry: (geometry, ...rest) => record('useGeometry', rest, [geometry]),
    getExtract: (id) => extracts.get(id) ?? [],
    setExtract: (id, list) => void extracts.set(id, list),
    // An id without merged geometries gives undefined here, whereas getExtract gives an empty
    // list.
    getMergedExtract: (id) => merged.get(id),
    setMergedGeosExtract: (id, list) => void merged.set(id, list),
    destroyExtract: (id) => {
      extracts.delete(id)
      merged.delete(id)
    },
    clearAllExtract: () => {
      extracts.clear()
      merged.clear()
    },
    transformColor: (color) => color,
  }
}
