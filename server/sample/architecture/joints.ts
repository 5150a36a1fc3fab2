import type { Pt } from '../regions.ts'
import type { Wall } from './house.ts'

/** How walls name their neighbours: at each end the next one counter-clockwise, and the previous one. */

type End = 'start' | 'end'
interface Spoke {
  index: number
  end: End
  /** In which the wall leaves the joint. */
  angle: number
}

/** The direction of a wall at one of its ends, seen from there. */
function leaving({ from, to, radius }: Wall, end: End): number {
  const [[x1, y1], [x2, y2]] = end === 'start' ? [from, to] : [to, from]
  const chord = Math.atan2(y2 - y1, x2 - x1)
  if (!radius) return chord
  const half = Math.asin(Math.hypot(x2 - x1, y2 - y1) / 2 / radius)
  return end === 'start' ? chord - half : chord + half
}

const keyOf = (at: Pt) => at.join()

export function neighbours(walls: readonly Wall[]): Record<string, number>[] {
  const joints = new Map<string, Spoke[]>()
  walls.forEach((wall, index) => {
    for (const end of ['start', 'end'] as const) {
      const key = keyOf(end === 'start' ? wall.from : wall.to)
      joints.set(key, [...(joints.get(key) ?? []), { index, end, angle: leaving(wall, end) }])
    }
  })
  const links: Record<string, number>[] = walls.map(() => ({}))
  for (const spokes of joints.values()) {
    spokes.sort((a, b) => a.angle - b.angle)
    if (spokes.length < 2) continue
    spokes.forEach(({ index, end }, i) => {
      const near = (step: number) => spokes[(i + step + spokes.length) % spokes.length].index
      const [next, previous] = end === 'start' ? ['startLeftId', 'startRightId'] : ['endRightId', 'endLeftId']
      Object.assign(links[index], { [next]: near(1), [previous]: near(-1) })
    })
  }
  return links
}

function isOnAxis({ from: [x1, y1], to: [x2, y2], radius }: Wall, [x, y]: Pt): boolean {
  const isBetween = (a: number, b: number, c: number) => Math.min(a, b) <= c && c <= Math.max(a, b)
  if (!isBetween(x1, x2, x) || !isBetween(y1, y2, y)) return false
  if (!radius) return (x2 - x1) * (y - y1) === (y2 - y1) * (x - x1)
  // The centre of a quarter circle lies beside its chord, half as far away as that is long.
  const center = [(x1 + x2 - (y2 - y1)) / 2, (y1 + y2 + (x2 - x1)) / 2]
  return Math.abs(Math.hypot(x - center[0], y - center[1]) - radius) < 1
}

/** The wall in which something stands. */
export const wallAt = (walls: readonly Wall[], at: Pt): number => walls.findIndex((wall) => isOnAxis(wall, at))
