/*
 * Turns entities of a drawing into the items of the extraction list, each joining what is selected
 * in the drawing to the row that describes it. Dimensions and their chains go through
 * dimensionItems; frames, leaders, roughness signs and texts go through otherItems, which picks a
 * reader by the kind of entity. A search by box is handed in to find the dimension beside a frame
 * or the target of a leader. Loose texts pass a test for sizes first, unless the user asked for
 * them. The functions at the end give the corners and lines of an item from its geometry.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DbAnnotation } from '#database/entities/annotation/annotation.ts'
import { DbDimension } from '#database/entities/dimension/dimension.ts'
import type { GeoDimension } from '#database/entities/dimension/geoDimension.ts'
import { isDbLeaderDimension } from '#database/entities/leaderDimension/leaderDimension.ts'
import type { MLeaderAttrs } from '#database/entities/mleader/record.ts'
import { isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { isDbMechSurfaceRoughness } from '#database/entities/roughness/roughness.ts'
import { DbBaseText } from '#database/entities/text/baseText.ts'
import { getDelta } from '#database/entities/text/delta.ts'
import { cornersOf } from '#database/entities/text/frame.ts'
import { isDbFcf } from '#database/entities/tolerance/fcf.ts'
import { isDbGBFcf } from '#database/entities/tolerance/gbFcf.ts'
import {
  bboxToPoints,
  countPointsBbox,
  createByCenterAndDistance,
  expandBbox,
  mergeBboxArray,
} from '#geometry/base/bboxMath.ts'
import type { Bbox, LineRecord, Point } from '#geometry/base/types.ts'
import { distanceToSegment } from '#geometry/line/lineMath.ts'
import { type AllShowText, getDimensionInfo, readableText, sizeColumns } from './dimensionRow.ts'
import {
  analysisDimensionTextValue,
  getNumberFromStr,
  getPrefix,
  readUnit,
  splitDimensionText,
} from './dimensionText.ts'
import { type ExtractRow, textRow } from './row.ts'

/** An entity that the list describes. */
export interface ExtractItem {
  /** What is selected and shown in the drawing. */
  content: DbEntity
  /** The dimension itself, where it is a link of a chain. */
  dimension?: DbDimension
  /** Its picture. Dimensions forget theirs, and making thousands of them takes seconds. */
  geo?: GeoDimension
  allShowText?: AllShowText
  showText: ExtractRow
  /** Texts that belong to it. */
  parts?: readonly DbEntity[]
  /** The same item after its entities have changed; by default as the entity is read alone. */
  read?(): ExtractItem[]
}

/**
 * The result may hold entities of other kinds, so callers filter it. dealLeader takes the first
 * match, which makes the order of the result matter there.
 */
export type Search = (box: Bbox) => DbEntity[]

// ----- tolerance frames -----

/** The letters of the fonts for tolerance signs. */
const SIGNS: Readonly<Record<string, string>> = {
  ...{ a: '∠', b: '⟂', c: '⏥', d: '⌓', e: '○', f: '⫽', g: '⌭', h: '↗', i: '⌯', j: '⌖', k: '⌒', n: '∅', r: '◎' },
  ...{ l: 'Ⓛ', m: 'Ⓜ', s: 'Ⓢ', p: 'Ⓟ', t: '⌰', u: '⏤' },
}

/**
 * Letters in a font group are replaced by signs, so "j" becomes ⌖, and characters without an entry
 * stay. The separators "%%v" become spaces, and rows that are not empty are joined by "; ".
 */
const frameText = (text: string): string =>
  text
    .replace(/\{\\F[^;{}]*;([^{}]*)\}/gi, (_, letters: string) =>
      [...letters].map((letter) => SIGNS[letter] ?? letter).join(''),
    )
    .split('\n')
    .map((row) =>
      readableText([{ insert: row.replaceAll('%%v', ' ') }])
        .replace(/\s+/g, ' ')
        .trim(),
    )
    .filter(Boolean)
    .join('; ')

/**
 * A larger count adds no rows at all, which keeps an odd number in a text from flooding the list.
 */
const MOST_COPIES = 100

/** A frame that stands for several, such as "3-", has a row for each. */
export function splitFcfs(text: string): string[] {
  // Codes and font groups are taken out only to find a count that stands behind them. The copies
  // are made from the original text, with its formatting.
  const cleaned = text.replace(/%%./g, '').replace(/\{.*?\}/g, '')
  const count = Number(/^(\d+)[-*]/.exec(cleaned)?.[1] ?? 0)
  const single = text.replace(/\d+[-*]/, '')
  // The caller puts the given text first, so "3-" adds two copies to make three rows. Counts of 0
  // and 1 add nothing.
  return count > 1 && count <= MOST_COPIES ? Array.from({ length: count - 1 }, () => single) : []
}

