/*
 * Lets an inserted block be edited as one entity while its content stays in the definition it
 * refers to. Grips, typed properties and transformations mostly end in `moved`, which changes the
 * placement and the clip boundary in one step, so that the two stay aligned. The boundary is held
 * in drawing coordinates, the fields in those of the block. The class also renames the block ids
 * it holds when records get new ones, and collects the blocks reached through nesting for
 * reference tracking.
 */
import { isCid } from '#common/ids.ts'
import { convertUnits, UnitsEnum } from '#common/numbers/linearUnits.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint, SelectPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { type IdMap, idLookup } from '#database/core/references/refs.ts'
import { toDegree, toRadian, turnedDegrees } from '#geometry/base/angle.ts'
import { bboxContain, rectToBbox } from '#geometry/base/bboxMath.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import { signedArea } from '#geometry/polygon/polygonMath.ts'
import type { CurveRecord } from '#geometry/region/graph.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, midPoint, sub, transform } from '#geometry/base/vec.ts'
import { mirroring, moving, scaling, similarityOf, turning } from '../base/motions.ts'
import { angleItem, lengthItem, pointItems, shapeGroup } from '../base/propertyRows.ts'
import { contentOf } from './content.ts'
import { type CloneOptions, freedEntities, place, placedEntities } from './copies.ts'
import type { DbBaseExtract } from './definition.ts'
import { hatchPieces } from './hits.ts'
import { DbInsertedBlock, type ReferenceAttrs } from './insertedBlock.ts'
import { entityOf } from './nestedRecords.ts'
import { combined, mirroredPlacement, placementOf } from './placement.ts'

export type { ReferenceAttrs } from './insertedBlock.ts'

const CLIP_OPACITY = 65

/** What can be done with an inserted block: dragging, moving, copying, taking apart. */
export abstract class DbBaseBlockReference<A extends ReferenceAttrs = ReferenceAttrs> extends DbInsertedBlock<A> {
  // ----- grips -----

  override createAssistantEntityIfSelected(): DbEntity[] {
    const { clip } = this
    if (!clip) return []
    const outline = { points: clip.points, closed: true, opacity: CLIP_OPACITY }
    return [this._drawing.createPreviewEntity(ObjectNameEnum.Polygon, outline)]
  }

  /**
   * The order is a contract with moveGripPointsAt: index 0 is the position, then come either the
   * shown fields or, when clipped, the corners followed by the arrow. A boundary of fewer than
   * three points counts as no clip.
   */
  override getGripPoints(): GripPoint[] {
    const { position, boundary = [], boundaryType, filterInverted } = this.attrs
    const first = { x: position.x, y: position.y }
    if (boundary.length < 3)
      return [first, ...this.handleRenderAnnos().map(({ attrs }) => ({ x: attrs.position.x, y: attrs.position.y }))]
    const [from, to] = boundaryType === 'rect' ? [boundary[1], boundary[2]] : [boundary[0], boundary[1]]
    // Towards the side that is kept.
    const edge = toDegree(Math.atan2(to.y - from.y, to.x - from.x))
    // The comparison with zero binds first, so the arrow is turned when exactly one of the two
    // holds: a negative area or an inverted filter. An edge from (0, 0) to (10, 0) gives 0
    // degrees, or 180 when turned.
    const isTurned = signedArea(boundary) < 0 !== Boolean(filterInverted)
    const arrow: GripPoint = {
      ...midPoint(from, to),
      type: 'vertexArrow',
      rotate: edge + (isTurned ? 180 : 0),
      kind: 'filterInverted',
      clickable: true,
    }
    return [first, ...boundary.map(({ x, y }) => ({ x, y })), arrow]
  }

  override moveGripPointsAt(index: number, newPos: Point, kind?: unknown, originEntity: DbEntity = this): void {
    // Corners and the filter flag come from `originEntity`, so repeated calls during one drag
    // start from the same state and don't add up. The translation below measures from this
    // entity's present position instead.
    const { boundary = [], boundaryType, position, filterInverted } = (originEntity as DbBaseBlockReference).attrs
    const isClipped = boundary.length > 2
    // The arrow follows the corners: with four of them it has index 5.
    if (kind === 'filterInverted' || (isClipped && index === boundary.length + 1))
      this.replaceAttrs({ ...this.attrs, filterInverted: !filterInverted })
    else if (index === 0) this.translate(sub(newPos, this.attrs.position))
    else if (isClipped) {
      // Grip 0 is the position, hence `index - 1`. Both ways return a new array, so the boundary
      // of `originEntity` stays untouched.
      const moved =
        boundaryType === 'rect' ? draggedRect(boundary, index - 1, newPos) : boundary.with(index - 1, newPos)
      this.replaceAttrs({ ...this.attrs, position, boundary: moved })
    } else this.moveField(index - 1, newPos)
  }

