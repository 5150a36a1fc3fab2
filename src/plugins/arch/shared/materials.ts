/** What walls and pillars are made of, and how each looks when it is cut. */

/** Stored as these words. `SOLID` is a filling, not a material. */
export const MaterialNameEnum = {
  SOLID: 'SOLID',
  RC: '钢筋砼',
  CONCRETE: '混凝土',
  CURTWALL: '玻璃幕墙',
  STONE: '石材',
  RUBBLE: '毛石',
  BRICK: '砖',
  FIRE_BRICK: '耐火砖',
  HOLBRICK: '空心砖',
  AERATED_BLOCK: '加气块',
  FILLED_WALL: '填充墙',
  PLASTER_BOARD: '石膏板',
  METAL: '金属',
} as const
export type MaterialName = (typeof MaterialNameEnum)[keyof typeof MaterialNameEnum]

const { SOLID, RC, CONCRETE, CURTWALL, STONE, RUBBLE, BRICK, FIRE_BRICK, METAL } = MaterialNameEnum

/** Hatch patterns by material. */
export const materialPatterns: Readonly<Record<MaterialName, string>> = {
  SOLID: 'SOLID',
  钢筋砼: '钢筋混凝土',
  混凝土: '混凝土',
  玻璃幕墙: 'GLASS',
  石材: '石材',
  毛石: '毛石',
  砖: '普通砖',
  耐火砖: '耐火砖',
  空心砖: '空心砖',
  加气块: 'ANSI37',
  填充墙: 'ANSI32',
  石膏板: '石膏板',
  金属: '金属',
}

/** Those that count as the second one where walls meet and are filled. */
const kin: Readonly<Record<string, MaterialName>> = { [CONCRETE]: RC, [RUBBLE]: STONE, [FIRE_BRICK]: BRICK }
const groupOf = (material: string): string => kin[material] ?? material

export const equalMaterial = (first: string, second: string): boolean => groupOf(first) === groupOf(second)

/** From this scale on sections are too small for patterns. */
const COARSE = 100

/** The pattern while walls and pillars are filled by their material. */
export function getWallColumnFillingHatchName(drawingRatio: number, material: string): string {
  const group = groupOf(material)
  return group === RC && drawingRatio >= COARSE ? SOLID : (materialPatterns[group as MaterialName] ?? SOLID)
}

export interface Filling {
  material: string
  drawingRatio: number
  /** The user's own choice. */
  hatchVisible?: boolean
  /** The drawing fills sections by their material: `wallColumnFilling` of its architecture settings. */
  isFilling?: boolean
  /** Pillars of metal are filled as well. */
  isPillar?: boolean
}

/** Whether a cut wall or pillar is filled. */
export function isFilled({ material, drawingRatio, hatchVisible, isFilling, isPillar }: Filling): boolean {
  if (material === CURTWALL && !isPillar) return false
  if (hatchVisible || !isFilling) return Boolean(hatchVisible)
  const group = groupOf(material)
  return (
    group === RC ||
    (drawingRatio < COARSE && ([BRICK, STONE].some((m) => m === group) || (!!isPillar && material === METAL)))
  )
}
