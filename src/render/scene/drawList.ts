import { type Mesh, type MeshKind, meshKinds } from '../meshes/mesh.ts'

/** Neighbours that the graphics processor is told about once. */
interface Group {
  first: Mesh
  /** Where the next group begins. */
  end: number
  /** `gl.LINES` or `gl.TRIANGLES`. */
  mode: number
  /** Of its indices. */
  type: number
}

/**
 * Whole meshes with what a frame asks of them side by side: between two frames the processor's caches are lost, and
 * each object that is looked into costs more than the call that draws it.
 */
export interface DrawList {
  meshes: readonly Mesh[]
  groups: readonly Group[]
  /** Left, lower, right and upper side of each. */
  boxes: Float64Array
  counts: Int32Array
  /** Known once a mesh was in view: until then it isn't sent either. */
  arrays: (WebGLVertexArrayObject | undefined)[]
}

type Frame = Mesh['frame']

export const isSameFrame = (f: Frame, g: Frame): boolean => f === g || (f.unit === g.unit && f.x === g.x && f.y === g.y)

export const modeOf = (gl: WebGL2RenderingContext, kind: MeshKind): number =>
  meshKinds[kind].corners === 2 ? gl.LINES : gl.TRIANGLES
export const indexTypeOf = (gl: WebGL2RenderingContext, mesh: Mesh): number =>
  mesh.large ? gl.UNSIGNED_INT : gl.UNSIGNED_SHORT

/** The list holds as long as none of the meshes changes. */
export function createDrawList(gl: WebGL2RenderingContext, all: readonly Mesh[]): DrawList {
  const meshes = all.filter(({ indexCount, dead }) => indexCount > dead)
  const groups: Group[] = []
  meshes.forEach((mesh, i) => {
    const last = groups.at(-1)
    const type = indexTypeOf(gl, mesh)
    if (last && last.first.kind === mesh.kind && last.type === type && isSameFrame(last.first.frame, mesh.frame))
      last.end = i + 1
    else groups.push({ first: mesh, end: i + 1, mode: modeOf(gl, mesh.kind), type })
  })
  return {
    meshes,
    groups,
    boxes: Float64Array.from(meshes.flatMap(({ bbox }) => [bbox.minX, bbox.minY, bbox.maxX, bbox.maxY])),
    counts: Int32Array.from(meshes, ({ indexCount }) => indexCount),
    arrays: meshes.map(() => undefined),
  }
}
