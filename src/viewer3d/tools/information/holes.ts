import { Vector3 } from 'three'
import { FACE_KINDS } from '../../model/kinds.ts'
import type { SceneView } from '../../viewer/sceneView.ts'

/** Holes of one diameter and depth. */
export interface HoleRecord {
  faceIds: string[]
  /** Diameter, in millimetres like the depth. */
  aperture: number
  depth: number
  number: number
}

const CYLINDER = FACE_KINDS.indexOf('cylindricalSurface')

/** What is missing of a round wall where something opens into it. */
const WHOLE = 0.9

const round = (value: number) => Math.round(1000 * value) / 1000

/** The round holes of these parts, alike ones counted, the widest first. */
export function holesOf(
  { meshDataMap, measureDataMap }: SceneView,
  ids: Iterable<string> = meshDataMap.keys(),
): HoleRecord[] {
  const walls = new Map<string, { faceIds: string[]; aperture: number; depth: number; area: number }>()
  const [point, normal, axis, middle] = [new Vector3(), new Vector3(), new Vector3(), new Vector3()]
  for (const id of ids) {
    const part = meshDataMap.get(id)
    part?.faceColorIndex.forEach((faces, i) => {
      const { geometry } = part.mergedMeshes[i]
      const [points, normals] = [geometry.getAttribute('position'), geometry.getAttribute('normal')]
      for (const face of faces) {
        const { type, radius, height, vDir, center, totalArea = 0 } = measureDataMap.get(face.id) ?? {}
        if (type !== CYLINDER || !radius || !height || !vDir || !center || !normals) continue
        const vertex = geometry.index?.getX(face.offset) ?? face.offset
        point.fromBufferAttribute(points, vertex).applyMatrix4(part.matrix)
        normal.fromBufferAttribute(normals, vertex).transformDirection(part.matrix)
        axis.copy(vDir as Vector3)
        middle.copy(center as Vector3)
        // Out of the material means towards the axis.
        if (point.sub(middle).addScaledVector(axis, -point.dot(axis)).dot(normal) >= 0) continue
        // A wall may consist of several faces.
        middle.addScaledVector(axis, -middle.dot(axis))
        const key = [id, ...middle.toArray(), radius, height]
          .map((value) => (typeof value === 'string' ? value : round(value) + 0))
          .join()
        const wall = walls.get(key)
        if (wall) {
          wall.faceIds.push(face.id)
          wall.area += totalArea
        } else walls.set(key, { faceIds: [face.id], aperture: 2 * radius, depth: height, area: totalArea })
      }
    })
  }
  const holes = new Map<string, HoleRecord>()
  for (const { faceIds, aperture, depth, area } of walls.values()) {
    // Bends and rounded corners are no holes.
    if (area < WHOLE * Math.PI * aperture * depth) continue
    const key = `${round(aperture)} ${round(depth)}`
    const known = holes.get(key)
    if (known) {
      known.number++
      known.faceIds.push(...faceIds)
    } else holes.set(key, { faceIds: [...faceIds], aperture, depth, number: 1 })
  }
  return [...holes.values()].sort((a, b) => b.aperture - a.aperture || b.depth - a.depth)
}
