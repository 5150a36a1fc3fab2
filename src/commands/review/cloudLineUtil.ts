import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, lerp, samePoint } from '#geometry/base/vec.ts'
import { signedArea } from '#geometry/polygon/polygonMath.ts'
import { arcItem } from '#geometry/polyline/items.ts'

/** Radius of an arc as a part of its chord: it rises by a quarter of that. */
const ROUNDNESS = 0.625
/** A cloud with fewer arcs would be a blot. */
const FEWEST = 3
/** Longer tracks get larger arcs, so that a cloud stays a small record. */
const MOST = 500

/** So many points that follow each other at the same distance along a closed track. */
function spread(track: readonly Point[], count: number, length: number): Point[] {
  const points: Point[] = []
  const step = length / count
  let done = 0
  for (let i = 0; i < track.length; i++) {
    const [a, b] = [track[i], track[(i + 1) % track.length]]
    const side = distance(a, b)
    while (points.length < count && points.length * step < done + side)
      points.push(lerp(a, b, (points.length * step - done) / side))
    done += side
  }
  return points
}

/** The arcs of a cloud along a closed track, all of them bent outwards; none when the track is too short. */
export function cloudItems(track: readonly Point[], chord: number, width = 0): PolylineItem[] {
  const length = track.reduce((sum, p, i) => sum + distance(p, track[(i + 1) % track.length]), 0)
  const count = Math.min(MOST, Math.round(length / chord))
  if (count < FEWEST) return []
  const isSweep = signedArea(track) < 0
  // Where the pointer turned back on its own track two neighbours may meet.
  const all = spread(track, count, length)
  const points = all.filter((p, i) => !samePoint(p, all[(i + 1) % count], chord / 100))
  return points.map((start, i) => {
    const end = points[(i + 1) % points.length]
    return arcItem(start, end, width, width, false, isSweep, ROUNDNESS * distance(start, end))
  })
}

/** Draws a cloud along the way of the pointer. It is closed from the beginning. */
export class CloudLineUtil {
  private track: Point[] = []

  constructor(
    /** Length of an arc's chord, in drawing units. */
    private chord: number,
    private width = 0,
  ) {}

  onTouchStart(pos: Point, chord = this.chord, width = this.width): void {
    this.chord = chord
    this.width = width
    this.track = [pos]
  }
  onTouchMove(pos: Point): PolylineItem[] {
    this.track.push(pos)
    return cloudItems(this.track, this.chord, this.width)
  }
  /** Nothing after a touch that didn't go anywhere. */
  onTouchEnd(): PolylineItem[] | undefined {
    const items = cloudItems(this.track, this.chord, this.width)
    this.resetData()
    return items.length ? items : undefined
  }
  resetData(): void {
    this.track = []
  }
}
