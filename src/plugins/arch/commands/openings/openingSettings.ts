/*
 * Defines the settings for new openings, the panel fields that ask for them, and what they come to
 * for a single opening. The fields are made for one drawing, since the type names and the default
 * numbering come from its number setting. Conditions on the current values, mainly the kind and
 * the insert mode, decide which fields are shown. For placing, `openingRecord` picks the values of
 * the chosen kind and turns them into scales and custom properties.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { messageOfName } from '#common/storedNames.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { bayPorts } from '../../objects/opening/bayWindow.ts'
import { holeTypes } from '../../objects/opening/holes.ts'
import { prefixOfType } from '../../objects/opening/numbering.ts'
import { isBay, type OpeningParams, type SpecialDoor } from '../../objects/opening/openingProps.ts'
import { getNumberSetting } from '../../shared/numberSetting.ts'
import { doorWindowTypes, InsertMode } from '../../shared/openingKinds.ts'

const { door, window, hole, mainDoor, openFan, trapezoidalWindow, rectangularBayWindow } = doorWindowTypes
export type OpeningKind = typeof door | typeof window | typeof hole
export const openingKinds = [door, window, hole] as const
export type InsertModeName = (typeof InsertMode)[keyof typeof InsertMode]

/** `SIZE` and `ORDER` as the numbering setting has them; `OWN` is a number that somebody types. */
export type Numbering = 'SIZE' | 'ORDER' | 'OWN'

/** Where the panel of new openings keeps what was used last. */
export const OPENING_SETTINGS = 'doorWindowParams'

/** What the panel asks. Each kind of opening keeps its own values while another one is being placed. */
export interface OpeningSettings {
  kind: OpeningKind
  doorSymbol: string
  windowSymbol: string
  doorStyle: SpecialDoor
  windowStyle: SpecialDoor
  holeType: string
  doorType: string
  windowType: string
  holeLabel: string
  doorWidth: number
  windowWidth: number
  holeWidth: number
  doorHeight: number
  windowHeight: number
  holeHeight: number
  /**
   * 0, the default, means that nothing was typed; `mainLeafWidth` then works one out.
   */
  mainDoorWidth: number
  openFanWidth: number
  thresholdHeight: number
  sillHeight: number
  bottomHeight: number
  numbering: Numbering
  number: string
  insertMode: InsertModeName
  distance: number
  count: number
}

type Field = ParamField<OpeningSettings>
type Is = (settings: OpeningSettings) => boolean

/**
 * These two modes take `count`, while `hasDistance` picks the ones that take `distance`; no mode
 * asks for both.
 */
export const isDivided = (mode: InsertModeName): boolean =>
  mode === InsertMode.AxisEquallyInsert || mode === InsertMode.WallEquallyInsert
export const hasDistance: Is = ({ insertMode }) =>
  insertMode === InsertMode.AxisInsert || insertMode === InsertMode.StackWidthInsert
const of =
  (kind: OpeningKind): Is =>
  (settings) =>
    settings.kind === kind
/**
 * In `FullInsert` no width is asked for, nor that of a leaf; the heights stay.
 */
const isSized: Is = ({ insertMode }) => insertMode !== InsertMode.FullInsert

/**
 * Limits a length to between 1 and 100000 unless the caller passes another lower limit; 0 is
 * passed where nothing is a fair answer, as for thresholds and leaves.
 */
const length = (field: Field['field'], message: string, value: number, when: Is, min = 1): Field => ({
  ...{ field, message, kind: 'number', default: value, min, max: 100_000, unit: 'mm', when },
})

/** Chosen above the fields. */
const unseen = (field: Field['field'], value: string): Field => ({
  ...{ field, message: 'arch.opening.kind', kind: 'text', default: value, when: () => false },
})

export const styleOptions = {
  [door]: ['', mainDoor, openFan],
  [window]: ['', trapezoidalWindow, rectangularBayWindow],
} as const
/**
 * The plain style is an empty string, which can't name a message, so `plain` stands in for it
 * there.
 */
