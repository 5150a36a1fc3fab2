import { Conic2d } from './conic2d.ts'

/** A hyperbola in the plane. */
export class Hypr2d extends Conic2d {
  protected readonly sign = -1
}
