/*
 * Makes test solids in awkward positions for the viewer. `placeModel` applies a matrix to the
 * named points and directions in a sample's topology and puts it in front of each solid's own
 * matrix, so exact shapes and triangles stay together. `loadPart` loads such a model, then a
 * second one, and only then reads the solids of the first.
 */
import { Euler, Matrix4, Quaternion, Vector3 } from 'three'
import type { Point3, SolidModel } from '#common/protocol/solids.ts'
import { sampleModels } from '#server/sample/solids/index.ts'
import { loadBrepModel } from '#viewer3d/brep/model/loading.ts'
import type { TSolid } from '#viewer3d/brep/model/shapes.ts'

const PLACES = ['loc', 'pnt', 'center']
const DIRECTIONS = ['vDir', 'vxDir', 'vyDir']

/** The same model, turned and moved. */
export function placeModel({ topology, triangulations, ...model }: SolidModel, matrix: Matrix4): SolidModel {
  const place = <T extends object>(item: T): T => {
    const entries = Object.entries(item).map(([name, value]) => {
      const isPlace = PLACES.includes(name)
      // Missing values and other fields pass through unchanged, and nested objects are not
      // searched.
      if (!value || !(isPlace || DIRECTIONS.includes(name))) return [name, value]
      const { x, y, z } = value as Point3
      const point = new Vector3(x, y, z)
      // A direction takes only the turn and comes out with length 1; moving it as a point would
      // add the shift.
      const moved = isPlace ? point.applyMatrix4(matrix) : point.transformDirection(matrix)
      return [name, { x: moved.x, y: moved.y, z: moved.z }]
    })
    return Object.fromEntries(entries) as T
  }
  // Elements are stored column by column, so each slice of four is a column, the layout
  // `fromArray` reads back below.
  const columns = (m: Matrix4) => [0, 4, 8, 12].map((start) => m.elements.slice(start, start + 4))
  const { curve2ds, curve3ds, surfaces, shapes } = topology
  return {
    ...model,
    topology: { curve2ds, curve3ds: curve3ds.map(place), surfaces: surfaces.map(place), shapes: shapes.map(place) },
    triangulations: Object.fromEntries(
      Object.entries(triangulations).map(([id, solid]) => {
        const own = solid.matrix ? new Matrix4().fromArray(solid.matrix.flat()) : new Matrix4()
        // The solid's own matrix acts first, then the placement. `multiply` changes its receiver,
        // so without the clone each solid would add to the next one's placement.
        return [id, { ...solid, matrix: columns(matrix.clone().multiply(own)) }]
      }),
    ),
  }
}

const at = (x: number, y: number, z: number, ...angles: [number, number, number]) =>
  new Matrix4().compose(new Vector3(x, y, z), new Quaternion().setFromEuler(new Euler(...angles)), new Vector3(1, 1, 1))

/** Where parts may stand: as they were made, lying on their sides, slanted and far away. */
export const partPlaces: [name: string, matrix: Matrix4][] = [
  ['as it was made', new Matrix4()],
  ['on its side', at(0, 0, 0, Math.PI / 2, 0, 0)],
  ['upside down', at(100, 0, 0, Math.PI, 0, Math.PI / 2)],
  ['slanted', at(-30, 40, 50, 0.7, -0.4, 1.9)],
  ['slanted and far away', at(2e5, -3e5, 1e5, -2.1, 1.2, 0.3)],
]

/** The solids of a sample, with another model opened after it. */
export function loadPart(name: string, matrix = new Matrix4()): TSolid[] {
  const [part, other] = [placeModel(sampleModels[name](), matrix), sampleModels.Fitting()]
  const { compound } = loadBrepModel(part.topology, part.triangulations)
  loadBrepModel(other.topology, other.triangulations)
  return compound.getAllSolid()
}
