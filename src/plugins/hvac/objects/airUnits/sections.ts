import type { Bbox } from '#geometry/base/types.ts'

/** A section of an air handling unit. */
export interface AirUnitSection {
  name: string
  symbolId: string
  /** Millimetres. */
  length: number
  width: number
  height: number
  /** The unit goes on upwards behind it. */
  isTurnPoint: boolean
  /** Once in the unit. */
  number: number
}

export interface LaidSection {
  section: AirUnitSection
  box: Bbox
  isTurned: boolean
}

/** They follow each other to the right from the origin, and behind the turn upwards along the outer wall. */
export function laySections(sections: readonly AirUnitSection[], across: 'width' | 'height'): LaidSection[] {
  const turn = sections.findIndex(({ isTurnPoint }) => isTurnPoint)
  let [x, y] = [0, 0]
  return sections.map((section, i) => {
    const { length, [across]: size } = section
    const isTurned = turn >= 0 && i > turn
    if (isTurned) {
      const box = { minX: x - size, minY: y, maxX: x, maxY: y + length }
      y += length
      return { section, box, isTurned }
    }
    const box = { minX: x, minY: 0, maxX: x + length, maxY: size }
    x += length
    if (i === turn) y = size
    return { section, box, isTurned }
  })
}

/** Up to the turn. */
export const runLength = (sections: readonly AirUnitSection[]): number =>
  laySections(sections, 'width').reduce((sum, { section, isTurned }) => sum + (isTurned ? 0 : section.length), 0)
