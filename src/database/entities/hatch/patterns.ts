import type { Point } from '#geometry/base/types.ts'
import type { PatternLineData } from './patternLines.ts'
import { type Stroke, tilePattern } from './tile.ts'

/** The patterns that every drawing knows. Lengths are millimetres on paper; the scale of a hatch makes them fit. */

/** Corners of a chain as x, y, x, y …; a single one is a dot. */
type Chain = readonly number[]

function strokesOf(chain: Chain): Stroke[] {
  const points: Point[] = []
  for (let i = 0; i < chain.length; i += 2) points.push({ x: chain[i], y: chain[i + 1] })
  return points.length === 1 ? [[points[0], points[0]]] : points.slice(1).map((p, i) => [points[i], p])
}

const tile = (width: number, height: number, ...chains: Chain[]): PatternLineData[] =>
  tilePattern(width, height, chains.flatMap(strokesOf))

/** Continuous lines at 45 degrees, the spacing of their group apart, each so far right of the first. */
const slanted = (spacing: number, ...places: number[]): PatternLineData[] => places.map((x) => [45, x, 0, 0, spacing])

const concrete = tile(
  24,
  24,
  [3, 4, 6, 5, 4, 8, 3, 4],
  [14, 2, 18, 3, 15, 6, 14, 2],
  [10, 12, 13, 15, 9, 16, 10, 12],
  [20, 13, 22, 17, 18, 17, 20, 13],
  [4, 19, 8, 20, 5, 22, 4, 19],
  [16, 21],
  [9, 5],
  [21, 8],
  [12, 9],
  [2, 13],
  [15, 11],
  [6, 15],
  [12, 19],
  [20, 22],
  [1, 1],
)
const brick = slanted(3, 0)
const stone = tile(
  24,
  16,
  [0, 6, 8, 8, 16, 5, 24, 6],
  [8, 8, 6, 14, 0, 14],
  [6, 14, 14, 16, 18, 12, 24, 14],
  [16, 5, 18, 12],
  [14, 0, 16, 5],
)
const insulation = tile(8, 12, [0, 1, 2, 2, 4, 6, 6, 10, 8, 11], [0, 11, 2, 10, 4, 6, 6, 2, 8, 1], [0, 0, 8, 0])
const wood = tile(
  30,
  12,
  [0, 2, 10, 3, 20, 2, 30, 2],
  [0, 5, 8, 6, 14, 8, 20, 6, 30, 5],
  [0, 9, 10, 10, 20, 10, 30, 9],
  [10, 5, 14, 6, 18, 5],
)
const earth = tile(
  24,
  12,
  [0, 0, 4, 4],
  [3, 0, 7, 4],
  [6, 0, 10, 4],
  [12, 4, 16, 0],
  [15, 4, 19, 0],
  [18, 4, 22, 0],
  [0, 10, 4, 6],
  [3, 10, 7, 6],
  [6, 10, 10, 6],
  [12, 6, 16, 10],
  [15, 6, 19, 10],
  [18, 6, 22, 10],
)
const gravel = tile(
  20,
  20,
  [2, 3, 5, 2, 8, 4, 7, 7, 3, 7, 2, 3],
  [12, 5, 15, 3, 18, 5, 17, 9, 13, 8, 12, 5],
  [4, 12, 8, 11, 10, 14, 7, 17, 4, 16, 4, 12],
  [13, 14, 16, 13, 18, 16, 15, 18, 13, 14],
)
const sand = tile(
  16,
  16,
  [1, 2],
  [5, 1],
  [9, 3],
  [14, 1],
  [3, 6],
  [7, 7],
  [12, 6],
  [1, 10],
  [5, 11],
  [10, 10],
  [15, 9],
  [3, 14],
  [8, 14],
  [12, 13],
)
const steel = slanted(6, 0, 2)

