import { GeoArc } from '#geometry/arc/arc.ts'
import type { Point } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Axis } from '#plugins/shared/joints/axis.ts'
import { EXTEND, placesOf } from './lineAxis.ts'

export interface ArcAxisParams {
  /** Degrees between spokes. */
  arcAxisAngles: number[]
  /** Distances between arcs. */
  arcAxisInDeep: number[]
  arcAxisIsSweep: boolean
  /** Of the innermost arc. */
  arcAxisRadius: number
  /** Of the first spoke, in degrees. */
  arcAxisAngle: number
}

/** Spokes and arcs about a centre. Spokes without arcs are `length` long. */
export class ArcAxisUtil {
  private readonly angles: number[]
  private readonly radii: number[]

  constructor({ arcAxisAngles, arcAxisInDeep, arcAxisIsSweep, arcAxisRadius, arcAxisAngle }: ArcAxisParams) {
    const turn = arcAxisIsSweep ? -1 : 1
    this.angles = placesOf(arcAxisAngles).map((angle) => ((arcAxisAngle + turn * angle) * Math.PI) / 180)
    this.radii = placesOf(arcAxisInDeep).map((depth) => arcAxisRadius + depth)
  }

  get isNull(): boolean {
    return !this.angles.length && !this.radii.length
  }
  get onlyInDeep(): boolean {
    return !this.angles.length && this.radii.length > 0
  }
  get onlyAngles(): boolean {
    return !this.radii.length && this.angles.length > 0
  }
  /** Of the innermost arc, from which spokes without arcs begin. */
  private get inner(): number {
    return Math.min(...this.radii)
  }

  toArcAxisJSON(center: Point, length = 0, radius = 0): Axis[] {
    const { angles, radii, inner } = this
    if (!angles.length) return []
    const at = (distance: number, angle: number) => ({
      x: center.x + distance * Math.cos(angle),
      y: center.y + distance * Math.sin(angle),
    })
    const [from, to] = radii.length
      ? [Math.max(0, inner - EXTEND), Math.max(...radii) + EXTEND]
      : [radius, radius + length]
    // After a whole turn the last spoke stands where the first one does.
    const isClosed = Math.abs(Math.abs(angles[angles.length - 1] - angles[0]) - 2 * Math.PI) < 1e-9
    const spokes = (isClosed ? angles.slice(0, -1) : angles).map((angle) => new GeoLine(at(from, angle), at(to, angle)))
    return [...spokes, ...radii.filter((one) => one > 0).flatMap((one) => this.arcsAt(one, at))]
  }

  /** An arc that runs past the outer spokes, or in two halves where that closes it. */
  private arcsAt(radius: number, at: (distance: number, angle: number) => Point): GeoArc[] {
    const { angles } = this
    const isSweep = angles[angles.length - 1] < angles[0]
    const past = (isSweep ? -1 : 1) * (EXTEND / radius)
    const [first, last] = [angles[0] - past, angles[angles.length - 1] + past]
    const arc = (start: number, end: number) =>
      new GeoArc(at(radius, start), at(radius, end), radius, Math.abs(end - start) > Math.PI, isSweep)
    if (Math.abs(last - first) < 2 * Math.PI) return [arc(first, last)]
    const half = angles[0] + (isSweep ? -Math.PI : Math.PI)
    return [arc(angles[0], half), arc(half, half + (half - angles[0]))]
  }
}
