/*
 * Reads and writes attributes of an entity by key or dotted path, as the rows of the property
 * palette name them, and carries style from one place to another. Reading fills in what a record
 * leaves out, so writing has to turn such words back into stored values, which matters for
 * opacity. Changes to an entity go through its updateAttrs, whose recipe writes into a draft. The
 * print functions work out a colour from a pen first and then write it over the entity's own. What
 * an entity refers to is gathered from its attributes, its line type and the refs that its class
 * declares.
 */
import { aci2gray, hex2aci, rgb2hex } from '#common/colors/color.ts'
import { LinearUnitEnum } from '#common/numbers/linearUnits.ts'
import type { DbEntity, EntityAttrs } from './entity.ts'
import { RefIdType } from './enums.ts'
import { lineWeightList } from '../tables/lineTypes.ts'
import { readRefs } from '../references/refs.ts'

export type PropertyKind =
  | 'string'
  | 'number'
  | 'int-number'
  | 'select'
  | 'switch'
  | 'color'
  | 'layer'
  | 'line-type'
  | 'line-weight'
  | 'linear-unit'
  | 'angle-unit'
  | 'to-angle'
  | 'point'
  | 'hatch'
  | 'text'

/** The choices of a row that says yes or no. */
export const YES_OR_NO_OPTIONS = [
  { value: true, labelIntlId: 'noun.yes' },
  { value: false, labelIntlId: 'noun.no' },
]

/** One row of the property palette. */
export interface PropertyItem {
  /** Attribute path, or a key that the class answers itself. */
  name: string
  intlId: string
  intlParams?: Record<string, unknown>
  kind: PropertyKind
  /** The palette reads all values again after a change. */
  reload?: boolean
  options?: { value: unknown; labelIntlId?: string; label?: string }[]
  disabled?: boolean
  /** Steers the palette only; nothing is committed. */
  nonCommit?: boolean
  enableEdit?: Record<string, unknown>[]
  /** Limits of a number. What the object refuses lies beyond them, so that the field can say so. */
  min?: number
  max?: number
}

export interface PropertyGroup {
  groupIntlId: string
  items: PropertyItem[]
}

/** One pen of a plot style. */
export interface PenRecord {
  color: string
  grayscale?: boolean
  lineweight: number
  linetype: number
  screen: number | string
}

export interface FormatOptions {
  setColor?: boolean
  setLineWeight?: boolean
  setLineType?: boolean
  setLineTypeScale?: boolean
  setLayer?: boolean
  /** Of dimensions, texts, hatches and polylines: what only these have. */
  setDimension?: boolean
  setText?: boolean
  setHatch?: boolean
  setPolylinePlus?: boolean
  [key: string]: unknown
}

/**
 * A pen of this colour leaves the entity its own colour index.
 */
const BY_LAYER_PEN = '-1'
const FIXED_WHITE = '255'
const GRAY = '8'
/**
 * A pen with this line type leaves the entity the one it has.
 */
const OWN_LINE_TYPE = 31

export function baseGroups(entity: DbEntity): PropertyGroup[] {
  // A drawing without the setting counts as decimal.
  const decimal = (entity.drawing.systemVariable.linearUnits ?? LinearUnitEnum.Decimal) === LinearUnitEnum.Decimal
  return [
    {
      groupIntlId: 'noun.routine',
      items: [
        { name: 'color', intlId: 'word.color', kind: 'color' },
        { name: 'layerId', intlId: 'noun.layer', kind: 'layer', intlParams: { upper: true }, reload: true },
        { name: 'lineType', intlId: 'noun.lineType', kind: 'line-type' },
        { name: 'lineTypeScale', intlId: 'noun.lineTypeScale', kind: decimal ? 'linear-unit' : 'number' },
        { name: 'lineWeight', intlId: 'noun.lineWeight', kind: 'line-weight' },
        { name: 'opacity', intlId: 'noun.opacity', kind: 'string' },
      ],
    },
  ]
}

/**
 * A step that is missing gives undefined for the whole path: 'text.gap' read from an empty record
 * doesn't throw.
 */
export function readPath(record: unknown, path: string): unknown {
  return path.split('.').reduce<any>((value, key) => value?.[key], record)
}

export function writePath(draft: any, path: string, value: unknown): void {
  const keys = path.split('.')
  const last = keys.pop() as string
  let holder = draft
  for (const key of keys) {
    // Whatever isn't an object gives way to a new one, so that the next step has something to
    // write into: 'text.gap' on an empty record makes the group text first. Lists are objects and
    // stay.
    if (typeof holder[key] !== 'object' || holder[key] === null) holder[key] = {}
    holder = holder[key]
  }
  holder[last] = value
}

export function readProperty(entity: DbEntity, key: string): unknown {
  const { attrs } = entity
  switch (key) {
    case 'color':
      // An empty text reads as ByLayer too, not only a missing one.
      return attrs.color || 'ByLayer'
    case 'lineType':
      return attrs.lineType || 'ByLayer'
    case 'lineWeight':
      return attrs.lineWeight ?? entity.lineWeight
    case 'lineTypeScale':
      return attrs.lineTypeScale ?? 1
    case 'opacity':
      // Zero is an opacity of its own, so the test is for undefined and not for a falsy value. Of
      // the negative numbers -2 reads as ByBlock, the others as ByLayer.
      if (attrs.opacity !== undefined && attrs.opacity >= 0) return attrs.opacity
      return attrs.opacity === -2 ? 'ByBlock' : 'ByLayer'
    default:
      return readPath(attrs, key)
  }
}

