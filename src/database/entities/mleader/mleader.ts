/*
 * Holds the multileader entity: a record with groups of leader lines, the base point that the text
 * is laid out from, the text itself and overrides of the style. Values of the style and of the
 * record are merged into one info, from which the geometry object is built and cached; drawing,
 * picking and grips work on that geometry. Changes are prepared as a new record and handed to
 * replaceAttrs, and transformations carry the child entities along. A pick is told by one number
 * that covers landings, leaders and the other pieces.
 */
import { isAbsent } from '#common/objects.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, EntityAttrs, GripPoint, SelectPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import { getMLeaderCollection, getStandardMLeader } from '#database/core/tables/standardStyles.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { toDegree, toRadian } from '#geometry/base/angle.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point, SnapResult } from '#geometry/base/types.ts'
import { add, transform } from '#geometry/base/vec.ts'
import { arrowOptions } from '../dimension/properties.ts'
import { DbWithPieces } from '../dimension/withPieces.ts'
import { mirrors, moving, scaling, turning } from '../base/motions.ts'
import type { DbMultiText } from '../multiText/multiText.ts'
import { angleItem, lengthItem, styleOptions } from '../base/propertyRows.ts'
import { leastOf } from '../base/snapResults.ts'
import { DbBaseText } from '../text/baseText.ts'
import { deltaOf, deltaText } from '../text/delta.ts'
import { GeoMLeader } from './geoMLeader.ts'
import type { MLeaderAttrs } from './record.ts'
import type { DbMLeaderStyle, LeaderInfo, LeaderOverrides } from './style.ts'

/** Fields whose "by block" is the multileader's own colour. */
const colorFields = new Set(['leaderLineColor', 'textColor'])

/**
 * Landings are negative so that they can't collide with the number of a leader, which starts at 0.
 */
const LEFT_LANDING = -1
const RIGHT_LANDING = -2

/**
 * getLeadersItem needs `minIndex` alone, while getNearest drops it and passes on the rest.
 */
interface Nearest extends SnapResult {
  /** -1 and -2 for the landings, then the leaders, then everything else. */
  minIndex: number
}

/**
 * The lengths that scale() multiplies in the record's own overrides. The keys serve a second
 * purpose: getPropertyByKey and setProperty take a dotted name as a field of `leaderInfo` only if
 * its group is a key here, so a group removed from this list also loses its properties.
 */
const sizes = {
  leaderFormat: ['arrowSize'],
  leaderStructure: ['landingGap'],
  leaderContent: ['textHeight', 'landingGap'],
} as const

/** A note with leaders that point from it to what it speaks of. */
export class DbMLeader extends DbWithPieces<MLeaderAttrs> {
  static override readonly typeName: string = ObjectNameEnum.MLeader
  static override readonly drawingAttributeName: string = 'mLeaders'
  /**
   * The second path leads into the record's own overrides. A text style that comes from the
   * multileader style is not held there.
   */
  static override readonly refs: readonly RefPath[] = [
    { path: 'styleId', type: RefIdType.MLeaderStyle },
    { path: 'leaderInfo.leaderContent.textStyleId', type: RefIdType.TextStyle },
  ]

  /**
   * With `declare` the class emits no field, so constructing an entity does not set this to
   * undefined.
   */
  declare isMLeaderStylePreview?: boolean

  override beforeSetAttrs(record: MLeaderAttrs): MLeaderAttrs {
    const filled = super.beforeSetAttrs(record)
    // Missing or empty leaders become one group with one line without points. Methods below read
    // `leaders[0]` and call `leaders.flatMap` unguarded and count on this.
    if (!filled.leaders?.length) filled.leaders = [[[]]]
    return filled
  }

  // ----- style -----