  /** A field of the block that is moved becomes one of this reference. */
  private moveField(index: number, newPos: Point): void {
    // The index comes from the grips, which are built from handleRenderAnnos(), so fields() has to
    // list the same fields in the same order. An index without a field is ignored.
    const shown = this.fields()[index]
    if (!shown) return
    // The pointer is in drawing coordinates, a field in those of the block, so the placement is
    // undone first.
    const position = transform(newPos, this.getTransformMatrix().inverse())
    // Fields are matched by name: once this reference has its own annotation of that name, further
    // moves change it and make no second one.
    const own = this.annotations().find((child) => child.attrs.name === shown.name)
    if (own) own.replaceAttrs({ ...own.attrs, position })
    else {
      // The copy leaves out the identity and parent of the field it comes from, and
      // structuredClone keeps nested values from being shared with it.
      const { id: _id, cid: _cid, parent_id: _parent, ...attrs } = shown
      const record = { ...structuredClone(attrs), position, typeName: ObjectNameEnum.Annotation }
      const made = entityOf(this._drawing, record, 'temp')
      if (made) this.addChildEntities([made])
    }
    // An own annotation is changed through its own replaceAttrs, not through this reference's, so
    // the caches here are cleared explicitly.
    this.clearCaches()
  }

  /**
   * The block offers a single point, its position. With a rectangle it is offered when the
   * position lies inside or the rectangle holds the whole box.
   */
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    const { x, y } = this.attrs.position
    const isInside = !rect || GeoPoint.isPointInRect({ x, y }, rect) || bboxContain(rectToBbox(rect), this.bbox())
    return isInside ? [{ index: 1, point: { x, y } }] : []
  }
  /**
   * A block isn't deformed by stretching: if its point was caught, it moves as a whole.
   */
  override updateStretchModel(points: SelectPoint[], offset: Point): void {
    if (points.length) this.translate(offset)
  }

  // ----- moving -----

  private moved(tf: MatrixRecord, placement: Partial<ReferenceAttrs>, skipChangedKeys?: boolean): void {
    // Callers work out the new placement from the old attributes and pass it in; it is stored
    // together with the boundary, carried along by the same matrix. Without a boundary the clip
    // attributes aren't touched.
    const { boundary = [] } = this.attrs
    const points = boundary.map((p) => transform(p, tf))
    // An uneven scale or a turn leaves four corners, which may be no rectangle any more.
    const isRect = this.attrs.boundaryType === 'rect' && similarityOf(tf)
    const clip = boundary.length ? { boundary: points, boundaryType: isRect ? 'rect' : 'polygon' } : {}
    this.replaceAttrs({ ...this.attrs, ...placement, ...clip }, skipChangedKeys)
  }

  override translate(offset: Point): void {
    this.moved(moving(offset), { position: add(this.attrs.position, offset) })
  }
  /** About the origin when no base point is given. */
  override rotate(angle: number, base?: Point): void {
    // `angle` is in radians, while the stored `rotate` is in degrees.
    const { position, rotate } = this.attrs
    const tf = turning(angle, base)
    this.moved(tf, { position: transform(position, tf), rotate: turnedDegrees(rotate, angle) })
  }
  override scale(basePoint: Point, factor: number): void {
    const { position, sx, sy } = this.attrs
    const tf = scaling(basePoint, factor)
    this.moved(tf, { position: transform(position, tf), sx: sx * factor, sy: sy * factor })
  }
  override mirror(p1: Point, p2: Point): void {
    this.moved(mirroring(p1, p2), mirroredPlacement(this.attrs, p1, p2))
  }
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): DbEntity | void {
    // A general matrix can change position, turn and scale at once, so the placement is read back
    // from the product of `tf` and the present matrix.
    this.moved(tf, placementOf(combined(tf, this.getTransformMatrix()), this.attrs.sy), skipChangedKeys)
  }

  // ----- copies and pieces -----

  override clone(options: CloneOptions = {}): this {
    const copy = super.clone(options)
    // The copy points to the same definition object, not to a copy of it.
    copy._extract = this._extract
    copy.internalExtractId = this.internalExtractId
    return copy
  }

  override explodeModel(): DbEntity[] {
    return freedEntities(this.entities(), this)
  }

  /** A part of the block as it is seen, under the given style. */
  getTransformEntity(entity: DbEntity, tf: MatrixRecord, renderStyle: { [key: string]: any }): DbEntity[] {
    // A similarity is applied to one clone, so the given entity keeps its shape. Other matrices go
    // through placedEntities, so callers have to expect a list.
    const placed = similarityOf(tf) ? [place(entity.clone({ retainRefAttr: true }), tf)] : placedEntities([entity], tf)
    for (const one of placed) one.setParentStyle(renderStyle)
    return placed
  }

  // ----- references -----

  override updateAssociateCidToId(createItems: ReadonlyMap<string, DbObject>): void {
    super.updateAssociateCidToId(createItems)
    // Only ids that are still cids are looked up; others give undefined and stay as they are.
    this.nameBlocksBy((id) => (isCid(id) ? createItems.get(id)?.id : undefined))
  }
  override updateRefIds(idMap: IdMap): void {
    super.updateRefIds(idMap)
    this.nameBlocksBy(idLookup(idMap))
  }
  /**
   * Puts new names for the ids of the blocks into a copy of the attributes. An id that `look`
   * doesn't know is kept.
   */
  private nameBlocksBy(look: (id: string) => string | undefined): void {
    const next = { ...this.attrs }
    for (const key of ['extractId', 'symbolId', 'dynExtractId'] as const) {
      const id = next[key]
      const name = id ? look(id) : undefined
      if (name) Object.assign(next, { [key]: name })
    }
    // When only dynExtractId differs, the cached definition still fits and is kept; when nothing
    // differs, nothing is written.
    if (next.extractId === this.attrs.extractId && next.symbolId === this.attrs.symbolId) {
      if (next.dynExtractId !== this.attrs.dynExtractId) this.replaceAttrs(next, true)
      return
    }
    // The cached definition is dropped before the new ids are stored, unless it already is the one
    // that extractId names. Otherwise the reference would go on showing the former block.
    if (this._extract?.selId !== next.extractId) this._extract = undefined
    this.replaceAttrs(next, true)
  }

  /** Whether the definition shows this reference's block at any depth: then it must not be put into that block. */
  isContainMyExtract(target: DbBaseExtract): boolean {
    const { content } = this
    return content !== undefined && contentOf(target).contains(content)
  }

  recursiveExtracts(found: Set<string> = new Set()): Set<string> {
    // The ids of this reference are collected even if no definition is found for them. symbolId
    // counts only where extractId is null or undefined.
    const { dynExtractId, extractId, symbolId } = this.attrs
    for (const id of [dynExtractId, extractId ?? symbolId]) if (id) found.add(id)
    const { definition } = this
    if (definition) this.handleExtractEntities(definition, found)
    return found
  }
  handleExtractEntities(block: DbBaseExtract, found: Set<string>): void {
    // Goes down depth first and fills the one set that is passed along, so a block reached by two
    // paths is named once.
    contentOf(block).enter(undefined, () => {
      for (const content of contentOf(block).nested()) {
        found.add(content.owner.selId)
        this.handleExtractEntities(content.owner as DbBaseExtract, found)
      }
    })
  }

  override getRefIds(): { type: RefIdType; value: string }[] {
    const { symbolId } = this.attrs
    // The symbol is taken out here because it is listed below under its own type; otherwise it
    // would appear as an extract too.
    const blocks = [...this.recursiveExtracts()].filter((id) => id !== symbolId)
    return [
      ...super.getRefIds(),
      ...blocks.map((value) => ({ type: RefIdType.Extract, value })),
      ...(symbolId ? [{ type: RefIdType.Symbol, value: symbolId }] : []),
      ...this.childEntities().flatMap((child) => child.getRefIds()),
    ]
  }

  override validAttrs(): string[] {
    // An empty list means valid. The first failing check ends the search, since a missing
    // definition can't be asked for its own messages; those are passed on with the kind of block
    // in front. extractId decides the kind when both ids are set.
    const { extractId, symbolId } = this.attrs
    if (!extractId && !symbolId) return ["字段 'extractId' 和 'symbolId' 不能都为空"]
    const kind = extractId ? '块' : '符号'
    const { definition } = this
    if (!definition) return [`指向的${kind} ${extractId ?? symbolId} 不存在`]
    return (definition.validAttrs?.() ?? []).map((message) => `指向的${kind}：${message}`)
  }

  // ----- hatch boundaries -----

  override getHatchGeo(viewBox?: Bbox): GeoCurve[] {
    return this.getHatchGeoObject(viewBox).map(({ geo }) => geo)
  }
  /** The pieces of what is seen, each with the name of its entity. A lock is against changes, as of any other line. */
  override getHatchGeoObject(viewBox?: Bbox): CurveRecord[] {
    // A hidden reference bounds no hatch. One without `content` still gives the pieces of whatever
    // entities() returned.
    if (!this.display) return []
    const shown = this.entities()
    const pieces = () => hatchPieces(shown, viewBox)
    return this.content?.enter([], pieces) ?? pieces()
  }

  // ----- properties -----

  private get units(): UnitsEnum {
    return (this.definition?.attrs.units as UnitsEnum | undefined) ?? UnitsEnum.Millimeters
  }
  /** By which the block's unit is longer than the drawing's. */
  private get unitsFactor(): number {
    const own = (this._drawing.systemVariable.insertUnits as UnitsEnum | undefined) ?? UnitsEnum.Millimeters
    const { units } = this
    // The factor is 1 when the units agree or either of them is zero, so nothing is converted
    // then. A block in centimetres within a drawing in millimetres gives 10.
    return units === own || !units || !own ? 1 : convertUnits(1, units, own)
  }

  override getProperty(): PropertyGroup[] {
    return [
      ...super.getProperty(),
      shapeGroup([
        ...pointItems('position.x', 'position.y', 'noun.property.positionPointCoordinates', { reload: true }),
        { name: 'sx', intlId: 'noun.property.scaleFactor', intlParams: { c: 'X' }, kind: 'number', reload: true },
        { name: 'sy', intlId: 'noun.property.scaleFactor', intlParams: { c: 'Y' }, kind: 'number', reload: true },
        angleItem('rotate', 'word.turn', { reload: true }),
      ]),
      {
        groupIntlId: 'noun.property.other',
        items: [
          { name: 'blockName', intlId: 'word.name', kind: 'string', disabled: true },
          lengthItem('unitsFactor', 'noun.property.unitsFactor', { disabled: true }),
        ],
      },
    ]
  }

  override getPropertyByKey(key: string): unknown {
    if (key === 'blockName') return this.definition?.attrs.name
    if (key === 'units') return this.units
    if (key === 'unitsFactor') return this.unitsFactor
    // The scale is shown without the part that comes from the units: with a factor of 10, a stored
    // sx of 10 reads as 1. setProperty multiplies by the same factor, so typing 2 stores 20.
    if (key === 'sx' || key === 'sy') return this.attrs[key] / this.unitsFactor
    return super.getPropertyByKey(key)
  }

  override setProperty(key: string, value: unknown): void {
    const { position, rotate } = this.attrs
    const number = Number(value)
    if (key === 'sx' || key === 'sy') {
      // Zero and input that is no number are ignored, an empty text included, as it converts to 0.
      // A scale of zero would flatten the block and leave no inverse matrix, which moveField
      // needs.
      if (number) super.setProperty(key, number * this.unitsFactor)
    } else if (key === 'rotate') this.rotate(toRadian(number - rotate), position)
    else if (key === 'position.x') this.translate({ x: number - position.x, y: 0 })
    else if (key === 'position.y') this.translate({ x: 0, y: number - position.y })
    else super.setProperty(key, value)
  }
}