const middleOf = (entity: DbEntity): Point => {
  // A dimension is placed by its text, because its box also spans the lines and may have its
  // middle far from what is read.
  if (entity instanceof DbDimension) return entity.toGeoDimension().getTextCenter()
  const { minX, minY, maxX, maxY } = entity.bbox()
  return { x: (minX + maxX) / 2, y: (minY + maxY) / 2 }
}

/** The dimension beside which a frame stands. */
export function findFcfParterId(models: readonly Pick<DbEntity, 'bbox'>[], search: Search): string {
  const box = mergeBboxArray(models.map((model) => model.bbox()))
  // The shorter side of the frame sets how far to look, so the reach grows with the size of the
  // frame in the drawing.
  const reach = Math.min(box.maxX - box.minX, box.maxY - box.minY)
  const corners = bboxToPoints(box)
  const distanceOf = (p: Point) =>
    Math.min(...corners.map((corner, i) => distanceToSegment(corner, corners[(i + 1) % 4], p)))
  // The gap runs from the middle of a dimension's text to the nearest edge of the frame's box. On
  // a tie the first one found stays, and with no dimension in reach the result is an empty id.
  let [best, least] = ['', Infinity]
  for (const dimension of search(expandBbox(box, reach))) {
    if (!(dimension instanceof DbDimension)) continue
    const gap = distanceOf(middleOf(dimension))
    if (gap < least) [best, least] = [dimension.selId, gap]
  }
  return best
}

interface Frame {
  text: string
  /** Without the leader, which may come from far away. */
  bbox(): Bbox
  /** Texts above and below. */
  notes?: readonly string[]
}

/**
 * Undefined means that the entity is no frame, and otherItems goes on to the other kinds.
 */
function frameOf(entity: DbEntity): Frame | undefined {
  if (isDbFcf(entity)) return { text: entity.attrs.text, bbox: () => entity.bbox() }
  if (!isDbGBFcf(entity)) return undefined
  const { fcf, topText, bottomText } = entity.customedProps
  return { text: fcf.text, notes: [topText, bottomText], bbox: () => countPointsBbox(entity.getEdges().flat()) }
}

function frameItems(content: DbEntity, frame: Frame, search: Search): ExtractItem[] {
  const { text, notes = [] } = frame
  const parterID = findFcfParterId([frame], search)
  // Every row points to the same entity and the same dimension; only the ids differ, the first
  // being that of the entity itself.
  return [text, ...splitFcfs(text)].map((one, i) => {
    const said = frameText(one)
    // The count is cut off first, or the 3 of "3-⌖ 0.1 A" would be taken for the limit instead of
    // 0.1.
    const upperLimit = getNumberFromStr(said.replace(/^\d+[-*]/, ''))?.[0] ?? ''
    const specification = [said, ...notes].filter(Boolean).join('; ')
    const row = textRow(partId(content, i), ObjectNameEnum.FeatureControlFrame, specification)
    return { content, showText: { ...row, parterID, upperLimit } }
  })
}

// ----- texts -----

export const isText = (entity: DbEntity): entity is DbBaseText & { getTextContent(): string } =>
  isDbMultiText(entity) || entity instanceof DbAnnotation

/** Texts in a stack are read like those of dimensions. */
export const contentOf = (text: DbBaseText & { getTextContent(): string }): string =>
  isDbMultiText(text) ? readableText(text.getDelta()) : text.getTextContent().trim()

/** Whether a loose text is a size: a number alone may be anything. */
export function isSizeText(text: string): boolean {
  if (text.length > 40 || !/\d/.test(text)) return false
  // getPrefix and the test below know only one of the two diameter signs.
  const plain = text.replaceAll('∅', '⌀')
  const prefix = getPrefix(plain)
  const size = plain.slice(prefix.length).trim()
  if (!/^\d[\d.,]*\s*([A-Za-z]{1,2}\d{1,2})?[\d\s.,+±/°()[\]-]*$/.test(size)) return false
  // A radius or diameter sign is enough, as in "4-R5". Without one a tolerance is needed: "25±0.1"
  // passes, while "25" and "25.05/24.95" do not, since two plain numbers may be anything.
  return /[R⌀]/.test(prefix) || !['none', 'limits'].includes(readUnit(size).toleranceType)
}

export function rowOfText(id: string, typeName: string, text: string): ExtractRow {
  const row = textRow(id, typeName, text)
  const value = isSizeText(text) ? analysisDimensionTextValue(splitDimensionText(text))?.textValue : undefined
  // A text that is no size, or whose size is read as 0, keeps its plain row. Otherwise the size
  // columns are laid over it.
  if (!value?.primary) return row
  const { primary: basic, primaryUpper: upper, primaryLower: lower, primaryStyle: style, toleranceType } = value
  return { ...row, ...sizeColumns({ basic, upper, lower, style, toleranceType }, typeName) }
}

// ----- leaders -----

const LEADER_REACH = 1e-3
const targets: ReadonlySet<string> = new Set([
  ObjectNameEnum.FeatureControlFrame,
  ObjectNameEnum.BlockReference,
  ObjectNameEnum.MultiText,
])