  getCurrMLeaderInfoById(styleId: string | undefined = this.attrs.styleId): DbMLeaderStyle {
    // Looks in this order: a temporary style with the id, the style in the collection with the id,
    // the standard style, the first style. Without an id the second step takes the style flagged
    // as standard. An unknown id thus still gives a style, but the drawing has to hold at least
    // one.
    const drawing = this._drawing
    const temporary = styleId ? drawing.tempMLeaderStyleMap.get(styleId) : undefined
    const styles = getMLeaderCollection(drawing).mleaderCollection
    const named = styles.find((style) => (styleId ? style.selId === styleId : style.attrs.standard))
    const style = (temporary ?? named ?? getStandardMLeader(drawing) ?? styles[0]) as DbMLeaderStyle
    return style.getCurrMLeaderInfo()
  }
  getMLeaderStyleInfo(): DbMLeaderStyle {
    return this.getCurrMLeaderInfoById()
  }
  getMlLeaderStyleIdKey(): string {
    return 'styleId'
  }

  /**
   * Lays the record's own values over one group of the style. The keys come from `styled`, so an
   * own key that the style lacks does not reach the result.
   */
  private merged<K extends keyof LeaderInfo>(group: K, styled: LeaderInfo[K]): LeaderInfo[K] {
    const own = this.attrs.leaderInfo?.[group] as Record<string, unknown> | null | undefined
    return Object.fromEntries(
      Object.entries(styled).map(([key, value]) => {
        // An own null counts as not set: with `arrowType: null` over 'closedFilled' the result is
        // 'closedFilled'.
        if (!isAbsent(own?.[key])) return [key, own?.[key]]
        // Colours "by block" become the colour of the multileader, if it has one. Other fields,
        // such as the line type, keep the word 'ByBlock'.
        return [key, value === 'ByBlock' && colorFields.has(key) ? (this.attrs.color ?? value) : value]
      }),
    ) as unknown as LeaderInfo[K]
  }
  mergeLeaderFormat(styled: LeaderInfo['leaderFormat']): LeaderInfo['leaderFormat'] {
    return this.merged('leaderFormat', styled)
  }
  mergeLeaderContent(styled: LeaderInfo['leaderContent']): LeaderInfo['leaderContent'] {
    return this.merged('leaderContent', styled)
  }
  mergeLeaderStruct(styled: LeaderInfo['leaderStructure']): LeaderInfo['leaderStructure'] {
    const structure = this.merged('leaderStructure', styled)
    // `landingGaps` holds one length for the left and one for the right. The left one serves as
    // the common length when neither the record nor the style gives a `landingGap`.
    const [first] = this.attrs.leaderInfo?.leaderStructure?.landingGaps ?? []
    return isAbsent(structure.landingGap) ? { ...structure, landingGap: first } : structure
  }
  mergeLeaderInfo(): LeaderInfo {
    // Asks for the style anew on each call, so the result follows a style that has changed since.
    const { leaderFormat, leaderStructure, leaderContent } = this.getCurrMLeaderInfoById().getMLeaderAllInfo()
    return {
      leaderFormat: this.mergeLeaderFormat(leaderFormat),
      leaderStructure: this.mergeLeaderStruct(leaderStructure),
      leaderContent: this.mergeLeaderContent(leaderContent),
    }
  }
  /**
   * With a `styleId` it tells what the content would be under that style; the record's own values
   * still win.
   */
  mleaderContent(styleId?: string): LeaderInfo['leaderContent'] {
    return this.mergeLeaderContent(this.getCurrMLeaderInfoById(styleId ?? this.attrs.styleId).getMLeaderContent())
  }

  override checkUsingTextStyle(id: string): boolean {
    // Compares the text style in effect, whether it is the record's own or comes from the style.
    // An empty id asks whether none is named.
    const { textStyleId } = this.mleaderContent()
    return id ? textStyleId === id : !textStyleId
  }

  // ----- content -----

  toMLeaderGeo(): GeoMLeader {
    // The child texts go into the geometry when it is built. On a cached geometry this list has no
    // effect.
    const texts = this.childEntities().filter((child): child is DbBaseText => child instanceof DbBaseText)
    return (
      this.getCache<GeoMLeader>('geo') ??
      (this.setCache(
        'geo',
        new GeoMLeader(this.attrs, { drawing: this._drawing, info: this.mergeLeaderInfo(), texts }),
      ) as GeoMLeader)
    )
  }

