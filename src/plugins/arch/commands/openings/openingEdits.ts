/*
 * Reads a placed opening into panel values, checks changed values and writes them back. The fields
 * borrow their definitions from the panel for new openings. `refusalOf` just judges and alters
 * nothing; `changeOpening` writes without checking, so the refusal has to be asked for first. Both
 * go by which keys are present in the changes, and fill in the rest from the opening as it stands.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { prefixOfType } from '../../objects/opening/numbering.ts'
import type { DbCustomDoorWindow } from '../../objects/opening/opening.ts'
import { isBay, type OpeningParams, type SpecialDoor } from '../../objects/opening/openingProps.ts'
import { freeStretches, hasRoom, lengthAlong } from '../../objects/wall/freeStretch.ts'
import { isWall } from '../../objects/wall/wallProps.ts'
import { doorWindowTypes } from '../../shared/openingKinds.ts'
import {
  isBuiltOfLeaves,
  mainLeafWidth,
  type Numbering,
  type OpeningKind,
  openingFields,
  widthInWall,
} from './openingSettings.ts'

const { door, window, hole } = doorWindowTypes

/** What the panel of a placed opening shows. */
export interface OpeningValues {
  symbolId: string
  specialDoor: SpecialDoor
  leafWidth: number
  holeType: string
  highWindow: boolean
  type: string
  width: number
  height: number
  /** Of its threshold, its sill or its lower edge. */
  typeHeight: number
  numbering: Numbering
  tag: string
}

/**
 * Reads the present state into plain values: a missing leaf width or `typeHeight` becomes 0, a
 * missing symbol or form an empty string. A number that isn't automatic shows as `OWN`.
 */
export function openingValues(opening: DbCustomDoorWindow): OpeningValues {
  const { customedProps: props, attrs } = opening
  const { specialDoor = '', mainDoorWidth, openFanWidth, numberSettingParams, isAutoTag } = props
  return {
    symbolId: attrs.symbolId || props.symbolId || '',
    specialDoor,
    leafWidth: Math.round((specialDoor === doorWindowTypes.openFan ? openFanWidth : mainDoorWidth) ?? 0),
    holeType: props.holeType ?? '',
    highWindow: Boolean(props.highWindow),
    type: props.type,
    width: props.width,
    height: props.height,
    typeHeight: Number(opening.getPropertyByKey('typeHeight') ?? 0),
    numbering: isAutoTag ? numberSettingParams.numberOrder : 'OWN',
    tag: props.tag,
  }
}

type Field = ParamField<OpeningValues>

/** The same questions as for new openings, under the names of one that stands. */
export function editFields(drawing: DbDrawing, kind: OpeningKind): Field[] {
  const known = openingFields(drawing)
  const like = (name: string, field: Field['field'], when?: (values: OpeningValues) => boolean): Field => {
    // The old condition tests settings that `OpeningValues` doesn't have, such as `kind` and
    // `insertMode`, so it is dropped. The name has to be among the known fields, or the
    // destructuring throws.
    const { when: _new, ...rest } = known.find((one) => one.field === name) as (typeof known)[number]
    return { ...rest, field, ...(when && { when }) }
  }
  const heights = { [door]: 'thresholdHeight', [window]: 'sillHeight', [hole]: 'bottomHeight' } as const
  const typeName = { [door]: 'doorType', [window]: 'windowType', [hole]: 'holeLabel' } as const
  const hasLeaf = ({ specialDoor }: OpeningValues) => isBuiltOfLeaves(specialDoor)
  const high: Field = { field: 'highWindow', message: 'arch.opening.highWindow', kind: 'switch', default: false }
  return [
    kind === hole ? like('holeType', 'holeType', () => false) : like(`${kind}Style`, 'specialDoor'),
    like(typeName[kind], 'type'),
    like(`${kind}Width`, 'width'),
    ...(kind === door ? [like('mainDoorWidth', 'leafWidth', hasLeaf)] : []),
    like(`${kind}Height`, 'height'),
    like(heights[kind], 'typeHeight'),
    ...(kind === window ? [{ ...high, when: ({ specialDoor }: OpeningValues) => !isBay(specialDoor) }] : []),
    like('numbering', 'numbering'),
    like('number', 'tag', ({ numbering }) => numbering === 'OWN'),
  ]
}

type Refusal = { id: string; values?: Record<string, string | number> }

