/*
 * Holds the area index against a plain scan over a set of the same things, changing both in step
 * and comparing them after each round.
 */
import { expect, test } from 'vitest'
import type { Bbox } from '#geometry/base/types.ts'
import { randoms } from '#testing/randoms.ts'
import { AreaIndex, type Indexed } from './areaIndex.ts'

interface Thing extends Indexed {
  box: Bbox
}

test('finds exactly what touches an area, whatever came, moved and went before', () => {
  const random = randoms(3)
  const index = new AreaIndex<Thing>()
  const things = new Set<Thing>()
  const box = (size: number): Bbox => {
    const [minX, minY] = [random(0, 1000), random(0, 1000)]
    return { minX, minY, maxX: minX + random(0, size), maxY: minY + random(0, size) }
  }
  const add = (count: number) => {
    for (let i = 0; i < count; i++) {
      // Some are large, and many lie at one place.
      const thing: Thing = { box: i % 5 ? box(i % 50 ? 10 : 900) : { minX: 5, minY: 5, maxX: 5, maxY: 5 } }
      things.add(thing)
      index.add(thing, thing.box)
    }
  }
  // Edges count, so a box without any size is found by an area that is the same point.
  const touches = (a: Bbox, b: Bbox) => a.minX <= b.maxX && a.maxX >= b.minX && a.minY <= b.maxY && a.maxY >= b.minY
  const check = () => {
    for (const area of [...Array.from({ length: 20 }, () => box(200)), { minX: 5, minY: 5, maxX: 5, maxY: 5 }]) {
      const found = index.search(area)
      // The comparison of sets below would hide a thing that was found twice.
      expect(found).toHaveLength(new Set(found).size)
      expect(new Set(found)).toEqual(new Set([...things].filter((thing) => touches(thing.box, area))))
    }
  }
  // More than 500 newcomers make a search settle them into a tree; fewer can stay loose.
  for (const count of [10, 3000, 700, 1, 2000, 40]) {
    add(count)
    check()
    for (const thing of [...things].filter((_, i) => i % 7 === 0)) {
      const { minX, minY, maxX, maxY } = thing.box
      const [x, y] = [random(-300, 300), random(-300, 300)]
      thing.box = { minX: minX + x, minY: minY + y, maxX: maxX + x, maxY: maxY + y }
      // The index widens its own copy of the box by a tiny slack for rounding, while `thing.box`
      // is the plain sum.
      index.move(thing, { x, y })
    }
    check()
    for (const thing of [...things].filter((_, i) => i % 3 === 0)) {
      index.remove(thing)
      // About half go for good; the rest return elsewhere.
      if (random() < 0.5) things.delete(thing)
      else {
        thing.box = box(10)
        index.add(thing, thing.box)
      }
    }
    check()
  }
  for (const thing of things) index.remove(thing)
  expect(index.search({ minX: -1, minY: -1, maxX: 9999, maxY: 9999 })).toEqual([])
})

test('finds each of many that come one by one', () => {
  const index = new AreaIndex<Thing>()
  // The index starts with room for 256 boxes and must grow repeatedly. At i = 500 a search first
  // settles its 501 newcomers.
  for (let i = 0; i < 5000; i++) {
    const thing = { box: { minX: i, minY: 0, maxX: i, maxY: 0 } }
    // Some steps make room for what they add.
    if (i % 1000 < 700) index.reserve(1)
    index.add(thing, thing.box)
    expect(index.search(thing.box)).toEqual([thing])
  }
})