  protected makePieces(): DbEntity[] {
    // Without a base point there is nothing to lay the text out from, so nothing is drawn.
    if (!this.attrs.conectBasePoint) return []
    // Texts without a font size get the text height in effect. This has to come before
    // toMLeaderGeo, which hands these same children to the geometry. The `true` is
    // `skipChangedKeys`, as in transformBy.
    const { textHeight } = this.mleaderContent()
    for (const child of this.childEntities())
      if (child.typeName === ObjectNameEnum.MultiText && !child.attrs.fontSize && textHeight)
        child.replaceAttrs({ ...child.attrs, fontSize: textHeight }, true)
    // The pieces of the geometry come first and the children after them. getNearestData relies on
    // the leader lines standing at the front.
    return [...this.toMLeaderGeo().entities, ...this.childEntities()]
  }
  getEditTexts(): DbMultiText[] {
    const { text } = this.toMLeaderGeo().parts
    return text ? [text] : []
  }

  /** The record after the text editor has changed the text. */
  getAttrsAfterChangingText(textAttrs?: { delta: string; fontSize?: number }): MLeaderAttrs | undefined {
    // Returns the new record without applying it; that is left to the caller.
    if (!textAttrs) return undefined
    const next = this.getMutableAttrs()
    next.textContent = textAttrs.delta
    const content = next.leaderInfo?.leaderContent
    if (content) {
      // The height is kept without the overall scale: a font size of 20 at scale 2 is stored as
      // 10. A scale of 0 or none counts as 1. Without a font size the own height is cleared, and
      // the style's holds again.
      const { scale } = this.mergeLeaderInfo().leaderStructure
      content.textHeight = textAttrs.fontSize && textAttrs.fontSize / (scale || 1)
    }
    return next
  }

  // ----- snapping and picking -----

  override getEndPoints(): Point[] {
    const { leaders } = this.attrs
    if (!leaders[0]?.[0]?.length) return []
    // Takes the first point of each line and, of the first line in a group, the second point too.
    // A group with the lines a-b-c and d-e gives a, d, b.
    const points = leaders.flatMap((group) => [
      ...group.flatMap((line) => line.slice(0, 1)),
      ...(group[0] ?? []).slice(1, 2),
    ])
    // The position of the first child is added when it has one.
    const [text] = this.childEntities()
    return text?.attrs.position ? [...points, text.attrs.position] : points
  }

  getNearestData(pos: Point, tol: number): Nearest | null {
    if (!this.attrs.conectBasePoint) return null
    const { lines, leaders } = this.toMLeaderGeo().parts
    // Pieces that are no leader lines are numbered from the count of all leaders upwards, so they
    // can't be taken for a leader. With 2 leaders, piece 2 gets 2 + 2 = 4.
    const behind = this.attrs.leaders.flat().length
    const found = this.entities().flatMap((entity, i): Nearest[] => {
      // Hatches are passed over, so a filled area does not catch the point.
      const near = entity.typeName !== ObjectNameEnum.Hatch ? entity.getNearest(pos, tol) : undefined
      // Several lines may stand in another order than the leaders, so the number comes from
      // `leaders[i]` and not from `i`.
      return near ? [{ ...near, minIndex: i < lines.length ? leaders[i] : behind + i }] : []
    })
    const nearest = leastOf(found, ({ minDist }) => minDist)
    if (!nearest) return null
    // A landing replaces the number only; the snap position and distance remain those of the
    // nearest piece.
    return { ...nearest, minIndex: this.getExtendNearestData(pos, tol, nearest.minDist) ?? nearest.minIndex }
  }
  /** The landing under a point. Landings are short, so they come before what is about as near. */
  getExtendNearestData(pos: Point, tol: number, minDist: number): number | null {
    const { leftLanding, rightLanding } = this.toMLeaderGeo().parts
    const isNear = (landing: DbEntity | undefined) => {
      const near = landing?.getNearest(pos, tol)
      // The landing may be farther away than the nearest piece by less than the tolerance. With a
      // tolerance of 3, a leader at distance 1 and a landing at 2.5, the difference is 1.5 and the
      // landing wins.
      return near !== undefined && near.minDist - minDist < tol
    }
    // If both landings are near enough, the left one is taken.
    return isNear(leftLanding) ? LEFT_LANDING : isNear(rightLanding) ? RIGHT_LANDING : null
  }
  override getNearest(pos: Point, tol: number): SnapResult | undefined {
    const near = this.getNearestData(pos, tol)
    // The limit is strict: a piece exactly at the tolerance is no hit.
    return near && near.minDist < tol ? { snapPos: near.snapPos, minDist: near.minDist } : undefined
  }
  /** -1 for the left landing, -2 for the right one, else the number of the leader. */
  getLeadersItem(pos: Point, tol: number): number | null {
    const index = this.getNearestData(pos, tol)?.minIndex ?? null
    // Numbers from the count of the first group upwards belong to other pieces and give null. The
    // negative numbers of the landings pass this test as well, even when there are no leaders.
    const { length } = this.attrs.leaders[0] ?? []
    return index !== null && index < length ? index : null
  }