/** Why an opening can't have these values. */
export function refusalOf(opening: DbCustomDoorWindow, changes: Partial<OpeningValues>): Refusal | undefined {
  const next = { ...openingValues(opening), ...changes }
  const { width, specialDoor, leafWidth } = next
  // Tested only when the leaf itself is among the changes: for a width of 900, leaves of 0 and 900
  // are refused and 899 passes.
  if (isBuiltOfLeaves(specialDoor) && 'leafWidth' in changes && !(leafWidth > 0 && leafWidth < width))
    return { id: 'arch.opening.leafTooWide' }
  // Holes and bay windows do without a symbol; another form that is newly chosen needs one.
  const isDrawn = opening.customedProps.name === hole || isBay(specialDoor)
  if ('specialDoor' in changes && !isDrawn && !next.symbolId) return { id: 'arch.opening.noSymbol' }
  const taken = widthInWall(specialDoor, width)
  // Written as a negation so that NaN is refused too.
  if (!(taken > 0)) return { id: 'arch.opening.tooNarrow' }
  const wall = opening.hostWall
  // Room matters just for an opening in a wall, and when its width or form changes; a new height
  // or number goes through here.
  if (!isWall(wall) || !('width' in changes || 'specialDoor' in changes)) return undefined
  const free = freeStretches(wall, opening)
  const isFree = free.some((stretch) => hasRoom(stretch, lengthAlong(stretch.axis, opening.attrs.position), taken))
  return isFree ? undefined : { id: 'arch.opening.noRoom', values: { width } }
}

/** Another symbol or another form. What the opening has apart from that stays. */
function reshape(opening: DbCustomDoorWindow, { symbolId, specialDoor, leafWidth, width }: OpeningValues): void {
  const { attrs, customedProps } = opening
  // `rest` lacks `extractId`, so writing it back below doesn't restore the former one.
  const { extractId: _former, ...rest } = attrs
  const [isBuilt, wasBay] = [Boolean(specialDoor), isBay(customedProps.specialDoor)]
  const leaf = mainLeafWidth(width, leafWidth)
  const props: OpeningParams = {
    ...customedProps,
    specialDoor,
    ...(isBuiltOfLeaves(specialDoor) && { symbolId, [`${specialDoor}Width`]: leaf }),
  }
  // A bay window stands at scale 1 with its size in the properties, while the others are scaled by
  // their width. The sign is kept apart, so a mirrored bay at -1 that becomes a plain window of
  // 1500 gets an `sx` of -1500.
  const size = isBay(specialDoor) ? 1 : width
  const side = Math.sign(attrs.sx) || 1
  if (isBuilt !== Boolean(customedProps.specialDoor)) opening.setExtract(undefined)
  // `extractId` survives only where the opening had a special form before and has one afterwards.
  const isKept = isBuilt && Boolean(customedProps.specialDoor)
  opening.replaceAttrs({
    ...(isKept ? attrs : rest),
    symbolId: isBuilt ? '' : symbolId,
    sx: wasBay === isBay(specialDoor) ? attrs.sx : side * size,
    // As deep as it is wide, until its wall says otherwise.
    sy: (Math.sign(attrs.sy) || 1) * (isBay(specialDoor) ? 1 : Math.abs(wasBay ? size : attrs.sx)),
    customedProps: props,
  } as typeof attrs)
  opening.needUpdateAnonymous = true
  opening.fitWall(true)
}

/** Writes what was changed in the panel, and nothing else. An opening that had no number is given one in that style. */
export function changeOpening(
  opening: DbCustomDoorWindow,
  changes: Partial<OpeningValues>,
  styleOfNumbers: () => string | undefined,
): void {
  // Reads the attributes anew at each call, so one write doesn't undo the one before.
  const write = (props: Partial<OpeningParams>) =>
    opening.replaceAttrs({ ...opening.attrs, customedProps: { ...opening.customedProps, ...props } })
  const has = (...keys: (keyof OpeningValues)[]) => keys.some((key) => key in changes)
  const next = { ...openingValues(opening), ...changes }
  // Comes before `reshape`, which starts from the attributes and custom properties that are there
  // by then.
  if (has('width')) opening.setProperty('width', next.width)
  if (has('symbolId', 'specialDoor', 'leafWidth')) reshape(opening, next)
  for (const key of ['height', 'typeHeight'] as const) if (has(key)) opening.setProperty(key, next[key])
  for (const key of ['holeType', 'highWindow', 'type'] as const) if (has(key)) write({ [key]: next[key] })
  // A new type can bring a new prefix, so automatic numbers are made again, from the type just
  // written. With `OWN` the number stays.
  if (has('type', 'numbering') && next.numbering !== 'OWN') {
    const { name, type } = opening.customedProps
    const prefixStr = prefixOfType(opening.drawing, name, type)
    write({ isAutoTag: true, numberSettingParams: { prefixStr, numberOrder: next.numbering } })
    opening.setTag(
      next.numbering === 'ORDER' ? opening.setAutoTag(undefined, prefixStr) : opening.setWidthHeightTag(prefixStr),
    )
  } else if (has('numbering')) write({ isAutoTag: false })
  // After the automatic number, so a typed one wins where both are changed.
  if (has('tag')) opening.setProperty('tag', next.tag)
  const { tag } = opening.customedProps
  // An opening whose text exists gets no second one, and `styleOfNumbers` is called just when a
  // text is made.
  if (has('tag', 'numbering') && tag && !opening.getTagText())
    opening.addChildEntities([opening.createTag(tag, styleOfNumbers(), opening.attrs.layerId)])
  opening.adjustDoorWindowTag()
}
