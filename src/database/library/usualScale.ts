import type { DbSymbol } from '#database/entities/symbol/symbol.ts'
import { Major } from './symbolLibrary.ts'

/** Anything larger is as large as it is in a building. */
const LARGEST_SIGN = 10
/** Openings are 1 wide in the library, since their walls scale them. */
const OPENING = 900
const WALL = 200
/** Other symbols that are about 1 wide are signs, as large on paper. The rest are drawn in millimetres of paper. */
const UNIT = 1.4
const SIGN = 5

/** The size with which a symbol begins where nothing says how large it is; `paper` is how large a millimetre of paper is. */
export function usualScale(symbol: DbSymbol, major: Major, paper: number): { sx: number; sy: number } {
  const { minX, maxX, minY, maxY } = symbol.bbox()
  const size = Math.max(maxX - minX, maxY - minY)
  if (size > LARGEST_SIGN) return { sx: 1, sy: 1 }
  if (major !== Major.arch) {
    const scale = size > UNIT ? paper : SIGN * paper
    return { sx: scale, sy: scale }
  }
  // What lies within a wall is as deep as that.
  const isInWall = Math.abs(minY + maxY) < 0.01
  return { sx: OPENING, sy: isInWall ? WALL : OPENING }
}