  // ----- grips -----

  override getGripPoints(): GripPoint[] {
    // Hands out new points, so a caller that changes one does not touch the cached geometry. Their
    // order is the numbering that moveGripPointsAt expects.
    return this.attrs.conectBasePoint ? this.toMLeaderGeo().grips.map(({ point: { x, y } }) => ({ x, y })) : []
  }
  override moveGripPointsAt(index: number, newPos: Point): void {
    // The copy is shallow: its leaders and overrides are still the ones of the current record. The
    // geometry writes the moved values into `next`, and replaceAttrs then takes them over in one
    // step.
    const next = { ...this.attrs }
    this.toMLeaderGeo().movePolylineGripPointsAt(next, index, newPos)
    this.replaceAttrs(next)
  }
  override updateStretchModel(points: SelectPoint[], offset: Point): void {
    const { grips } = this.toMLeaderGeo()
    // With as many points as grips the whole entity was picked, and it moves as one, children
    // included.
    if (points.length === grips.length) {
      this.translate(offset)
      return
    }
    // Vertices first: they keep their numbers when the text moves.
    const isVertex = ({ index }: SelectPoint) => grips[index]?.indexs.length === 2
    // The grips that are no vertices all act on the same text, so moving several by the offset
    // would add up. The last of those picked stands for them.
    const texts = points.filter((point) => !isVertex(point)).slice(-1)
    // The target is the picked position plus the offset, so it does not depend on what the moves
    // before it have done.
    for (const { index, point } of [...points.filter(isVertex), ...texts])
      this.moveGripPointsAt(index, add(point, offset))
  }

  /** Takes the leaders along with a moved text of its own. */
  updateLeader(p1: Point, p2: Point): void {
    const [text] = this.childEntities()
    const { leaders } = this.attrs
    const offset = { x: p2.x - p1.x, y: p2.y - p1.y }
    // The alignment tells the side: 'start' moves the second group, 'end' the first one. With
    // another alignment, or a group that has no leaders, nothing happens.
    const alignment = text?.attrs.alignment
    const group =
      alignment === 'start' && leaders[1]?.length ? 1 : alignment === 'end' && leaders[0]?.[0]?.length ? 0 : -1
    if (group < 0) return
    // Whole lines of that group are shifted, arrows included, while the base point stays as it is.
    const moved = leaders.map((lines, i) =>
      i === group ? lines.map((line) => line.map((p) => add(p, offset))) : lines,
    )
    this.replaceAttrs({ ...this.attrs, leaders: moved })
  }

  // ----- transformations -----