/**
 * The way back from what readProperty shows: the two words become -1 and -2, and a number must lie
 * from 0 to 90. So '45' gives 45, while 91 and 'abc' give undefined.
 */
function opacityValue(value: unknown): number | undefined {
  if (value === 'ByLayer') return -1
  if (value === 'ByBlock') return -2
  // Number('') and Number(null) are both 0, which would pass as an opacity, so they are made NaN;
  // that fails both comparisons below.
  const number = value === '' || value === null ? Number.NaN : Number(value)
  return number >= 0 && number <= 90 ? number : undefined
}

export function writeProperty(entity: DbEntity, key: string, value: unknown): void {
  const stored = key === 'opacity' ? opacityValue(value) : value
  // A refused opacity leaves the entity as it was. For other keys undefined is a value like any
  // other and is written.
  if (key === 'opacity' && stored === undefined) return
  entity.updateAttrs((draft) => writePath(draft, key, stored))
}

/**
 * An option that is left out counts as yes; only an explicit false keeps the entity's own value.
 * Opacity goes along whatever the options say.
 */
export function format(entity: DbEntity, base: DbEntity, options: FormatOptions = {}): void {
  const from = base.attrs
  entity.updateAttrs((draft) => {
    if (options.setColor !== false) draft.color = from.color
    if (options.setLineWeight !== false) draft.lineWeight = from.lineWeight
    if (options.setLineType !== false) draft.lineType = from.lineType
    if (options.setLineTypeScale !== false) draft.lineTypeScale = from.lineTypeScale
    if (options.setLayer !== false) draft.layerId = base.layer?.selId
    draft.opacity = from.opacity
  })
}

/** What the content of a block takes over when it is made from an entity. */
export function cloneComputedStyle(entity: DbEntity, target: EntityAttrs): void {
  // Writes into target itself and fills only what is empty there. Target must therefore be a
  // record that no object holds yet, since held ones are frozen in development.
  target.color ||= 'ByBlock'
  target.lineType ||= 'ByBlock'
  target.lineWeight ||= -2
  target.layerId ||= entity.attrs.layerId
}

/** Takes whatever has a colour. */
export function getPrintStyleColor(
  entity: { readonly color: string; readonly attrs: { color?: string } },
  pen: Pick<PenRecord, 'color' | 'grayscale'>,
): string {
  // The colour needs an index, or this becomes the text 'undefined'. updatePrintPreviewAttrs makes
  // sure of it before it calls.
  const own = String(hex2aci(entity.color))
  if (!pen.grayscale) return pen.color === BY_LAYER_PEN ? own : pen.color === FIXED_WHITE ? GRAY : pen.color
  // In grayscale, colour '7' has no source and prints black; any other index goes through
  // aci2gray. When the pen leaves the colour to the entity, the stored attribute is compared with
  // '7', not entity.color.
  const source =
    pen.color === BY_LAYER_PEN
      ? entity.attrs.color === '7'
        ? undefined
        : own
      : pen.color === '7'
        ? undefined
        : pen.color
  return source === undefined ? '#000000' : rgb2hex(aci2gray(source))
}

export function updatePrintPreviewAttrs(
  entity: DbEntity,
  pen: PenRecord,
  hasLineweight: boolean,
  lineType: string,
): void {
  // Without a colour index nothing is changed at all, neither line weight nor line type.
  if (hex2aci(entity.color) === undefined) return
  const color = getPrintStyleColor(entity, pen)
  const screen = Number(pen.screen)
  entity.updateAttrs((draft) => {
    if (color !== entity.color) draft.color = color
    // Pen weights count from 1, so weight 1 takes the first entry of the list; 0 leaves the entity
    // its own.
    if (pen.lineweight !== 0) draft.lineWeight = hasLineweight ? lineWeightList[pen.lineweight - 1] : 0
    if (pen.linetype !== OWN_LINE_TYPE) draft.lineType = lineType
    // Leaves only the opacity alone: what was written to the draft above stays.
    if (Number.isNaN(screen) || screen === 100) return
    const o = draft.opacity ?? 0
    // An entity with no opacity, or a negative one such as -1 for ByLayer, takes it from the
    // screen alone: screen 60 gives 40.
    if (o <= 0) draft.opacity = 100 - screen
    else if (o !== 100) draft.opacity = o >= 50 ? 100 - ((100 - o) * screen) / 100 : 100 - (o * screen) / 100
  }, true)
}

export function getRefIds(entity: DbEntity): { type: RefIdType; value: string }[] {
  const { attrs, drawing } = entity
  const found: { type: RefIdType; value: string }[] = []
  if (attrs.layerId) found.push({ type: RefIdType.Layer, value: attrs.layerId })
  for (const value of attrs.reactorIds ?? []) found.push({ type: RefIdType.DimAssoc, value })
  const name = entity.lineTypeName
  // A line type that the drawing doesn't know gives no reference, and neither do text styles of
  // its shapes that the drawing lacks.
  const record = name ? drawing.getLineTypeMap().get(name) : undefined
  if (record) {
    found.push({ type: RefIdType.LineType, value: name })
    for (const { styleId } of record.shapeItems)
      if (styleId && drawing.hasObject(styleId)) found.push({ type: RefIdType.TextStyle, value: styleId })
  }
  // Read from the constructor, so that the entity's own class decides which paths hold ids. Refs
  // without a type are passed over. The same id may be found more than once.
  for (const ref of (entity.constructor as typeof DbEntity).refs) {
    if (ref.type === undefined) continue
    for (const value of readRefs(attrs, ref.path)) found.push({ type: ref.type, value })
  }
  return found
}
