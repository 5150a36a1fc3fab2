/*
 * Checks how rings fall into sides and how marks become triangles with a place and a colour, with
 * one renderer and four corners shared by both tests.
 */
import { expect, test } from 'vitest'
import { DbIcon } from '#database/core/objects/icon.ts'
import type { IconGeometry } from './geometry/iconGeometry.ts'
import { getCircleLines, getGeometryByJson, getIconGeometry } from './icons.ts'
import { GpuRenderer } from './renderer.ts'

const renderer = new GpuRenderer('#000000')
const ring = [0, 1, 2, 3].map((i) => ({ x: i % 2, y: i >> 1 }))

test('a ring has a side from each corner to the next, but none without length', () => {
  expect(getCircleLines(ring).map(({ position }) => position)).toEqual(
    [0, 1, 2, 3].map((i) => [ring[i], ring[(i + 1) % 4]]),
  )
  // Repeating the first corner adds a fifth side from that corner to itself, which is left out.
  expect(getCircleLines([...ring, ring[0]])).toHaveLength(4)
})

test('marks keep their place, take their turn, and all of their parts take the colour that is asked for', () => {
  const mark = (...args: ConstructorParameters<typeof DbIcon>) =>
    getIconGeometry(renderer, new DbIcon(...args)) as IconGeometry
  const heights = ({ triangles }: IconGeometry) => triangles.map(({ y }) => Math.round(y))
  const place = { x: 7, y: 8 }
  const arrow = mark('vertexArrow', place)
  expect([arrow.position, Math.max(...heights(arrow))]).toEqual([place, 6])
  // Half a turn brings the tip of the arrow from 6 down to -6.
  expect(Math.min(...heights(mark('vertexArrow', place, 180)))).toBe(-6)
  const snap = mark('endPointSnap', place)
  expect(snap.color).toBe('#00ff00')
  expect(mark('endPointSnap', place, 0, 1, 1, '1')).toMatchObject({ color: '1', triangles: snap.triangles })
  // A kind without a template falls back to the grip.
  expect(mark('unknown' as never, place)).toMatchObject({ triangles: mark('vertex', place).triangles })
  // This mesh names no colour, so nothing is drawn.
  expect(getGeometryByJson(renderer, { type: 'mesh', position: ring })).toBeUndefined()
})
