import type { PreviewRecord } from '#commands/framework/previews/previewSet.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import { isDbLine } from '#database/entities/line/line.ts'
import type { DbMLeader } from '#database/entities/mleader/mleader.ts'
import { LeaderType as StoredLeaderType } from '#database/entities/mleader/style.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, distance, dot, midPoint, samePoint, sub } from '#geometry/base/vec.ts'
import { direction } from '#geometry/line/lineMath.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { type ColumnOutline, columnOutline } from '../columnTest.ts'
import { type ColumnNumberSettings, nearestOnOutline, pathOf, textCorners } from './findNumbers.ts'

/** What a layout changes in an entity of the number. */
type Change = Partial<EntityAttrs> & Record<string, unknown>

/** The number of a column: one thing for the user, however many entities show it. */
export abstract class LogicNumber {
  /** Where its text was when the drag began. */
  abstract readonly initialTextPoint: Point
  /** Worked out once, not at each move. */
  readonly outline: ColumnOutline | undefined
  private changes: readonly Change[] = []

  constructor(
    /** As they stand in the drawing. */
    readonly originEntities: readonly DbEntity[],
    readonly columnId: string,
    protected readonly settings: () => ColumnNumberSettings,
  ) {
    const column = originEntities[0].drawing.getObject(columnId) as DbEntity | undefined
    this.outline = column && columnOutline(column)
  }

  /** One change for each entity. */
  protected abstract layOut(annotationPoint: Point, textPoint: Point): Change[]

  /** The entities with a leader from a point of the outline to a text somewhere else. */
  getPreviewAttributes(annotationPoint: Point, textPoint: Point): PreviewRecord[] {
    this.changes = this.layOut(annotationPoint, textPoint)
    return this.originEntities.map(({ typeName, attrs }, i) => ({ ...attrs, ...this.changes[i], typeName }))
  }
  /** With the leader where the column is nearest. */
  movedBy(offset: Point): PreviewRecord[] {
    const textPoint = add(this.initialTextPoint, offset)
    return this.getPreviewAttributes(this.outline ? nearestOnOutline(this.outline, textPoint) : textPoint, textPoint)
  }

  applyPreviewToEntities(): DbEntity[] {
    return this.originEntities.filter((entity, i) => {
      const change = this.changes[i]
      if (!change || entity.isDestroyed()) return false
      entity.replaceAttrs({ ...entity.attrs, ...change })
      return true
    })
  }
}

/** The line under a text stands off by this share of its letters. */
const GAP = 0.15

/** A text with lines of its own. */
export class LineTextLogicNumber extends LogicNumber {
  readonly text: DbMultiText
  /** From the column towards the text. */
  readonly connectionLine?: DbEntity
  /** Under the text. */
  readonly underline?: DbEntity
  readonly originalUnderlineLength: number
  /** On which the text stands, also when no line is drawn there. */
  private readonly rail: readonly [Point, Point]

  constructor(text: DbMultiText, lines: readonly DbEntity[], columnId: string, settings: () => ColumnNumberSettings) {
    const [connectionLine, underline] = lines
    super([text, ...lines], columnId, settings)
    this.text = text
    this.connectionLine = connectionLine
    this.underline = underline
    const under = underline && pathOf(underline)
    this.originalUnderlineLength = under ? distance(under[0], under[under.length - 1]) : 0
    this.rail = this.findRail(under)
  }
  get initialTextPoint(): Point {
    return this.text.attrs.position
  }

  private findRail(under: readonly Point[] | undefined): readonly [Point, Point] {
    if (under && this.originalUnderlineLength) return [under[0], under[under.length - 1]]
    const [left, right, , top] = textCorners(this.text)
    const path = (this.connectionLine && pathOf(this.connectionLine)) ?? []
    if (path.length < 2 || samePoint(path[0], path[path.length - 1])) {
      const gap = this.text.getFontSize() * GAP
      const down = direction(top, left)
      return [along(left, down, gap), along(right, down, gap)]
    }
    const middle = midPoint(right, top)
    const isTowards = distance(path[path.length - 1], middle) < distance(path[0], middle)
    const [end, before] = isTowards ? path.toReversed() : path
    // A bent line has its level piece already; to a straight one the text belongs as far as it reaches.
    if (path.length > 2) return [before, end]
    const way = direction(left, right)
    return [end, along(end, way, 2 * dot(sub(middle, end), way))]
  }

