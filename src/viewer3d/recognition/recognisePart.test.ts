/*
 * Checks that recognisePart finds the same measures and views for sample parts wherever they
 * stand. A model is loaded under a rigid matrix, topology and triangulations alike, then
 * recognised, and its views are carried back by the inverse matrix. The unmoved run is held
 * against the written measures and then serves as reference for twelve moved runs, so the views
 * have no written expected values.
 */
import { Matrix4, Vector3 } from 'three'
import { afterEach, expect, test, vi } from 'vitest'
import { sampleModels } from '#server/sample/solids/index.ts'
import type { SolidModel } from '#common/protocol/solids.ts'
import { loadBrepModel } from '../brep/model/loading.ts'
import { recognisePart } from './recognisePart.ts'
import type { ViewAx2 } from './shared/ax2.ts'
import type { PartType } from './shared/names.ts'

afterEach(() => vi.restoreAllMocks())

/** Moves whatever has a place, and turns whatever has a direction. */
function moved<T>(value: T, matrix: Matrix4, key = ''): T {
  // Items inherit the key of their array, so the entries of normals still count as directions.
  if (Array.isArray(value)) return value.map((item) => moved(item, matrix, key)) as T
  if (typeof value !== 'object' || value === null) return value
  // Having x and z is enough to count as a vector; the copy drops any field besides x, y and z.
  if ('x' in value && 'z' in value) {
    const { x, y, z } = value as unknown as Vector3
    const vector = new Vector3(x, y, z)
    // A direction must not take on the shift, so it goes through transformDirection, which ignores
    // translation and normalises.
    const isDirection = ['vDir', 'vxDir', 'vyDir', 'normals', 'direction'].includes(key)
    const { x: a, y: b, z: c } = isDirection ? vector.transformDirection(matrix) : vector.applyMatrix4(matrix)
    return { x: a, y: b, z: c } as T
  }
  return Object.fromEntries(Object.entries(value).map(([name, item]) => [name, moved(item, matrix, name)])) as T
}

function load({ topology, triangulations }: SolidModel, matrix = new Matrix4()) {
  const turned = Object.entries(triangulations).map(([id, triangulation]) => {
    // The triangulation's own matrix acts first, then the move. Cutting the flat elements into
    // fours restores the nesting that flat() undid.
    const { elements } = matrix
      .clone()
      .multiply(new Matrix4().fromArray(triangulation.matrix?.flat() ?? new Matrix4().elements))
    return [id, { ...triangulation, matrix: [0, 4, 8, 12].map((i) => elements.slice(i, i + 4)) }]
  })
  return loadBrepModel(moved(topology, matrix), Object.fromEntries(turned)).compound.getAllSolid()
}

/** Views as they are seen by who stands in the same place as the part. */
function ownViews(views: Record<string, ViewAx2>, matrix: Matrix4) {
  const back = matrix.clone().invert()
  return Object.entries(views).flatMap(([name, view]) => {
    const [origin, ...directions] = [0, 3, 6].map((start) => new Vector3().fromArray(view, start))
    // Some are only told by their directions.
    if (origin.lengthSq()) origin.applyMatrix4(back)
    const numbers = [origin, ...directions.map((direction) => direction.transformDirection(back))]
    // Two decimals absorb rounding noise: 0.7071 and 0.7068 both read 0.71.
    return numbers.map((vector) => [name, ...vector.toArray().map((n) => Math.round(n * 100) / 100 + 0)].join())
  })
}

const bracket = { A: '8.0', B: '8.0', C: '60.0', D: '18.0', E: '5.0', F: '14.0', G: '10.0' }

const tongue = { A: '28.0', B: '24.0', C: '5.0', F: '7.0', G: '12.0', H: '50.0', I: '24.0' }
const unbent = { D: '0.0', E: '0.0', K: '0.0', L: '0.0', M: [] }

test.each<[PartType, Record<string, string | string[]>]>([
  ['BracketWithHoles', bracket],
  ['BracketWithNut', bracket],
  ['TriangularSpacer', { R: '6.0', C: '40.0', A: '50.0', B: '15.0' }],
  ['TrapezoidalSpacer', { A: '40.0', B: '12.0', C: '25.0' }],
  ['SquareSpacer', { A: '40.0', B: '12.0', C: '25.0' }],
  ['TTongue', { ...tongue, ...unbent }],
  ['StereoscopicBentTongue', { ...tongue, ...unbent, K: '65.3', L: '2.0', M: ['90.0', '90.0'] }],
  ['BridgeTongue', { ...tongue, ...unbent, D: '20.0', E: '30.0' }],
  ['AluminiumAlloyBracket', { A: '12.0', C: '120.0', E: '46.0', P: '60.0', Q: '20.0', R: '22.0', S: '6.0', T: '10.0' }],
  ['StraightNailPost', { A: '10.0', B: '2.0', D: '29.9', E: '20.0', F: '50.0', G: '46.0', H: '36.0', I: '28.0' }],
  [
    'ClampNailPost',
    { A: '170.0', B: '2.0', D: '27.1', E: '20.0', F: '50.0', G: '46.0', J: '40.0', K: '3.5', L: '20.0' },
  ],
])('%s has its measures wherever it stands', (type, measures) => {
  // The spy still lets messages through; it records them for the last expectation.
  const faults = vi.spyOn(console, 'error')
  const measured = (matrix = new Matrix4()) => {
    // Recognition runs only after a second model is loaded, so a lookup that reached into the
    // latest model would show up.
    const solids = load(sampleModels[type](), matrix)
    // Numbers begin anew in every model.
    load(sampleModels.Fitting())
    const { spec, ax2Map } = recognisePart(type, solids)!
    return {
      measures: Object.fromEntries(spec.map(({ name, value }) => [name, value])),
      views: ownViews(ax2Map, matrix),
    }
  }
  const found = measured()
  expect(found.measures).toEqual(measures)
  for (let i = 1; i <= 12; i++) {
    const axis = new Vector3(Math.cos(i), Math.sin(2 * i), Math.cos(3 * i)).normalize()
    // Step 12 turns by 8.4 radians and shifts x by 240,000; setPosition replaces only the
    // translation, so the part turns about the origin first.
    const matrix = new Matrix4().makeRotationAxis(axis, i * 0.7).setPosition(20_000 * i, -7000, 3000 * i)
    expect(measured(matrix)).toEqual(found)
  }
  expect(faults).not.toHaveBeenCalled()
})