  private moved(tf: MatrixRecord): MLeaderAttrs {
    // The record with its points transformed. Rotation and overrides are carried over unchanged,
    // so callers that turn or scale add those themselves.
    const { conectBasePoint, leaders } = this.attrs
    return {
      ...this.attrs,
      leaders: leaders.map((group) => group.map((line) => line.map((point) => transform(point, tf)))),
      ...(conectBasePoint && { conectBasePoint: transform(conectBasePoint, tf) }),
    }
  }
  override translate(offset: Point): void {
    // Children are entities with positions of their own; a change to the record alone would not
    // carry them along.
    this.eachChild((child) => child.translate?.(offset))
    this.replaceAttrs(this.moved(moving(offset)))
  }
  override rotate(angle: number, base?: Point): void {
    this.eachChild((child) => child.rotate?.(angle, base))
    // Turning the points would leave the text at its old angle, so the angle is added to `rotate`
    // as well.
    this.replaceAttrs({ ...this.moved(turning(angle, base)), rotate: (this.attrs.rotate ?? 0) + angle })
  }
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    // Unlike rotate(), this does not touch `rotate`, even when the matrix turns.
    this.eachChild((child) => child.transformBy(tf, skipChangedKeys))
    this.replaceAttrs(this.moved(tf), skipChangedKeys)
  }
  override mirror(p1: Point, p2: Point): this {
    this.eachChild((child) => child.mirror?.(p1, p2))
    const next = { ...this.attrs }
    // Mirroring the points alone is not enough: the text stays readable and its base point changes
    // sides. The geometry knows the text's width and the gaps, so it works out the new record.
    this.toMLeaderGeo().mirror(next, p1, p2)
    this.replaceAttrs(next)
    return this
  }

  /** Sizes that it sets itself grow too; those of its style are the same for all. */
  override scale(basePoint: Point, factor: number): void {
    this.eachChild((child) => child.scale?.(basePoint, factor))
    // Without overrides of its own the record gets none here, and its sizes stay those of the
    // style.
    const leaderInfo = this.attrs.leaderInfo && this.scaledInfo(this.attrs.leaderInfo, factor)
    this.replaceAttrs({ ...this.moved(scaling(basePoint, factor)), ...(leaderInfo && { leaderInfo }) })
  }
  private scaledInfo(info: LeaderOverrides, factor: number): LeaderOverrides {
    const next: Record<string, unknown> = { ...info }
    for (const [group, keys] of Object.entries(sizes)) {
      const own = info[group as keyof LeaderOverrides] as Record<string, number> | null | undefined
      // A group that is null or undefined stays so; an empty object in its place is not needed.
      if (!own) continue
      // Fields that are not set, or 0, are left out and keep their value from the spread below. An
      // arrow size of 4 scaled by 2 becomes 8, while `landingGaps`, which the list does not name,
      // stay the same.
      const scaled = keys.flatMap((key) => (own[key] ? [[key, own[key] * factor]] : []))
      next[group] = { ...own, ...Object.fromEntries(scaled) }
    }
    return next as LeaderOverrides
  }

  /** In a placed block it stands as a whole, turned, scaled and readable. */
  override placeBy(tf: MatrixRecord): void {
    const isMirrored = mirrors(tf)
    const flip = { a: -1, b: 0, c: 0, d: 1, tx: 0, ty: 0 }
    // A mirroring matrix is split in two: the entity is first mirrored in the y axis by its own
    // method, which keeps the text readable, and the rest of the matrix follows.
    if (isMirrored) this.mirror({ x: 0, y: 0 }, { x: 0, y: 1 })
    // The flip is the same mirroring once more, so the two cancel out. For a = -2 and d = 2 the
    // rest is a = 2 and d = 2: a plain doubling.
    const rest = isMirrored ? Matrix.create(flip).prepend(tf) : Matrix.create(tf)
    const factor = Matrix.calcScaleValue(rest)
    // The children have been through mirror() above, so they get the rest and not the whole
    // matrix.
    this.eachChild((child) => child.transformBy(rest))
    const { leaderInfo } = this.attrs
    // The overall scale carries the factor, which leaves the style alone: scale 1.5 placed at
    // factor 2 becomes an own scale of 3. A missing scale or 0 counts as 1.
    const scale = (this.mergeLeaderInfo().leaderStructure.scale || 1) * factor
    // The spread comes first so that the turned angle and the new overrides win over the values it
    // brings. At factor 1 no override is written.
    this.replaceAttrs({
      ...this.moved(rest),
      rotate: (this.attrs.rotate ?? 0) + toRadian(rest.extract().rotation),
      ...(factor !== 1 && {
        leaderInfo: { ...leaderInfo, leaderStructure: { ...leaderInfo?.leaderStructure, scale } },
      }),
    })
  }

  // ----- painter and properties -----

  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    // From other kinds of entities, or with `setDimension` false, only what the base class copies
    // is taken over.
    if (!(baseModel instanceof DbMLeader) || options?.setDimension === false) return
    const { styleId, leaderInfo } = baseModel.attrs
    // The overrides are replaced as a whole, not merged. If the source has none, this entity loses
    // its own and shows the plain style.
    this.replaceAttrs({ ...this.attrs, styleId, leaderInfo })
  }

  override getProperty(): PropertyGroup[] {
    // Dotted names below, such as 'leaderFormat.arrowSize', are split by getPropertyByKey and
    // setProperty into a group of `leaderInfo` and its field.
    const styles = styleOptions(this._drawing.mLeaderStyles)
    return [
      ...super.getProperty(),
      {
        groupIntlId: 'noun.property.other',
        items: [{ name: 'styleId', intlId: 'noun.mLeaderStyle', kind: 'select', options: styles, reload: true }],
      },
      {
        groupIntlId: 'noun.property.lineAndArrow',
        items: [
          {
            name: 'leaderFormat.arrowType',
            intlId: 'noun.dimensionStyleManager.arrow',
            kind: 'select',
            options: arrowOptions,
          },
          lengthItem('leaderFormat.arrowSize', 'noun.arrowsSize'),
          { name: 'leaderFormat.leaderLineColor', intlId: 'noun.mLeader.lineColor', kind: 'color' },
          { name: 'leaderStructure.enableDogleg', intlId: 'noun.mLeader.landing', kind: 'switch' },
          lengthItem('leaderStructure.landingGap', 'noun.mLeader.landingLength'),
          { name: 'leaderStructure.scale', intlId: 'noun.dimensionStyleManager.varianceGlobalScale', kind: 'number' },
        ],
      },
      {
        groupIntlId: 'word.text',
        items: [
          { name: 'textContent', intlId: 'noun.property.textContent', kind: 'text' },
          lengthItem('leaderContent.textHeight', 'noun.property.textHeight'),
          lengthItem('leaderContent.landingGap', 'noun.mLeader.textGap'),
          angleItem('rotate', 'noun.angular', { intlParams: { upper: true } }),
        ],
      },
    ]
  }
  override getPropertyByKey(key: string): unknown {
    const [group, field] = key.split('.')
    // Gives the value in effect, so a field without an override shows what the style says.
    if (field && group in sizes) return (this.mergeLeaderInfo() as unknown as Record<string, EntityAttrs>)[group][field]
    if (key === 'textContent') return deltaText(this.attrs.textContent)
    // The record holds radians and the property shows degrees; setProperty turns them back.
    if (key === 'rotate') return toDegree(this.attrs.rotate ?? 0)
    // The id of the style really used, which can differ from the record's `styleId` when that is
    // missing or unknown.
    if (key === 'styleId') return this.getCurrMLeaderInfoById().selId
    return super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    const [group, field] = key.split('.')
    if (field && group in sizes) {
      const { leaderInfo } = this.attrs
      const own = leaderInfo?.[group as keyof LeaderOverrides]
      // Writes an override for this entity and leaves its style alone. Both levels are copied, so
      // the other groups and fields are kept. Since merged() skips null, setting a field to null
      // brings the style's value back.
      this.replaceAttrs({ ...this.attrs, leaderInfo: { ...leaderInfo, [group]: { ...own, [field]: value } } })
    } else if (key === 'textContent')
      this.replaceAttrs({ ...this.attrs, textContent: value ? deltaOf(String(value)) : '' })
    else super.setProperty(key, key === 'rotate' ? toRadian(Number(value)) : value)
  }
}

/**
 * Subclasses count as well.
 */
export const isDbMLeader = (object: unknown): object is DbMLeader => object instanceof DbMLeader