  protected override layOut(annotationPoint: Point, textPoint: Point): Change[] {
    const { leaderType, flipText } = this.settings()
    const offset = sub(textPoint, this.initialTextPoint)
    const [start, end] = this.rail.map((point) => add(point, offset))
    const isNearStart = distance(start, annotationPoint) <= distance(end, annotationPoint)
    const [turn, tail] = isNearStart ? [start, end] : [end, start]
    if (leaderType === 'none') return this.withLines(textPoint, [annotationPoint, annotationPoint, annotationPoint])
    // On the other side the text goes on from the same turn in the opposite direction.
    const across = sub(turn, tail)
    const last = flipText ? add(turn, across) : tail
    const position = flipText ? add(textPoint, across) : textPoint
    return this.withLines(position, [annotationPoint, turn, leaderType === 'oblique' ? turn : last])
  }

  private withLines(position: Point, [from, turn, tail]: readonly Point[]): Change[] {
    const { connectionLine, underline } = this
    const whole = connectionLine && !underline && !isDbLine(connectionLine) && !samePoint(turn, tail)
    return [
      { position },
      ...(connectionLine ? [lineThrough(connectionLine, whole ? [from, turn, tail] : [from, turn])] : []),
      ...(underline ? [lineThrough(underline, [turn, tail])] : []),
    ]
  }
}

export function lineThrough(entity: DbEntity, points: readonly Point[]): Change {
  const [{ x: x1, y: y1 }, { x: x2, y: y2 }] = points
  if (isDbLine(entity)) return { x1, y1, x2, y2 }
  const items = itemsThrough(points)
  // One that isn't seen keeps its place.
  return { dataArray: items.length ? items : itemsThrough(points.slice(0, 1)) }
}

/** A multileader brings its line along. */
export class MLeaderLogicNumber extends LogicNumber {
  readonly initialTextPoint: Point

  constructor(
    private readonly leader: DbMLeader,
    columnId: string,
    settings: () => ColumnNumberSettings,
  ) {
    super([leader], columnId, settings)
    this.initialTextPoint = leader.attrs.conectBasePoint ?? leader.attrs.leaders[0][0][0]
  }

  protected override layOut(annotationPoint: Point, textPoint: Point): Change[] {
    const { leaderType, flipText } = this.settings()
    const { leaderInfo, leaders } = this.leader.attrs
    const { leaderType: own } = this.leader.mergeLeaderInfo().leaderFormat
    const drawn = own === StoredLeaderType.spline ? own : StoredLeaderType.line
    const [[, ...others], ...more] = leaders
    const change = {
      conectBasePoint: textPoint,
      leaders: [[[annotationPoint], ...others], ...more],
      leaderInfo: {
        ...leaderInfo,
        leaderFormat: {
          ...leaderInfo?.leaderFormat,
          leaderType: leaderType === 'none' ? StoredLeaderType.none : drawn,
        },
        leaderStructure: { ...leaderInfo?.leaderStructure, enableDogleg: leaderType === 'polyline' },
      },
    }
    if (!flipText || leaderType === 'none') return [change]
    // The leader ends where it did, and the text goes on from there in the other direction.
    const { drawing, typeName, attrs } = this.leader
    const geo = drawing.createTempEntity<DbMLeader>(typeName, { ...attrs, ...change }).toMLeaderGeo()
    const turn = geo.leaderEnd(annotationPoint)
    const opposite = geo.ptInTextLeft(annotationPoint) ? geo.textRightExtendPt() : geo.textLeftExtendPt()
    return [
      {
        ...change,
        conectBasePoint: add(textPoint, sub(turn, opposite)),
        leaders: [[[annotationPoint, turn], ...others], ...more],
      },
    ]
  }
}
