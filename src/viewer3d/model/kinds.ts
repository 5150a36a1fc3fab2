/** Kinds of faces and edges: their names as selection and tools know them, and the codes in measuring records. */

export const FACE_KINDS = [
  'plane',
  'cylindricalSurface',
  'conicalSurface',
  'sphericalSurface',
  'toroidalSurface',
  'offsetSurface',
  'revolutionSurface',
  'extrusionSurface',
  'bezierSurface',
  'bsplineSurface',
] as const

export const EDGE_KINDS = ['line', 'circle', 'ellipse', 'hyperbola', 'parabola', 'bezierCurve', 'bsplineCurve'] as const

export const POINT_TYPE = { POINT: 'point', ARBITRARYPOINT: 'arbitraryPoint' } as const
export const SOLID_TYPE = 'solid'

/** What the pointer may pick: a face, edge or point kind, or "solid". */
export type PickKind = string

const faceKinds = new Set<string>(FACE_KINDS)
const edgeKinds = new Set<string>([...EDGE_KINDS, 'circle1'])
const pointKinds = new Set<string>(Object.values(POINT_TYPE))

export const isFaceKind = (kind: PickKind | undefined): boolean => faceKinds.has(kind ?? '')
export const isEdgeKind = (kind: PickKind | undefined): boolean => edgeKinds.has(kind ?? '')
export const isPointKind = (kind: PickKind | undefined): boolean => pointKinds.has(kind ?? '')

export const kindName = (code: number | undefined, isEdge: boolean): PickKind | undefined =>
  code === undefined ? undefined : (isEdge ? EDGE_KINDS : FACE_KINDS)[code]

/** The code of a surface or curve by its name. What the tables don't know has no numbers of its own. */
export const kindCode = (name: string, isEdge: boolean): number => {
  const kinds: readonly string[] = isEdge ? EDGE_KINDS : FACE_KINDS
  return kinds.indexOf(name)
}