/** What stands at the end of a leader. */
export function dealLeader(leader: DbEntity, search: Search): DbEntity | undefined {
  if (!isDbLeaderDimension(leader)) return undefined
  const { annoId, points } = leader.attrs
  const named = annoId ? leader.drawing.getObject(annoId) : undefined
  // A missing or destroyed annotation, or one that is no text, falls through to a search around
  // the last point of the leader. A leader without points has no target.
  if (named instanceof DbBaseText && !named.isDestroyed()) return named
  const last = points.at(-1)
  return last && search(createByCenterAndDistance(last, LEADER_REACH)).find(({ typeName }) => targets.has(typeName))
}

function leaderText(leader: DbEntity, search: Search): string {
  const target = dealLeader(leader, search)
  // A text is read directly, a block by the texts inside it. An empty result means that the leader
  // gets no row.
  if (target && isText(target)) return contentOf(target)
  return target?.existBlock() ? textsIn(target).join(' ') : ''
}

/**
 * It goes down through nested blocks, and an entity without pieces adds nothing.
 */
const textsIn = (entity: DbEntity): string[] =>
  ((entity as DbEntity & { entities?(): DbEntity[] }).entities?.() ?? []).flatMap((piece) =>
    isText(piece) ? [contentOf(piece)] : textsIn(piece),
  )

// ----- all kinds -----

/** Several rows of one entity have names of their own. */
export const partId = (entity: DbEntity, i: number): string => (i ? `${entity.selId}#${i}` : entity.selId)

/**
 * An empty specification gives no item, which is how the readers below leave an entity out.
 */
const one = (content: DbEntity, specification: string): ExtractItem[] =>
  specification ? [{ content, showText: rowOfText(content.selId, content.typeName, specification) }] : []

export function dimensionItems(entity: DbEntity): ExtractItem[] {
  const links = entity.typeName === ObjectNameEnum.ContinueDimension ? chainLinks(entity) : [entity]
  // Each link of a chain has its own row and id, but selecting it selects the whole chain. The
  // second link of a chain "X" is "X#1".
  return links.flatMap((dimension, i) =>
    dimension instanceof DbDimension
      ? [{ content: entity, dimension, ...getDimensionInfo(dimension, partId(entity, i)) }]
      : [],
  )
}

/**
 * The filter comes before the numbering, so ids count dimensions only.
 */
const chainLinks = (chain: DbEntity) =>
  (chain as DbEntity & { entities(): DbEntity[] }).entities().filter((link) => link instanceof DbDimension)

/** Rows of anything but a dimension. With `isAsked` the user wants it in the list, whatever it says. */
export function otherItems(entity: DbEntity, search: Search, isAsked = false): ExtractItem[] {
  const frame = frameOf(entity)
  if (frame) return frameItems(entity, frame, search)
  if (isDbLeaderDimension(entity)) return one(entity, leaderText(entity, search))
  if (entity.typeName === ObjectNameEnum.MLeader)
    return one(entity, readableText(getDelta((entity.attrs as MLeaderAttrs).textContent)))
  if (isDbMechSurfaceRoughness(entity)) {
    const { processingMethod, requiredValue, minimumValue, maximumValue } = entity.customedProps.data
    const [item] = one(entity, [processingMethod, requiredValue, minimumValue, maximumValue].filter(Boolean).join(' '))
    if (!item) return []
    // The required value goes before the maximum and the minimum, and the last number in it is
    // taken: "0.8-3.2" gives 3.2.
    const upperLimit = getNumberFromStr(requiredValue || maximumValue || minimumValue)?.at(-1) ?? ''
    return [{ ...item, showText: { ...item.showText, upperLimit } }]
  }
  if (!isText(entity)) return []
  const text = contentOf(entity)
  // Being asked for matters only for texts; the kinds above are listed whenever they say
  // something.
  return isAsked || isSizeText(text) ? one(entity, text) : []
}

/** The corners of what the row shows in the drawing, in the direction of its text. */
export function cornersOfItem({ content, geo }: ExtractItem): Point[] {
  const texts = geo?.getTextModels() ?? (isText(content) ? [content] : [])
  // Only a single text keeps its own direction. Several are covered by one upright box, and with
  // none the box of the entity serves.
  if (texts.length === 1) return cornersOf(texts[0].getTextAreaAroundPoints())
  if (texts.length) return bboxToPoints(mergeBboxArray(texts.map((text) => text.bbox())))
  return bboxToPoints(content.bbox())
}

/** The straight lines of a dimension, by their ends. */
export const linesOf = ({ geo }: ExtractItem): Point[][] =>
  (geo?.uniqueEntities() ?? []).flatMap(({ typeName, attrs }) => {
    if (typeName !== ObjectNameEnum.Line) return []
    const { x1, y1, x2, y2 } = attrs as unknown as LineRecord
    // flatMap removes one level of arrays, so the pair of ends is wrapped once more to stay
    // together.
    return [
      [
        { x: x1, y: y1 },
        { x: x2, y: y2 },
      ],
    ]
  })
