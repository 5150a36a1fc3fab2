import { isCid, isId } from '#common/ids.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { type DbEntity, isDbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { sameData } from '#database/core/objects/record.ts'
import { findUDO } from '#database/core/tables/udo.ts'
import { recordingRenderer, renderOptions } from '../recordingRenderer.ts'
import type { Bbox } from '#geometry/base/types.ts'

/** A thing as somebody sees it, with nothing in it that depends on how the program names it. */
export interface Sight {
  kind: string
  box: Bbox
  /** What is stored of it. What it belongs to is told by its kind and its place. */
  values: unknown
  isShown: boolean
  /** Of what it is drawn. */
  parts: readonly Sight[]
}

/** What another thing is named by: its kind and its place. */
class Named {
  constructor(
    readonly kind: string,
    readonly box: Bbox,
  ) {}
}

/** Nobody sees less, in millimetres. */
const TOLERANCE = 0.01

/** Names, and what the parts say already. */
const unseen = new Set([
  ...['id', 'cid', 'parent_id', 'extractId', 'nestedEntities', 'typeName', 'customType'],
  'changedEntitiesAttrs',
])

const isNothing = (value: unknown): boolean =>
  value === undefined || value === null || value === false || (Array.isArray(value) && !value.length)

function nameless(value: unknown, drawing: DbDrawing): unknown {
  if (isId(value) || isCid(value)) {
    const object = drawing.getObject(value)
    if (!object || object.isDestroyed()) return undefined
    return isDbEntity(object) ? new Named(object.typeName, object.bbox()) : (object.attrs.name ?? object.typeName)
  }
  if (Array.isArray(value)) return value.map((one) => nameless(one, drawing)).filter((one) => one !== undefined)
  if (typeof value !== 'object' || value === null) return value
  const kept = Object.entries(value).flatMap(([key, one]) => {
    const seen = unseen.has(key) ? undefined : nameless(one, drawing)
    return isNothing(seen) ? [] : [[key, seen] as const]
  })
  return Object.fromEntries(kept)
}

/** What is measured names who follows it only to be found sooner: the dimension itself says what it measures. */
const tellingOf = ({ isDimension, attrs: { reactorIds, ...attrs } }: DbEntity): object =>
  isDimension ? { ...attrs, reactorIds } : attrs

function sightOf(entity: DbEntity): Sight {
  const own = entity as DbEntity & { entities?(): DbEntity[]; hasExactBox?: boolean }
  // Texts and dimensions only guess how large they are until they are drawn.
  if (entity.bbox() && own.hasExactBox === false) entity.draw(recordingRenderer(), renderOptions)
  return {
    kind: entity.typeName,
    box: entity.bbox(),
    values: nameless(tellingOf(entity), entity.drawing),
    isShown: entity.display,
    parts: (own.entities?.() ?? entity.childEntities()).map(sightOf),
  }
}

/** Whether it lists what isn't there. */
const namesGone = ({ isList, attrs, drawing }: DbObject): boolean =>
  isList && (attrs.ids as string[]).some((id) => drawing.getObject(id)?.isDestroyed() !== false)

const NOWHERE: Bbox = { minX: 0, minY: 0, maxX: 0, maxY: 0 }
/** The kind and the name of a layer, a style or another row of a table, and what it says. */
const rowOf = (object: DbObject, values: unknown = nameless(object.attrs, object.drawing)): Sight => ({
  kind: `${object.typeName} ${object.attrs.name ?? object.attrs.sub_type ?? ''}`,
  box: NOWHERE,
  values,
  isShown: true,
  parts: [],
})

/** What isn't drawn itself. A setting that nobody has changed is as good as none. */
function tablesOf(drawing: DbDrawing): Sight[] {
  const { layers, layerGroups, textStyles, dimensionStyles, mLeaderStyles, groups } = drawing
  const tables = [layers, layerGroups, textStyles, dimensionStyles, mLeaderStyles, groups].flat()
  const settings = new Set(drawing.UDOs.flatMap(({ attrs }) => (attrs.usual ? attrs.sub_type : [])))
  return [
    ...tables.map((object) => rowOf(object)),
    ...tables.flatMap((object) => (namesGone(object) ? { ...rowOf(object), kind: 'what is gone, in a list' } : [])),
    ...[...settings].flatMap((kind) => {
      const setting = findUDO(drawing, kind)
      const isUsual = !setting || sameData(setting.properties, setting.attrs.usual)
      return isUsual ? [] : rowOf(setting, nameless(setting.properties, drawing))
    }),
    ...drawing.layouts.map((layout) => ({
      ...rowOf(layout as unknown as DbObject),
      parts: layout.entities().map((entity) => sightOf(entity)),
    })),
  ]
}

export const lookAt = (drawing: DbDrawing): Sight[] => [...drawing.entities().map(sightOf), ...tablesOf(drawing)]

// ----- comparing -----

/** Where two values differ first, and in what. */
interface Difference {
  path: string
  expected: unknown
  found: unknown
}

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null

