import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbCurve } from '#database/entities/base/curve.ts'
import { createTrimPreviewHatch, subOtherHatch } from '#database/entities/hatch/contours.ts'
import { isDbHatch } from '#database/entities/hatch/hatch.ts'
import type { Point } from '#geometry/base/types.ts'
import type { Boundaries } from './boundaries.ts'
import { isSameTrimPoint, mergeTrimPoints } from './mergeTrimPoints.ts'
import { replaceByPieces } from './pieces.ts'

/** What a trim or an extension does to one entity. */
export interface Change {
  /** Equal for changes that do the same. */
  readonly key: string
  /** The parts that go, or the entity as it will be. */
  preview(): DbEntity[]
  /** Answers what is new. */
  apply(transaction: BatchRequestTransaction): DbEntity[]
}

export interface ChangeOptions {
  boundaries: Boundaries
  /** Boundaries count as if they went on beyond their ends. */
  needExtend: boolean
  /** What meets no boundary goes as a whole. */
  quickMode: boolean
}

/** Curves that can be cut; dimension chains are told all places at once. */
type Trimmable = DbEntity & {
  getTrimTwoPoints(pos: Point, meetings: Point[], quickMode: boolean, places?: Point[]): Point[] | undefined
  createTrimPreviewEntity(points: Point[], isPreview?: boolean, places?: Point[]): DbEntity | DbEntity[] | undefined
  getTrimResult(spans: unknown, quickMode?: boolean, places?: Point[]): ReturnType<DbCurve['getTrimResult']>
}

export const isTrimmable = (entity: DbEntity): boolean => 'getTrimTwoPoints' in entity || isDbHatch(entity)

const textOf = (points: readonly Point[]) => points.map(({ x, y }) => `${x},${y}`).join(' ')
const keyOf = (entity: DbEntity, lists: readonly (readonly Point[])[]) =>
  `${entity.cid}: ${lists.map(textOf).join('; ')}`

/** One cut opens a closed curve and takes nothing from it. Where a curve passes a place twice, the times differ. */
const opensOnly = ([from, to]: readonly Point[]) => to !== undefined && isSameTrimPoint(from, to)

/** Cuts away the stretches of the entity that hold the given places of it. */
export function trimming(target: DbEntity, places: readonly Point[], options: ChangeOptions): Change | undefined {
  if (isDbHatch(target)) return trimmingOfHatch(target, places, options)
  const { boundaries, needExtend, quickMode } = options
  const curve = target as Trimmable
  const meetings = [...boundaries.getIntersection(target, needExtend).values()].flat()
  const all = [...places]
  const picks = target.isDimension ? places.slice(0, 1) : places
  const isWhole = !meetings.length && quickMode
  const spans: Point[][] = []
  for (const place of picks) {
    const found = curve.getTrimTwoPoints(place, meetings, quickMode, all) ?? []
    // A chain that is crossed twice answers with both stretches.
    for (const span of found.length === 4 ? [found.slice(0, 2), found.slice(2)] : [found]) {
      if (!span.length || (meetings.length && opensOnly(span))) continue
      if (!spans.some((other) => textOf(other) === textOf(span))) spans.push(span)
    }
  }
  if (!spans.length && !isWhole) return undefined
  const isPaired = spans.every((span) => span.length === 2)
  const merged = isPaired ? mergeTrimPoints(spans) : spans
  return {
    key: keyOf(target, spans),
    preview: () =>
      spans.length ? spans.flatMap((span) => curve.createTrimPreviewEntity(span, true, all) ?? []) : [target.clone()],
    apply: (transaction) =>
      replaceByPieces(transaction, target, merged.length ? curve.getTrimResult(merged, quickMode, all) : []),
  }
}

type Hatch = Extract<Parameters<typeof subOtherHatch>[0], DbEntity>

/** Of a hatch the regions go that hold the places. */
function trimmingOfHatch(target: Hatch, places: readonly Point[], { boundaries }: ChangeOptions): Change | undefined {
  const meetings = boundaries.getIntersection(target)
  const regions: Hatch[] = []
  for (const place of places) {
    if (regions.some((region) => region.checkGeometryContainPoint(place))) continue
    const region = createTrimPreviewHatch(target, meetings, place, target.drawing)
    if (region) regions.push(region as Hatch)
  }
  if (!regions.length) return undefined
  return {
    key: `${target.cid}: ${regions.map(({ attrs }) => attrs.pathGraphics).join()}`,
    preview: () => regions,
    apply(transaction) {
      const { drawing } = target
      const rest = regions.reduce<Hatch[]>(
        (left, region) =>
          left.flatMap((hatch) =>
            subOtherHatch(hatch, region).map(({ type, attrs }) => drawing.createTempEntity<Hatch>(type, attrs)),
          ),
        [target],
      )
      return replaceByPieces(
        transaction,
        target,
        rest.map(({ typeName: type, attrs }) => ({ type, attrs })),
      )
    },
  }
}

/** Lets the ends nearer to the given places run on to the next boundary. */
export function extension(target: DbEntity, places: readonly Point[], options: ChangeOptions): Change | undefined {
  const { boundaries, needExtend } = options
  if (!target.canSelect('extend') || (target as DbCurve).closed?.()) return undefined
  const meetings = boundaries.getExtendedIntersection(target, needExtend)
  const models = [...meetings.keys()].map((cid) => target.drawing.getObject(cid) as DbEntity)
  const points = target.getExtendTwoPoints([...places], models, meetings, needExtend)
  if (!points.length || points.some((p) => !Number.isFinite(p.x + p.y))) return undefined
  return {
    key: keyOf(target, [points]),
    preview() {
      const copy = target.clone()
      return [copy.getExtendCurve?.(points) ?? copy]
    },
    apply(transaction) {
      target.getExtendCurve?.(points)
      transaction.updateEntity(target)
      return []
    },
  }
}
