import type { MatrixRecord, Point } from '#geometry/base/types.ts'

/** A colour, "#rrggbb", and how much of it covers what lies below, from 0 to 1. */
export interface Ink {
  color: string
  cover: number
}

/** Colours that run into each other, in a frame of its own: along x from 0 to 1, or from the origin out to 1. */
export interface Shading {
  kind: 'linear' | 'radial'
  stops: { at: number; color: string }[]
  /** From that frame to the paper. */
  frame: MatrixRecord
  cover: number
}

export interface Stroke extends Ink {
  width: number
  /** Lengths of dashes and gaps in turn. */
  dashes?: readonly number[]
  /** How far into the dashes the line begins. */
  phase?: number
  /** Round, or cut off at the ends of dashes, unless a plot style says otherwise. */
  cap?: 'butt' | 'round' | 'square'
  join?: 'miter' | 'round' | 'bevel'
}

export interface Picture {
  bytes: Uint8Array
}

/**
 * What is printed is drawn on one. All measures are millimetres of paper, counted from its upper left corner to the
 * right and down.
 */
export interface Surface {
  stroke(runs: readonly Point[][], stroke: Stroke): void
  /** Where rings overlap they cut holes, or with `joined` only where they run against each other. */
  fill(rings: readonly Point[][], fill: Ink | Shading, joined?: boolean): void
  /** The frame leads from the unit square, y up, to the paper. */
  picture(picture: Picture, frame: MatrixRecord, cover: number): void
  /** What `draw` draws is seen only inside the rings; overlapping ones cut holes. */
  clip(rings: readonly Point[][], draw: () => void): void
}

/** Thousandths of a millimetre are all that a printer can do. */
export const round = (n: number): number => Math.round(n * 1000) / 1000
