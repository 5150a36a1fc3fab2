/*
 * Places a torus by a frame and two radii; without arguments it has no frame and its radii stay
 * infinite.
 */
import type { Ax3 } from './ax3.ts'
import type { Mirror } from './mirrors.ts'
import type { Trsf } from './trsf.ts'
import { TwoRadii } from './twoRadii.ts'
import type { HasTriple } from './xyz.ts'

export class Torus extends TwoRadii<Ax3, Trsf, Mirror, HasTriple> {
  constructor(...args: [pos: Ax3, majorRadius: number, minorRadius: number] | []) {
    super()
    if (args.length) this.put(...args)
  }
}