const style = (field: 'doorStyle' | 'windowStyle', kind: typeof door | typeof window): Field => ({
  ...{ field, message: 'arch.opening.style', kind: 'select', default: '', when: of(kind) },
  options: styleOptions[kind].map((value) => ({ value, message: `arch.opening.style.${value || 'plain'}` })),
})

/** With the types and the rule of the drawing's numbering setting. */
export function openingFields(drawing: DbDrawing): Field[] {
  const { properties } = getNumberSetting(drawing)
  const type = (field: 'doorType' | 'windowType' | 'holeLabel', kind: OpeningKind): Field => {
    const names = (properties[kind] as { name: string }[]).map(({ name }) => name)
    const options = names.map((value) => ({ value, message: messageOfName(value) }))
    // With no type of that kind in the number setting, the list is empty and the default is an
    // empty string.
    return { field, message: 'arch.opening.type', kind: 'select', default: names[0] ?? '', options, when: of(kind) }
  }
  // Joins the kind with `isSized`, for the widths; heights use `of` alone, as they are asked for
  // in every mode.
  const sized =
    (kind: OpeningKind): Is =>
    (settings) =>
      settings.kind === kind && isSized(settings)
  return [
    unseen('kind', door),
    unseen('doorSymbol', ''),
    unseen('windowSymbol', ''),
    unseen('holeType', holeTypes.lintel),
    style('doorStyle', door),
    style('windowStyle', window),
    type('doorType', door),
    type('windowType', window),
    type('holeLabel', hole),
    length('doorWidth', 'arch.doorWindow.width', 900, sized(door)),
    length('windowWidth', 'arch.doorWindow.width', 1500, sized(window)),
    length('holeWidth', 'arch.doorWindow.width', 900, sized(hole)),
    length('mainDoorWidth', 'arch.opening.mainDoorWidth', 0, (s) => sized(door)(s) && s.doorStyle === mainDoor, 0),
    length('openFanWidth', 'arch.opening.openFanWidth', 0, (s) => sized(door)(s) && s.doorStyle === openFan, 0),
    length('doorHeight', 'arch.doorWindow.height', 2100, of(door)),
    length('windowHeight', 'arch.doorWindow.height', 1500, of(window)),
    length('holeHeight', 'arch.doorWindow.height', 2100, of(hole)),
    length('thresholdHeight', 'arch.doorWindow.thresholdHeight', 0, of(door), 0),
    length('sillHeight', 'arch.doorWindow.sillHeight', 900, of(window), 0),
    length('bottomHeight', 'arch.doorWindow.bottomHeight', 0, of(hole), 0),
    {
      ...{ field: 'numbering', message: 'arch.opening.numbering', kind: 'select', default: properties.numberRule },
      options: (['SIZE', 'ORDER', 'OWN'] as const).map((value) => ({
        value,
        message: `arch.opening.numbering.${value}`,
      })),
    },
    {
      ...{ field: 'number', message: 'arch.doorWindow.number', kind: 'text', default: '' },
      when: ({ numbering }) => numbering === 'OWN',
    },
    {
      ...{ field: 'insertMode', message: 'arch.opening.insertMode', kind: 'select', default: InsertMode.FreeInsert },
      options: Object.values(InsertMode).map((value) => ({ value, message: `arch.opening.mode.${value}` })),
    },
    length('distance', 'arch.opening.distance', 200, hasDistance, 0),
    {
      ...{ field: 'count', message: 'arch.opening.count', kind: 'number', default: 2, min: 1, step: 1 },
      when: ({ insertMode }) => isDivided(insertMode),
    },
  ]
}

// ----- what the settings mean for one opening -----

export const widthOf = (settings: OpeningSettings): number => settings[`${settings.kind}Width`]
/**
 * A hole has no symbol and gets an empty string, as it does in `specialOf`.
 */
export const symbolOf = ({ kind, doorSymbol, windowSymbol }: OpeningSettings): string =>
  kind === door ? doorSymbol : kind === window ? windowSymbol : ''
export const specialOf = ({ kind, doorStyle, windowStyle }: OpeningSettings): SpecialDoor =>
  kind === door ? doorStyle : kind === window ? windowStyle : ''
