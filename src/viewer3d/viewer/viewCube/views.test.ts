/*
 * Checks the cube's views by numbers: that a step made from a sight fits the model into the
 * picture, that names give the right direction and up, and that arrow turns add up to the
 * neighbouring faces. Only the first test opens a viewer; the others work on plain vectors.
 */
import { Box3, Matrix4, Vector3 } from 'three'
import { expect, it } from 'vitest'
import { openTestView } from '#testing/viewer.ts'
import { CORNERS, FACES, sightOf, stepTo, turnSight } from './views.ts'

it('shows a model whole in each of its 14 views, wherever it lies', async () => {
  const { sceneView } = await openTestView('Box')
  const [id] = sceneView.meshDataMap.keys()
  sceneView.setBatchedObjectMatrix(id, new Matrix4().makeTranslation(10_000, 0, 0))
  const { camera } = sceneView
  for (const name of [...FACES, ...CORNERS]) {
    sceneView.moveTo(stepTo(sceneView, sightOf(name)))
    const seen = new Box3()
    // The three bits of i choose a corner of the moved box: i = 5 gives x 10040, y 0, z 20.
    for (let i = 0; i < 8; i++)
      seen.expandByPoint(new Vector3(i & 1 ? 10_040 : 10_000, i & 2 ? 30 : 0, i & 4 ? 20 : 0).project(camera))
    // Projected x and y run from -1 to 1, so the corner farthest from the middle must lie at 0.85
    // on one side.
    expect(Math.max(seen.max.x, seen.max.y, -seen.min.x, -seen.min.y), name).toBeCloseTo(0.85, 4)
  }
})

/**
 * Adding 0 turns -0 into 0, which toEqual would tell apart.
 */
const round = ({ x, y, z }: Vector3) => [x, y, z].map((value) => Math.round(value * 100) / 100 + 0)

it.each([
  { name: 'ftr', from: [0.58, -0.58, 0.58], up: [-0.41, 0.41, 0.82] },
  { name: 'bbl', from: [-0.58, 0.58, -0.58], up: [-0.41, 0.41, 0.82] },
  { name: 'right', from: [1, 0, 0], up: [0, 0, 1] },
  { name: 'bottom', from: [0, 0, -1], up: [0, -1, 0] },
] as const)('$name is seen from where it says, and upright', ({ name, from, up }) => {
  const sight = sightOf(name)
  expect([round(sight.direction), round(sight.up)]).toEqual([from, up])
})

it('the arrows lead to the neighbours', () => {
  const front = sightOf('front')
  const turned = (...names: Parameters<typeof turnSight>[1][]) => {
    const { direction, up } = names.reduce(turnSight, front)
    return [round(direction), round(up)]
  }
  const of = (name: (typeof FACES)[number]) => [round(sightOf(name).direction), round(sightOf(name).up)]
  expect(turned('Tright', 'Tright')).toEqual(of('right'))
  expect(turned('Tleft', 'Tleft')).toEqual(of('left'))
  expect(turned('Tup', 'Tup')).toEqual(of('top'))
  expect(turned('Tdown', 'Tdown')).toEqual([
    [0, 0, -1],
    [0, -1, 0],
  ])
  // The picture turns clockwise when what was on the left is up.
  expect(turned('Tclockwise')[1]).toEqual([-1, 0, 0])
})