/** Others are named in whatever order they came. */
function namesDiffer(expected: readonly unknown[], found: readonly unknown[]): boolean {
  const left = [...found]
  for (const one of expected) {
    const at = left.findIndex((other) => !valuesDiffer(one, other))
    if (at < 0) return true
    left.splice(at, 1)
  }
  return left.length > 0
}

function valuesDiffer(expected: unknown, found: unknown, path = ''): Difference | undefined {
  if (Object.is(expected, found)) return undefined
  if (typeof expected === 'number' && typeof found === 'number' && Math.abs(expected - found) <= TOLERANCE)
    return undefined
  if (!isRecord(expected) || !isRecord(found) || Array.isArray(expected) !== Array.isArray(found))
    return { path, expected, found }
  if (Array.isArray(expected) && Array.isArray(found) && [...expected, ...found].every((one) => one instanceof Named))
    return namesDiffer(expected, found) ? { path, expected, found } : undefined
  let named: Difference | undefined
  for (const key of new Set([...Object.keys(expected), ...Object.keys(found)])) {
    const difference = valuesDiffer(expected[key], found[key], path ? `${path}.${key}` : key)
    if (difference && !isName(difference)) return difference
    named ??= difference
  }
  return named
}

/** A thing has only changed in so far as another one has that it names. */
const isName = ({ expected, found }: Difference): boolean =>
  [expected, found].flat().some((value) => value instanceof Named)

const isAlike = (a: Sight, b: Sight): boolean =>
  a.kind === b.kind &&
  a.isShown === b.isShown &&
  a.parts.length === b.parts.length &&
  !valuesDiffer(a.box, b.box) &&
  !valuesDiffer(a.values, b.values) &&
  !unmatched(a.parts, b.parts)

/** What each has that the other lacks, whatever the order. */
function unmatched(expected: readonly Sight[], found: readonly Sight[]): [Sight[], Sight[]] | undefined {
  const left = [...found]
  const missing = expected.filter((one) => {
    const at = left.findIndex((other) => isAlike(one, other))
    if (at >= 0) left.splice(at, 1)
    return at < 0
  })
  return missing.length || left.length ? [missing, left] : undefined
}

const placeOf = ({ minX, minY, maxX, maxY }: Bbox): string =>
  `${Math.round(minX)},${Math.round(minY)}–${Math.round(maxX)},${Math.round(maxY)}`
const away = (a: Bbox, b: Bbox): number =>
  Math.abs(a.minX - b.minX) + Math.abs(a.minY - b.minY) + Math.abs(a.maxX - b.maxX) + Math.abs(a.maxY - b.maxY)
const tell = ({ kind, box }: Pick<Sight, 'kind' | 'box'>): string => `${kind} ${placeOf(box)}`

const MOST_LETTERS = 80
function short(value: unknown): string {
  if (value instanceof Named) return tell(value)
  if (Array.isArray(value) && value.some((one) => one instanceof Named)) return value.map(short).join(' and ')
  const text = JSON.stringify(value, (_, one) => (typeof one === 'number' ? Math.round(one * 100) / 100 : one))
  return text === undefined ? 'nothing' : text.length > MOST_LETTERS ? `${text.slice(0, MOST_LETTERS)}…` : text
}

/** In what one thing differs from another of its kind, and how much that says. */
function tellDifference(expected: Sight, found: Sight): { text: string; weight: number } {
  const box = valuesDiffer(expected.box, found.box)
  if (box) return { text: `lies at ${placeOf(found.box)}`, weight: 2 }
  const value = valuesDiffer(expected.values, found.values)
  if (value)
    return {
      text: `has ${value.path} ${short(value.found)} for ${short(value.expected)}`,
      weight: isName(value) ? 0 : 2,
    }
  if (expected.isShown !== found.isShown) return { text: found.isShown ? 'is shown' : 'is hidden', weight: 3 }
  const [missing, more] = unmatched(expected.parts, found.parts) ?? [[], []]
  const [part, other] = [missing[0], more[0]]
  if (part && other?.kind === part.kind) {
    const { text, weight } = tellDifference(part, other)
    return { text: `shows a ${tell(part)} that ${text}`, weight: Math.min(weight, 1) }
  }
  return { text: part ? `doesn't show its ${tell(part)}` : `shows a ${tell(other)}`, weight: 1 }
}

/** What is wrong in a few words, beginning with what says most. Nothing when all is as expected. */
export function differenceBetween(expected: readonly Sight[], found: readonly Sight[]): string | undefined {
  const [missing, more] = unmatched(expected, found) ?? []
  if (!missing || !more) return undefined
  const told = missing.map((one) => {
    const alike = more.filter(({ kind }) => kind === one.kind)
    const [other] = alike.sort((a, b) => away(one.box, a.box) - away(one.box, b.box))
    if (!other) return { text: `${tell(one)} is missing`, weight: 4 }
    more.splice(more.indexOf(other), 1)
    const { text, weight } = tellDifference(one, other)
    return { text: `${tell(one)} ${text}`, weight }
  })
  told.push(...more.map((one) => ({ text: `${tell(one)} is there as well`, weight: 4 })))
  told.sort((a, b) => b.weight - a.weight)
  return told.length > 1 ? `${told[0].text}, and ${told.length - 1} more` : told[0].text
}