const patterns: Readonly<Record<string, readonly PatternLineData[]>> = {
  // Angle steel, the one that stands in for a name that nobody knows.
  ANGLE: [
    [0, 0, 0, 0, 7, 5, -2],
    [90, 0, 0, 0, 7, 5, -2],
  ],
  ANSI31: brick,
  ANSI32: slanted(9, 0, 4),
  ANSI33: [...slanted(6, 0), [45, 4, 0, 0, 6, 3, -1.5]],
  ANSI34: slanted(14, 0, 4, 8, 12),
  ANSI35: [...slanted(6, 0), [45, 4, 0, 0, 6, 8, -1.5, 0, -1.5]],
  ANSI36: [[45, 0, 0, 5.5, 3, 8, -1.5, 0, -1.5]],
  ANSI37: [...slanted(3, 0), [135, 0, 0, 0, 3]],
  ANSI38: [...slanted(3, 0), [135, 0, 0, 6, 3, 8, -4]],
  LINE: [[0, 0, 0, 0, 3]],
  DASH: [[0, 0, 0, 3, 3, 3, -3]],
  DOTS: [[0, 0, 0, 1.5, 1.5, 0, -3]],
  CROSS: tile(8, 8, [0, 2, 4, 2], [2, 0, 2, 4]),
  NET: [
    [0, 0, 0, 0, 3],
    [90, 0, 0, 0, 3],
  ],
  // Its spacings are those of the drawing's grid.
  GRID: [
    [0, 0, 0, 0, 1],
    [90, 0, 0, 0, 1],
  ],
  HONEY: tile(
    6,
    2 * Math.sqrt(3),
    [0, 0, 2, 0, 3, Math.sqrt(3), 5, Math.sqrt(3), 6, 0],
    [2, 0, 3, -Math.sqrt(3)],
    [5, Math.sqrt(3), 6, 2 * Math.sqrt(3)],
  ),
  BRICK: [
    [0, 0, 0, 0, 2],
    [90, 0, 0, 2, 3, 2, -2],
  ],
  HERRINGBONE: tile(
    8,
    8,
    [0, 0, 4, 4],
    [4, 4, 8, 0],
    [0, 4, 2, 6],
    [2, 6, 0, 8],
    [4, 0, 8, 4],
    [8, 4, 4, 8],
    [4, 8, 0, 4],
  ),
  TILE: tile(12, 12, [0, 0, 12, 0], [0, 0, 0, 12]),
  PLANK: [
    [0, 0, 0, 0, 3],
    [90, 0, 0, 3, 12, 3, -9],
  ],
  CONCRETE: concrete,
  EARTH: earth,
  GRAVEL: gravel,
  SAND: sand,
  STONE: stone,
  WOOD: wood,
  STEEL: steel,
  INSULATION: insulation,
  GLASS: tile(16, 16, [2, 2, 6, 6], [4, 2, 7, 5], [10, 10, 14, 14], [12, 10, 15, 13]),
  GRASS: tile(16, 12, [2, 2, 1, 5], [2, 2, 2, 6], [2, 2, 3, 5], [10, 8, 9, 11], [10, 8, 10, 12], [10, 8, 11, 11]),
  WATER: [
    [0, 0, 0, 0, 6, 12, -4],
    [0, 3, 2, 0, 6, 6, -10],
    [0, 5, 4, 0, 6, 2, -14],
  ],
}

/** What sections of buildings are filled with, by the names that the drawing office uses. */
const materials: typeof patterns = {
  普通砖: brick,
  空心砖: [...slanted(3, 0), [135, 0, 0, 0, 9]],
  耐火砖: patterns.ANSI35,
  混凝土: concrete,
  钢筋混凝土: [...concrete, ...slanted(12, 0)],
  毛石: stone,
  石材: slanted(9, 0, 2),
  金属: steel,
  木材: wood,
  夯实土壤: earth,
  砂灰土: sand,
  砾石: gravel,
  保温材料: insulation,
  石膏板: [[90, 0, 0, 0, 1.5]],
}

const all = new Map(Object.entries({ ...patterns, ...materials }))

export const patternNames: readonly string[] = [...all.keys()]
export const hasName = (name: string | undefined): name is string => name !== undefined && all.has(name)
/** The lines of a pattern in its own size; nobody may change them. */
export const getPattern = (name: string): readonly PatternLineData[] | undefined => all.get(name)
