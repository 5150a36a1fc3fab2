/** Millimetres, or degrees. What lies farther away can neither be drawn nor told apart. */
export const FARTHEST = 1e9

/** Whether something can stand there; what is no number can't. */
export const isPlace = (coordinates: readonly number[]): boolean =>
  coordinates.every((value) => Math.abs(value) <= FARTHEST)
