/** Kinds of geometries. */
export const GEOMETRY_TYPE = {
  mesh: 'mesh',
  meshLine: 'meshLine',
  patternMesh: 'patternMesh',
  ray: 'ray',
  xLine: 'xLine',
  simpleXLine: 'simpleXLine',
  line: 'line',
  point: 'point',
  patterPoint: 'patterPoint',
  textureMesh: 'textureMesh',
  text: 'text',
  image: 'image',
  blockReference: 'blockReference',
  icon: 'icon',
  testDash: 'testDash',
  meshDashLine: 'meshDashLine',
  dashPolyline: 'dashPolyline',
} as const
export type GEOMETRY_TYPE = keyof typeof GEOMETRY_TYPE

/** By their numbers in the graphics library. */
export const DrawMode = { points: 0, lines: 1, triangles: 4 } as const
export type DrawMode = (typeof DrawMode)[keyof typeof DrawMode]

const drawModes: Partial<Record<GEOMETRY_TYPE, DrawMode>> = {
  meshLine: DrawMode.triangles,
  mesh: DrawMode.triangles,
  ray: DrawMode.triangles,
  xLine: DrawMode.triangles,
  textureMesh: DrawMode.triangles,
  meshDashLine: DrawMode.triangles,
  dashPolyline: DrawMode.triangles,
  point: DrawMode.points,
  patterPoint: DrawMode.points,
}
export const getDrawModeByGeometryType = (kind: GEOMETRY_TYPE): DrawMode => drawModes[kind] ?? DrawMode.lines

/** What hatches are made of. */
export const isPatterType = (kind: GEOMETRY_TYPE): boolean => kind === 'patternMesh' || kind === 'patterPoint'
