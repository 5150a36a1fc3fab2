import { Ax22d } from './ax22d.ts'
import { Ax2d } from './ax2d.ts'
import { resolution } from './constants.ts'
import type { Pnt2d } from './pnt2d.ts'
import { Trsf2d } from './trsf2d.ts'
import { TwoRadii } from './twoRadii.ts'
import type { Coordinates2d } from './xy.ts'

/** a·x² + b·y² + 2c·xy + 2d·x + 2e·y + f = 0 */
export type Coefficients = [a: number, b: number, c: number, d: number, e: number, f: number]

/** Conics of the plane with two radii; the major axis lies along x. */
export abstract class Conic2d extends TwoRadii<Ax22d, Trsf2d, Pnt2d | Ax2d, Coordinates2d> {
  /** How the squares of the two coordinates are joined. */
  protected abstract readonly sign: 1 | -1

  /** `sense` says to which side the y direction lies: true is counter-clockwise. */
  constructor(
    ...args:
      | [majorAxis: Ax2d, majorRadius: number, minorRadius: number, sense: boolean]
      | [frame: Ax22d, majorRadius: number, minorRadius: number]
      | []
  ) {
    super()
    if (!args.length) return
    const [place, majorRadius, minorRadius, sense = true] = args
    this.put(place instanceof Ax2d ? new Ax22d(place, sense) : place, majorRadius, minorRadius)
  }

  /** Of its equation in the plane; nothing when it has no size. */
  coefficients(): Coefficients | undefined {
    const [major, minor] = [this.majorRadius ** 2, this.minorRadius ** 2]
    if (!this.pos || Math.max(major, minor) <= resolution()) return undefined
    const into = new Trsf2d()
    into.setTransformation(this.pos.xAxis())
    const row = (index: number) => [1, 2, 3].map((column) => into.value(index, column))
    const [x1, x2, x3] = row(1)
    const [y1, y2, y3] = row(2)
    const ratio = minor <= resolution() ? 0 : (this.sign * major) / minor
    return [
      x1 * x1 + ratio * y1 * y1,
      x2 * x2 + ratio * y2 * y2,
      x1 * x2 + ratio * y1 * y2,
      x1 * x3 + ratio * y1 * y3,
      x2 * x3 + ratio * y2 * y3,
      x3 * x3 + ratio * y3 * y3 - major,
    ]
  }
}
