/** Directions whose sine is smaller are the same. */
export const Angular = 1e-12
export const Infinite = 2e100

/** The smallest quantity that counts as something. */
export const resolution = () => 1e-12

export const isInfinite = (r: number): boolean => Math.abs(r) >= Infinite / 2
