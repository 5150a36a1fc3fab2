/*
 * Builds a tree from a grid of 1000 unit boxes, 50 boxes that coincide and an empty one, and
 * checks which ids come back for rays along z.
 */
import { Box3, Ray, Vector3 } from 'three'
import { expect, it } from 'vitest'
import { BoxTree } from './boxTree.ts'

const at = (x: number, y: number, z: number, size = 1) =>
  new Box3(new Vector3(x, y, z), new Vector3(x + size, y + size, z + size))

it('finds the parts that a ray meets among many, also where many stand at one place', () => {
  const parts = Array.from({ length: 1000 }, (_, i) => {
    const [x, y, z] = [i % 10, Math.floor(i / 10) % 10, Math.floor(i / 100)]
    return [`${x},${y},${z}`, at(2 * x, 2 * y, 2 * z)] as const
  })
  // Their centres are equal, so no cut can part them: all 50 end in one leaf, well above
  // LEAF_SIZE.
  const same = Array.from({ length: 50 }, (_, i) => [`same${i}`, at(100, 0, 0)] as const)
  const tree = new BoxTree([...parts, ...same, ['nothing', new Box3()]])
  const up = new Vector3(0, 0, 1)
  const column = Array.from({ length: 10 }, (_, z) => `3,4,${z}`)
  expect(tree.hit(new Ray(new Vector3(6.5, 8.5, -50), up)).sort()).toEqual(column)
  // Between the parts, and half a unit beside them.
  expect(tree.hit(new Ray(new Vector3(7.5, 8.5, -50), up))).toEqual([])
  // Boxes with x index 3 end at 7, so a reach of 0.45 takes in 7.4; those with index 4 begin at 8
  // and come down only to 7.55.
  expect(tree.hit(new Ray(new Vector3(7.4, 8.5, -50), up), 0.45).sort()).toEqual(column)
  expect(tree.hit(new Ray(new Vector3(100.5, 0.5, -50), up))).toHaveLength(50)
  expect(new BoxTree([]).hit(new Ray(new Vector3(), up))).toEqual([])
})
