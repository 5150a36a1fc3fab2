import type { Ax2 } from './ax2.ts'
import type { Mirror } from './mirrors.ts'
import type { Trsf } from './trsf.ts'
import { TwoRadii } from './twoRadii.ts'
import type { HasTriple } from './xyz.ts'

/** An ellipse in space; its major axis lies along x. */
export class Elips extends TwoRadii<Ax2, Trsf, Mirror, HasTriple> {
  constructor(...args: [pos: Ax2, majorRadius: number, minorRadius: number] | []) {
    super()
    if (args.length) this.put(...args)
  }
}
