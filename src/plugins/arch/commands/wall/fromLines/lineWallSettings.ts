import type { ParamField } from '#common/program/paramFields.ts'

/** What the panel asks for. Each total is the sum of its two sides. */
export interface LineWallSettings {
  /** "line" for what somebody has drawn, else the axes of the drawing. */
  cmdType: 'line' | 'axis'
  totalWidth: number
  leftWidth: number
  rightWidth: number
  outerWallTotalWidth: number
  outerWallOuterWidth: number
  outerWallInterWidth: number
}

const size = { kind: 'linear-unit' } as const
const isAxis = ({ cmdType }: LineWallSettings): boolean => cmdType !== 'line'
const total = { ...size, min: 1 }
const side = { ...size, min: 0 }

export const lineWallFields: readonly ParamField<LineWallSettings>[] = [
  {
    field: 'cmdType',
    message: 'arch.singleLineToWall.from',
    kind: 'select',
    default: 'axis',
    options: (['axis', 'line'] as const).map((value) => ({ value, message: `arch.singleLineToWall.from.${value}` })),
  },
  { ...total, field: 'totalWidth', message: 'arch.singleLineToWall.total', default: 200 },
  { ...side, field: 'leftWidth', message: 'arch.wall.leftWidth', default: 100 },
  { ...side, field: 'rightWidth', message: 'arch.wall.rightWidth', default: 100 },
  {
    ...total,
    field: 'outerWallTotalWidth',
    message: 'arch.singleLineToWall.outerTotal',
    default: 300,
    when: isAxis,
  },
  { ...side, field: 'outerWallOuterWidth', message: 'arch.singleLineToWall.outside', default: 200, when: isAxis },
  { ...side, field: 'outerWallInterWidth', message: 'arch.singleLineToWall.inside', default: 100, when: isAxis },
]

const groups = [
  ['totalWidth', 'leftWidth', 'rightWidth'],
  ['outerWallTotalWidth', 'outerWallOuterWidth', 'outerWallInterWidth'],
] as const

/** A new total is halved; a new side leaves the rest to the other one, or makes the wall thicker. */
export function linkWidths(params: LineWallSettings, field: string, value: unknown): LineWallSettings {
  const next = { ...params, [field]: value }
  const group = groups.find((names) => (names as readonly string[]).includes(field))
  if (!group) return next
  const [whole, first, second] = group
  const changed = Number(value)
  if (field === whole) return { ...next, [first]: changed / 2, [second]: changed / 2 }
  const other = field === first ? second : first
  const sum = changed + params[other]
  return sum > params[whole] ? { ...next, [whole]: sum } : { ...next, [other]: params[whole] - changed }
}