/** A corner dragged while the opposite one stays and the sides keep their directions. */
function draggedRect(corners: readonly Point[], index: number, newPos: Point): Point[] {
  // Corners are counted round the rectangle, so index 3 is followed by 0.
  const at = (i: number) => corners[(i + 4) % 4]
  // Without exactly four corners there are no sides to keep, and just the one point is replaced.
  if (corners.length !== 4 || index < 0 || index > 3) return corners.with(index, newPos)
  const fixed = at(index + 2)
  // Turned by this angle about the fixed corner, the side from there to the next corner lies
  // level. Each neighbour then takes one coordinate from the fixed corner and one from the
  // pointer. For (0, 0), (4, 0), (4, 3), (0, 3), dragging the first corner to (1, 1) keeps (4, 3)
  // and gives (4, 1) and (1, 3) for the neighbours.
  const angle = Math.atan2(at(index + 1).y - fixed.y, at(index + 1).x - fixed.x)
  const inside = turning(-angle, fixed)
  const back = turning(angle, fixed)
  const { x, y } = transform(newPos, inside)
  const moved = [...corners]
  moved[index] = newPos
  moved[(index + 1) % 4] = transform({ x, y: fixed.y }, back)
  moved[(index + 3) % 4] = transform({ x: fixed.x, y }, back)
  return moved
}

export const isDbBaseBlockReference = (object: unknown): object is DbBaseBlockReference =>
  object instanceof DbBaseBlockReference
