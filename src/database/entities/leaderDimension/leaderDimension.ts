/*
 * Keeps a leader in the drawing and links it to a text, whose place decides whether and where its
 * line bends. The record stores the points without the bend; toDimensionGeo adds it and caches the
 * result, from which pieces and grips are made. Editing works on a temporary curve and takes the
 * bend out again before storing. Because a text can change while the leader's record doesn't,
 * building the shape of a linked leader also registers a listener that redraws leaders after
 * commits to their texts.
 */
import { isCid } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ActionItem } from '#database/core/drawing/drawingEvents.ts'
import type { DbEntity, GripPoint, SelectPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { redraw } from '#database/core/tables/styleRedraw.ts'
import { GeoComparison } from '#geometry/curve/comparison.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, transform } from '#geometry/base/vec.ts'
import { arrowOptions, dimensionStyleOptions } from '../dimension/properties.ts'
import type { DbDimensionStyleInfo } from '../dimension/styleInfo.ts'
import { DbWithPieces } from '../dimension/withPieces.ts'
import { lengthItem } from '../base/propertyRows.ts'
import { DbBaseText } from '../text/baseText.ts'
import { GeoLeaderDimension, type LeaderDimensionAttrs } from './geoLeaderDimension.ts'

const PREFIX = 'noun.dimensionStyleManager'

/** The bend before a text depends on where the text stands. */
function followTexts(actions: ActionItem[]): void {
  // Other entities in the commit are dropped, and a text that occurs twice counts once. Without
  // any text the search through the drawing is skipped.
  const texts = new Map(actions.flatMap(({ entity }) => (entity instanceof DbBaseText ? [[entity.selId, entity]] : [])))
  const [first] = texts.values()
  if (!first) return
  // The function gets no drawing of its own and takes it from the first text, which lets the same
  // function be registered by each leader.
  const { drawing } = first
  // Leaders of the model are fetched by type, while sheets yield entities of many types, hence the
  // filter that follows.
  const entities = [
    ...drawing.getModelsByTypeName(ObjectNameEnum.LeaderDimension),
    ...drawing.layouts.flatMap((layout) => layout.entities()),
  ]
  const leaders = entities.filter((entity) => isDbLeaderDimension(entity) && texts.has(entity.attrs.annoId ?? ''))
  redraw(drawing, leaders)
}

/** A leader from something in the drawing to a text, or to a frame or a block. */
export class DbLeaderDimension extends DbWithPieces<LeaderDimensionAttrs> {
  static override readonly typeName: string = ObjectNameEnum.LeaderDimension
  static override readonly drawingAttributeName: string = 'leaderDimensions'
  static override readonly refs: readonly RefPath[] = [
    { path: 'annoId' },
    { path: 'styleId', type: RefIdType.DimensionStyle },
  ]

  override get isDimension(): boolean {
    return true
  }

  override beforeSetAttrs(record: LeaderDimensionAttrs): LeaderDimensionAttrs {
    const filled = super.beforeSetAttrs(record)
    // Fills the gaps of an incomplete record, so that the rest of the class can read type and
    // points without checks.
    filled.type ??= 'LineWithArrow'
    filled.points ??= []
    return filled
  }

  // ----- content -----

  private get text(): DbBaseText | undefined {
    const { annoId } = this.attrs
    const text = annoId ? this._drawing.getObject(annoId) : undefined
    // A link to a frame or a block, or to a text since destroyed, gives undefined, and the leader
    // is then drawn without a bend.
    return text instanceof DbBaseText && !text.isDestroyed() ? text : undefined
  }
  toDimensionGeo(): GeoLeaderDimension {
    // While the cache holds, the bend stays where it was computed; a moved text shows in it after
    // the leader is redrawn.
    const known = this.getCache<GeoLeaderDimension>('geo')
    if (known) return known
    // One listener serves all leaders of a drawing.
    if (this.attrs.annoId) this._drawing.events.onCompleteCommit.addEventListener(followTexts)
    const style = this._drawing.getDimensionInfoById<DbDimensionStyleInfo>(this.attrs.styleId, this.typeName)
    const made = new GeoLeaderDimension(this.attrs, this._drawing, style, this.text)
    return this.setCache('geo', made) as GeoLeaderDimension
  }
  protected makePieces(): DbEntity[] {
    return [...this.toDimensionGeo().entities, ...this.childEntities()]
  }
  getDimStyleIdKey(): string {
    return 'styleId'
  }
  override getEndPoints(): Point[] {
    // The points of the record, without the bend. This is the stored array itself, not a copy.
    return this.attrs.points
  }

  // ----- links -----

  override updateAssociateCidToId(createItems: ReadonlyMap<string, DbObject>): void {
    super.updateAssociateCidToId(createItems)
    // An id that is still temporary after the base class has had its turn names nothing that was
    // created, so the link is removed.
    if (isCid(this.attrs.annoId)) this.replaceAttrs({ ...this.attrs, annoId: undefined }, true)
  }
  /** A leader that was copied with its text points at the copy. */
  override updateRelationShipAtrerClone(copies: ReadonlyMap<DbEntity, DbEntity>): void {
    const copy = this.text && copies.get(this.text)
    // If the text wasn't copied along, the copy keeps pointing at the text of the original.
    if (copy) this.replaceAttrs({ ...this.attrs, annoId: copy.selId })
  }

  // ----- grips: nobody sees the bend, which follows the last point -----

  override getGripPoints(): GripPoint[] {
    const geo = this.toDimensionGeo()
    if (geo.path.length < 2) return []
    if (geo.isLine) {
      // Polyline grips alternate points and middles. A path of four points has seven; with a bend
      // the last three (bend, middle, end) shrink to the middle, which leaves five.
      const grips = geo.getPolyline().getGripPoints()
      // The middle of the level line stands for the last point.
      return geo.shouldBeBend ? [...grips.slice(0, -3), grips[grips.length - 2]] : grips
    }
    if (!geo.isSpline) return []
    const grips = geo.getSpline().getGripPoints()
    // A spline has one grip for each point, so here it is enough to leave out the next to last.
    return geo.shouldBeBend ? [...grips.slice(0, -2), grips[grips.length - 1]] : grips
  }

  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity?: DbEntity): void {
    // The shape comes from the origin when one is given, and the result is written to this leader,
    // so a running drag always starts from the same points.
    const origin = originEntity instanceof DbLeaderDimension ? originEntity : this
    const geo = origin.toDimensionGeo()
    const isLast = index === origin.getGripPoints().length - 1
    // Translates from shown to real grips. For a bent path of four points the last shown grip is 4
    // on a polyline and really 5; on a spline it is 2 and really 3. Earlier indexes are the same
    // in both.
    const grip = geo.shouldBeBend && isLast ? index + 1 : index
    if (geo.path.length < 2 || (!geo.isLine && !geo.isSpline)) return
    // A fresh temporary curve takes the change, so neither the record nor the cached path is
    // altered by the drag.
    const curve = geo.isLine ? geo.getPolyline() : geo.getSpline()
    curve.moveGripPointsAt(grip, newPos)
    // What is wanted are the path points: a polyline gives them as end points, since its grips
    // include middles, and a spline as grips.
    const path = geo.isLine ? curve.getEndPoints() : curve.getGripPoints()
    const points = path.map(({ x, y }) => ({ x, y }))
    // Removes the bend, which is the next to last point. If it were stored, it would become a
    // fixed point and a further bend could be added before the end.
    if (geo.shouldBeBend) points.splice(-2, 1)
    this.replaceAttrs({ ...this.attrs, points })
  }

  override getSelectPoints(rect?: Rect): SelectPoint[] {
    // The indexes are those of the stored points, as updateStretchModel expects them; without a
    // rectangle each point is returned.
    return this.attrs.points.flatMap((point, index) =>
      !rect || GeoPoint.isPointInRect(point, rect) ? [{ index, point }] : [],
    )
  }
  override updateStretchModel(moved: SelectPoint[], offset: Point): void {
    const indexes = new Set(moved.map(({ index }) => index))
    // Caught points shift and the others stay, so the leader stretches between them.
    const points = this.attrs.points.map((point, i) => (indexes.has(i) ? add(point, offset) : point))
    this.replaceAttrs({ ...this.attrs, points })
  }

  // ----- transformations -----

  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    this.eachChild((child) => child.transformBy(tf, skipChangedKeys))
    const factor = Matrix.calcScaleValue(tf)
    // The size is written when the scale really changes. After a plain move the record stays
    // without a size of its own and goes on following its style; doubling a style size of 10
    // stores 20.
    const arrowSize = Math.abs(factor - 1) > 1e-9 ? this.toDimensionGeo().arrowSize * factor : undefined
    const points = this.attrs.points.map((point) => transform(point, tf))
    this.replaceAttrs({ ...this.attrs, points, ...(arrowSize && { arrowSize }) }, skipChangedKeys)
  }

  // ----- comparing, painter and properties -----

  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol?: number): boolean {
    const [a, b] = [this.attrs, target.attrs as LeaderDimensionAttrs]
    // The number of points is compared first, so that each index has a partner. The target must be
    // a leader, as its attributes are read as such.
    return (
      a.type === b.type &&
      a.points.length === b.points.length &&
      a.points.every((point, i) => GeoComparison.pointEqual(b.points[i], point, tf, tol)) &&
      GeoComparison.numberEqual(a.arrowSize ?? 0, b.arrowSize ?? 0, tol) &&
      a.fontFamily === b.fontFamily &&
      a.textColor === b.textColor &&
      a.lineColor === b.lineColor
    )
  }

  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    if (!isDbLeaderDimension(baseModel) || options?.setDimension === false) return
    const { styleId, arrowType, arrowSize, dimlwd, dimclrd, lineColor } = baseModel.attrs
    // Values that the model leaves unset are copied as undefined, so this leader falls back to its
    // style there as well. Type, points and the link to the text stay its own.
    this.replaceAttrs({ ...this.attrs, styleId, arrowType, arrowSize, dimlwd, dimclrd, lineColor })
  }

  override getProperty(): PropertyGroup[] {
    // Builds a label from two parts, the dimension line and the given second word.
    const ofLine = (second: string) => ({
      intlId: 'connection',
      intlParams: { first: `${PREFIX}.dimensionLine`, second },
    })
    return [
      ...super.getProperty(),
      {
        groupIntlId: 'noun.property.other',
        items: [
          {
            name: 'styleId',
            intlId: `${PREFIX}.dimensionStyle`,
            kind: 'select',
            options: dimensionStyleOptions(this._drawing),
            disabled: true,
          },
        ],
      },
      {
        groupIntlId: 'noun.property.lineAndArrow',
        items: [
          { name: 'arrowType', intlId: `${PREFIX}.arrow`, kind: 'select', options: arrowOptions },
          lengthItem('arrowSize', 'noun.arrowsSize'),
          { name: 'dimlwd', ...ofLine(`${PREFIX}.lineWidth`), kind: 'line-weight' },
          { name: 'dimclrd', ...ofLine('noun.color'), kind: 'color' },
        ],
      },
    ]
  }
  override getPropertyByKey(key: string): unknown {
    const geo = this.toDimensionGeo()
    // Shows the values in effect, so a leader without its own shows those of its style. The size
    // is the one before the overall scale, matching what the record stores.
    if (key === 'arrowType' || key === 'arrowSize') return geo[key]
    return super.getPropertyByKey(key)
  }
}

export const isDbLeaderDimension = (object: unknown): object is DbLeaderDimension => object instanceof DbLeaderDimension
