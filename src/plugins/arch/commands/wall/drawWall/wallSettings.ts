/*
 * Describes what can be set for a new wall and turns the answers into wall data. The field list
 * gives each setting its control, default and limits; wallOf lays the answers over the default
 * wall, and the caller adds the axis. The arithmetic for sharing out the two widths is kept here
 * as a plain function, apart from the buttons that use it.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { MaterialNameEnum } from '../../../shared/materials.ts'
import { defaultWall, fireRatings, type WallParams, wallPurposes } from '../../../objects/wall/wallProps.ts'

export type WallKind = 'line' | 'arc' | 'rect'
export interface WallWidths {
  leftWidth: number
  rightWidth: number
}

/** What the panel asks for. */
export interface WallSettings {
  type: WallKind
  widths: WallWidths
  material: string
  wallHeight: number
  purpose: string
  fireproof: string
  /** 0 without. */
  leftInsulationWidth: number
  rightInsulationWidth: number
  hatchVisible: boolean
  hatchName: string
  hatchDensity: number
}

/**
 * The text key is made from group and value, so 'line' in 'kind' becomes arch.wall.kind.line. A
 * new value needs a text under that key.
 */
const named = (values: readonly string[], group: string) =>
  values.map((value) => ({ value, message: `arch.wall.${group}.${value}` }))

/**
 * The enum's value is what gets stored, while its key only picks the text.
 */
const materials = Object.entries(MaterialNameEnum)
  .filter(([key]) => key !== 'SOLID')
  .map(([key, value]) => ({ value, message: `arch.material.${key}` }))

const { leftWidth, rightWidth } = defaultWall
const size = { kind: 'number', unit: 'mm' } as const

/**
 * Both widths share one field because the buttons change them together; wallOf spreads them into
 * separate properties again.
 */
export const wallFields: readonly ParamField<WallSettings>[] = [
  {
    field: 'type',
    message: 'arch.wall.kind',
    kind: 'select',
    default: 'line',
    options: named(['line', 'arc', 'rect'], 'kind'),
  },
  { field: 'widths', message: 'arch.wall.widths', kind: 'wallWidths', default: { leftWidth, rightWidth } },
  {
    field: 'material',
    message: 'arch.wall.material',
    kind: 'select',
    default: defaultWall.material,
    options: materials,
  },
  { ...size, field: 'wallHeight', message: 'arch.wall.height', default: defaultWall.wallHeight, min: 1 },
  {
    field: 'purpose',
    message: 'arch.wall.purpose',
    kind: 'select',
    default: defaultWall.purpose,
    options: named(wallPurposes, 'purpose'),
  },
  {
    field: 'fireproof',
    message: 'arch.wall.fireproof',
    kind: 'select',
    default: defaultWall.fireproof,
    options: fireRatings.map((value) =>
      value === 'none' ? { value, message: 'arch.wall.fireproof.none' } : { value },
    ),
  },
  { ...size, field: 'leftInsulationWidth', message: 'arch.wall.leftInsulation', default: 0, min: 0 },
  { ...size, field: 'rightInsulationWidth', message: 'arch.wall.rightInsulation', default: 0, min: 0 },
  { field: 'hatchVisible', message: 'arch.wall.filled', kind: 'switch', default: defaultWall.hatchVisible },
  { field: 'hatchName', message: 'noun.property.pattern', kind: 'wallPattern', default: defaultWall.hatchName },
  {
    field: 'hatchDensity',
    message: 'word.scale',
    kind: 'number',
    default: defaultWall.hatchDensity,
    min: 0.01,
  },
]

/** A wall without its axis. */
export function wallOf({ type: _kind, widths, ...rest }: WallSettings): Omit<WallParams, 'type' | 'start' | 'end'> {
  // Later spreads win, so the settings replace the defaults. The chosen kind is left out because
  // it is a way of drawing: a rectangle is stored as straight walls, and the wall's own type comes
  // with its axis. Insulation has no switch in the panel, so a width above 0 turns it on.
  return {
    ...defaultWall,
    ...rest,
    ...widths,
    leftInsulation: rest.leftInsulationWidth > 0,
    rightInsulation: rest.rightInsulationWidth > 0,
    partnerIds: [],
  }
}

/** The buttons beside the widths. An odd total loses a unit in the middle, and `lost` brings it back at a side. */
export function alignedWidths(
  { leftWidth: left, rightWidth: right }: WallWidths,
  way: 'left' | 'mid' | 'right' | 'eachOther',
  lost = 0,
): { widths: WallWidths; lost: number } {
  const total = left + right
  // Swapping leaves the total as it is, so a lost unit is still owed and is passed on.
  if (way === 'eachOther') return { widths: { leftWidth: right, rightWidth: left }, lost }
  if (way === 'mid') {
    const half = Math.floor(total / 2)
    // A total of 241 gives 120 on each side and 1 lost. Pressed again, the total is 240 with no
    // remainder, and the earlier 1 is kept instead of being overwritten by 0.
    return { widths: { leftWidth: half, rightWidth: half }, lost: total - 2 * half || lost }
  }
  // Here the lost unit returns: 120 + 120 + 1 makes 241 on one side. The answer then carries 0, or
  // the next click would add it again.
  const whole = total + lost
  return { widths: way === 'left' ? { leftWidth: whole, rightWidth: 0 } : { leftWidth: 0, rightWidth: whole }, lost: 0 }
}
