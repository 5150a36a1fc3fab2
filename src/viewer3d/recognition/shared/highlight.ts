/*
 * Collects the model identifiers of the faces and edges found for a bracket into one flat list for
 * display. Faces given by name are looked up in the analysis's own store, face objects and edges
 * are used directly, and joined identifiers are split into their parts. Holes come first and the U
 * shape last; an identifier found in several groups stays in the list more than once.
 */
import type { TFace } from '../../brep/model/face.ts'
import type { EdgeInfo } from '../../brep/model/mergedEdges.ts'
import type { DataStore } from '../../brep/model/store.ts'

/** What was found of a bracket; faces that are named stand in `store`. */
export interface BracketAnalysis {
  store: DataStore
  holes: readonly { holeFaces: readonly (readonly string[])[]; baseFaces: readonly string[] }[]
  boundaryInfo: { topFaces: readonly TFace[]; bottomFace?: TFace; sideFaces: readonly TFace[] }
  uShapeInfo: {
    bottom: readonly { bottomFaces: readonly string[]; bottomEdge: EdgeInfo }[]
    side: readonly { uShapeEdges: readonly EdgeInfo[] }[]
  }
}

const ALL = { baseFace: true, holeFace: true, sideFace: true, bottomFace: true, topFace: true, uEdge: true }

/** Joined faces and edges have the identifiers of all their parts. */
const partsOf = (id: string) => id.split(/[-;]/).filter((part) => part)

/** The model's own identifiers of what was found, to be shown. */
export function getHighLightList(record: BracketAnalysis, wanted: Partial<typeof ALL> = {}): string[] {
  // Kinds that `wanted` doesn't mention stay on: `{ uEdge: false }` drops the U shape, its bottom
  // faces included, and keeps the rest.
  const shown = { ...ALL, ...wanted }
  const ofFaces = (faces: readonly (TFace | string | undefined)[]) =>
    faces.flatMap((face) => {
      const found = typeof face === 'string' ? record.store.get(face) : face
      // A name without a face in the store, or an absent bottom face, adds nothing. The 'id'
      // attribute goes before the object's own id; a joined one such as `12-15;7` becomes 12, 15
      // and 7.
      return found ? partsOf(found.get('id') ?? found.id) : []
    })
  const ofEdges = (edges: readonly EdgeInfo[]) => edges.flatMap((edge) => partsOf(edge._id))
  const { holes, boundaryInfo, uShapeInfo } = record
  return [
    ...holes.flatMap(({ baseFaces, holeFaces }) => [
      ...(shown.baseFace ? ofFaces(baseFaces) : []),
      ...(shown.holeFace ? ofFaces(holeFaces.flat()) : []),
    ]),
    ...(shown.sideFace ? ofFaces(boundaryInfo.sideFaces) : []),
    ...(shown.topFace ? ofFaces(boundaryInfo.topFaces) : []),
    ...(shown.bottomFace ? ofFaces([boundaryInfo.bottomFace]) : []),
    ...(shown.uEdge
      ? [
          ...uShapeInfo.bottom.flatMap(({ bottomEdge, bottomFaces }) => [
            ...ofEdges([bottomEdge]),
            ...ofFaces(bottomFaces),
          ]),
          ...uShapeInfo.side.flatMap(({ uShapeEdges }) => ofEdges(uShapeEdges)),
        ]
      : []),
  ]
}
