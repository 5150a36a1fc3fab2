/*
 * Names the kinds of geometries and maps them to draw modes, and kinds of meshes back to kinds of
 * geometries. Both tables list only the exceptions; the lookup functions supply the rest, so a new
 * kind that is not entered is treated as lines or judged by its corners.
 */
import { type MeshKind, meshKinds } from '../meshes/mesh.ts'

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
/**
 * Each key equals its value, so the keys serve as the type of the values.
 */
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
/**
 * Kinds that are not in the table, such as 'line' or 'patternMesh', are drawn as lines.
 */
export const getDrawModeByGeometryType = (kind: GEOMETRY_TYPE): DrawMode => drawModes[kind] ?? DrawMode.lines

/**
 * Kinds left out are told apart by their corners: three make a 'mesh', any other number a 'line'.
 */
const meshTypes: Partial<Record<MeshKind, GEOMETRY_TYPE>> = {
  wide: 'meshLine',
  wideDash: 'meshDashLine',
  dash: 'testDash',
  gradient: 'textureMesh',
  picture: 'image',
}
/** What a mesh shows. Each kind of mesh has a shader of its own. */
export const getMeshTypeFromShader = (shader: MeshKind): GEOMETRY_TYPE =>
  meshTypes[shader] ?? (meshKinds[shader].corners === 3 ? 'mesh' : 'line')

/** What hatches are made of. */
export const isPatterType = (kind: GEOMETRY_TYPE): boolean => kind === 'patternMesh' || kind === 'patterPoint'