/**
 * Bay windows are special as well but have no leaves, so a test for a non-empty form wouldn't do.
 */
export const isBuiltOfLeaves = (special: SpecialDoor | undefined): boolean =>
  special === mainDoor || special === openFan

/** How much of the wall an opening takes: bay windows reach farther in front of it. */
export function widthInWall(special: SpecialDoor | undefined, width: number): number {
  // The right port counts to both sides of the middle: at an x of 900 the opening takes 1800,
  // whatever `width` is.
  return isBay(special) ? 2 * bayPorts(special, width).right.x : width
}

/** Joiners count in such steps. */
const LEAF_STEP = 50

/**
 * How wide the main leaf of a door is: as it was typed, where that leaves room for the other one. Else it takes two thirds,
 * 600 of a door of 900.
 */
export const mainLeafWidth = (width: number, typed: number): number =>
  typed > 0 && typed < width ? typed : Math.floor((2 * width) / 3 / LEAF_STEP) * LEAF_STEP || (2 * width) / 3

/**
 * Returns a copy with both leaf widths settled against `doorWidth`, so a record doesn't carry a
 * leaf of 0 or one as wide as the door.
 */
export function leavesWithin(settings: OpeningSettings): OpeningSettings {
  const { doorWidth, mainDoorWidth, openFanWidth } = settings
  // With nothing typed, a door of 800 gives 500: two thirds are 533, rounded down to a step of 50.
  // A door of 60 would round to 0, so it gets the plain two thirds, 40.
  const within = (leaf: number) => mainLeafWidth(doorWidth, leaf)
  return { ...settings, mainDoorWidth: within(mainDoorWidth), openFanWidth: within(openFanWidth) }
}

/**
 * `symbolId` is left out for holes and special forms; a door built of leaves has it in
 * `customedProps` instead.
 */
export interface OpeningRecord {
  symbolId?: string
  sx: number
  sy: number
  sz: number
  customedProps: Partial<OpeningParams>
}

/** The attributes of an opening of that width, apart from its place. A wall gives its thickness at once. */
export function openingRecord(settings: OpeningSettings, width: number, thickness: number): OpeningRecord {
  const { kind, holeType, numbering } = settings
  const special = specialOf(settings)
  const symbolId = symbolOf(settings)
  // What is told of the leaves belongs to the width in the panel.
  const factor = width / widthOf(settings)
  // The key under which the leaf width is stored, and at the same time the sign that there are
  // leaves.
  const leaf = special === mainDoor || special === openFan ? (`${special}Width` as const) : undefined
  // The three kinds keep their lower edge under different names; a hole also stores the wall's
  // thickness as its depth.
  const ofKind: Partial<OpeningParams> =
    kind === hole
      ? { type: settings.holeLabel, bottomHeight: settings.bottomHeight, holeType, holeDepth: thickness }
      : kind === window
        ? { type: settings.windowType, sillHeight: settings.sillHeight }
        : { type: settings.doorType, thresholdHeight: settings.thresholdHeight }
  // `width` may differ from the one in the panel, and the leaf grows with it: 600 typed for a door
  // of 900 becomes 800 in one of 1200.
  const customedProps: Partial<OpeningParams> = {
    name: kind,
    width,
    height: settings[`${kind}Height`],
    specialDoor: special,
    isAutoTag: numbering !== 'OWN',
    ...ofKind,
    ...(leaf && { symbolId, [leaf]: leavesWithin(settings)[leaf] * factor }),
  }
  // The scale says nothing of a bay window's size, which is in the `width` property alone.
  if (isBay(special)) return { sx: 1, sy: 1, sz: 1, customedProps }
  // A door is as deep as it is wide, so one of 900 in a wall of 200 is scaled by 900 both ways; a
  // window of 1500 there gets 1500 by 200.
  const depth = kind === door ? width : thickness
  return { ...(kind !== hole && !special && { symbolId }), sx: width, sy: depth, sz: width, customedProps }
}

/** What its numbers begin with. */
export const prefixFor = (drawing: DbDrawing, { name = '', type = '' }: Partial<OpeningParams>): string =>
  prefixOfType(drawing, name, type)
