/*
 * Decides what is drawn for an opening in a wall and how a user's edits change it. Holes and
 * special kinds build their content from the stored parameters, while ordinary doors and windows
 * show a symbol, which extract() replaces for high windows and bends for round walls. Grips,
 * properties and the format painter all end in the sizing, seating and mirroring methods inherited
 * from DbPlacedOpening, which keep scale, width and tags in step. The attributes and their
 * customedProps are the state that all of this shares, and they are replaced as a whole.
 */
import { guid } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { aboveZero, lengthItem, sizeItem, styleOptions } from '#database/entities/base/propertyRows.ts'
import { placedEntities } from '#database/entities/block/copies.ts'
import type { DbBaseExtract } from '#database/entities/block/definition.ts'
import { placementMatrix } from '#database/entities/block/placement.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { getBboxFromPoints, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { GeoArc } from '#geometry/arc/arc.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, copyPoint, distance, dot, rotateVector, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { type Axis, parallel, pointOn, positionOn } from '#plugins/shared/joints/axis.ts'
import type { HostWall } from '../../shared/contacts.ts'
import { doorWindowTypes } from '../../shared/openingKinds.ts'
import { type DbArchText, isDbArchText } from '../../shared/texts/archText.ts'
import { writtenText } from '../../shared/texts/layout.ts'
import { getBayWindowAttrs } from './bayWindow.ts'
import { bentRound } from './bending.ts'
import { buildDoorwayLine, doorwayEnds } from './doorway.ts'
import { type Faces, HIGH_WINDOW, HIGH_WINDOW_DATA, holeRecords } from './holes.ts'
import { seatIn, wallAt } from './hosting.ts'
import { meetingOfLeaves, proportionedLeaves } from './leaves.ts'
import { type BayKind, isBay, type OpeningParams, thicknessOf } from './openingProps.ts'
import { DbPlacedOpening } from './placedOpening.ts'

/** Of a bay window that stands in no wall. */
const USUAL_WALL = 200

/**
 * In this module window is a kind of opening and hides the browser's global of that name.
 */
const { door, window, hole } = doorWindowTypes

/** An opening in a wall: a door, a window, a hole or a bay window, with its number and its doorway lines. */
export class DbCustomDoorWindow extends DbPlacedOpening {
  // ----- content -----

  override buildTemplateEntitiesAttributes(props: OpeningParams): TemplateRecord[] {
    // The special kind is asked before the name, so a special kind wins even over a hole. Ordinary
    // doors and windows get an empty list, in keeping with generatesContent, which is false for
    // them.
    const { specialDoor, name, width, holeType, drawingRatio } = props
    if (specialDoor === doorWindowTypes.mainDoor) return this.getGeosByMainDoor(props)
    if (specialDoor === doorWindowTypes.openFan) return this.getGeosByOpenFan(props)
    if (isBay(specialDoor)) return this.getBayWindowAttrs(specialDoor, { width })
    return name === hole ? holeRecords(holeType, drawingRatio, this.hostFaces()) : []
  }

  getCriticalPoint(entities: readonly DbEntity[]): [Point, Point, Point] | undefined {
    return meetingOfLeaves(entities)
  }
  getGeosByMainDoor({ symbolId, width, mainDoorWidth = 0 }: OpeningParams): TemplateRecord[] {
    return this.leaves(symbolId, mainDoorWidth, width)
  }
  getGeosByOpenFan({ symbolId, width, openFanWidth = 0 }: OpeningParams): TemplateRecord[] {
    return this.leaves(symbolId, openFanWidth, width, true)
  }
  /**
   * Content is drawn in the opening's own frame and stretched by sx when it is placed, so drawing
   * widths are divided by sx first. With sx 900, a main leaf of 600 in a whole of 900 becomes
   * 0.667 of 1. The absolute value keeps both widths positive in a mirrored door, and a symbol
   * that can't be found counts as one without entities.
   */
  private leaves(symbolId: string | undefined, main: number, whole: number, isOtherShut = false): TemplateRecord[] {
    const symbol = this._drawing.getSymbol(symbolId) as DbBaseExtract | undefined
    const sx = Math.abs(this.attrs.sx)
    return proportionedLeaves(symbol?.entities() ?? [], main / sx, { whole: whole / sx, isOtherShut })
  }
  getBayWindowAttrs(kind: BayKind, { width }: Pick<OpeningParams, 'width'>): TemplateRecord[] {
    const wall = this.hostWall
    // The bare name is the imported function; the method of the same name is reached only through
    // this, so nothing recurses.
    return getBayWindowAttrs(kind, width, wall ? thicknessOf(wall) : USUAL_WALL)
  }

  /** The faces of a round wall are no lines. */
  private hostFaces(): Faces | undefined {
    // Without a host, in a wall that isn't round, or with a port missing, there are no faces to
    // follow and holeRecords gets undefined.
    const wall = this.hostWall
    if (wall?.wallType !== 'arc') return undefined
    const axis = wall.getRealMidLine().toGeo() as Axis
    const { leftPortPos: from, rightPortPos: to } = this.portPos()
    if (!from || !to) return undefined
    const [first, last] = [from, to].map((port) => positionOn(axis, port))
    // Nine points in eight equal steps, both ends included: from 0 to 800 they lie at 0, 100, 200
    // and so on up to 800. Index 4 is therefore the middle, on which the sorting below relies.
    const steps = Array.from({ length: 9 }, (_, i) => first + ((last - first) * i) / 8)
    const half = thicknessOf(wall) / 2
    // Template records belong to the opening's own frame, and placing them applies the matrix.
    // Taking the wall's points back through the inverse makes them land on the real faces again.
    const inside = this.getTransformMatrix().inverse()
    const faces = [half, -half].map((offset) => {
      const face = parallel(axis, offset)
      return steps.map((at) => transform(pointOn(face, at), inside))
    })
    // Which offset is the lower face depends on how the wall runs and on whether the opening is
    // mirrored, so the faces are told apart by the height of their middle points in the opening's
    // frame.
    const [lower, upper] = faces.sort((a, b) => a[4].y - b[4].y)
    return [lower, upper]
  }

  override extract(): DbBaseExtract {
    const { name, highWindow, specialDoor } = this.customedProps
    // Only ordinary windows may be exchanged for a high window or bent. Doors, holes and special
    // kinds keep the block that the base class gives them.
    if (name !== window || specialDoor) return super.extract()
    const block = highWindow ? this.getExtractByName(HIGH_WINDOW_DATA, HIGH_WINDOW) : super.extract()
    const wall = this.hostWall
    return wall?.wallType === 'arc' ? this.bent(block, wall) : block
  }

  /** The symbol as it lies in a round wall. Nobody else shows it, and every window makes it for itself. */
  private bent(symbol: DbBaseExtract, wall: HostWall): DbBaseExtract {
    // The bent block depends on these three, and they are compared by identity. It is reused while
    // the symbol, the wall's properties and the window's attributes are the same objects; a value
    // changed inside one of them without replacing it would go unnoticed.
    const from = [symbol, wall.customedProps, this.attrs]
    const known = this.getCache<{ from: unknown[]; block: DbBaseExtract }>('bent')
    if (known?.from.every((one, i) => one === from[i])) return known.block
    const arc = wall.getRealMidLine().toGeo() as GeoArc
    // The symbol's ports go along, so whoever reads them from the bent block finds the same ends
    // as in the straight one.
    const block = this._drawing.createTempExtract<DbBaseExtract>({ name: guid(), ports: symbol.attrs.ports })
    // Bending follows the wall's arc in the drawing, whereas a block holds its entities in its own
    // frame. The inverse cancels the placement that is applied when the window is shown.
    block.setEntities(placedEntities(bentRound(arc, symbol.entities(), this), this.getTransformMatrix().inverse()))
    this.setCache('bent', { from, block })
    return block
  }
  /** A block that all openings of a kind share; in this window alone until somebody stores one. */
  getExtractByName(records: readonly TemplateRecord[], name: string, drawing = this._drawing): DbBaseExtract {
    // The name alone decides: if a block has it already, the given records aren't looked at. The
    // first high window makes the block and the second one finds it.
    const known = drawing.extracts.find(({ attrs }) => attrs.name === name)
    if (known) return known as DbBaseExtract
    // The records are a constant of the module, so the block gets its own deep copy and can change
    // it without touching the next drawing's.
    const nestedEntities = structuredClone(records) as ObjectAttrs[]
    const made = drawing.createTempExtract<DbBaseExtract>({ name, anonymous: false, nestedEntities })
    // Without this entry the search above would miss the block, and each call would make another
    // one of the same name.
    drawing.extracts.push(made)
    return made
  }

  // ----- grips -----

  /** The middle, both ends, and the side to which it opens. */
  override getGripPoints(): GripPoint[] {
    // The order is a contract: moveGripPointsAt tells the grips apart by index, and
    // findSuitableAngle reads the direction from 1 to 2. Since openingWidth has no sign, mirroring
    // doesn't swap the ends. A width of 900 at the origin, not turned, has them at -450 and 450.
    const { position, rotate } = this.attrs
    const half = rotateVector({ x: this.openingWidth / 2, y: 0 }, toRadian(rotate))
    return [copyPoint(position), sub(position, half), add(position, half), this.absoluteTowardPoint()]
  }

  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    if (index === 0) this.slideTo(newPos)
    else if (index === 3) this.openTowards(newPos)
    else if (index === 1 || index === 2) {
      // The pointer is measured against the opening as it was when the drag began, if the caller
      // passes that one. This opening may already have been resized by earlier steps of the same
      // drag.
      const grips = (originEntity as DbCustomDoorWindow).getGripPoints()
      // 3 - index turns 1 into 2 and 2 into 1, which gives the end that stays.
      const [fixed, dragged] = [grips[3 - index], grips[index]]
      const length = distance(fixed, dragged)
      // Projection onto the line between the ends ignores sideways movement. A pointer 1200.4
      // along and 80 aside of the fixed end gives a width of 1200.
      const width = Math.round(dot(sub(newPos, fixed), sub(dragged, fixed)) / length)
      // The factor is taken from the present width, so repeated steps don't pile up: 1200 from 900
      // gives 1.333, and the same pointer again gives 1. A pointer at or behind the fixed end
      // changes nothing.
      if (width > 0) this.scaleInWall(this.getGripPoints()[3 - index], width / this.openingWidth)
    }
  }

  /** Along its wall, into another one, or out into the open. */
  private slideTo(point: Point): void {
    const { hostWall: own, openingWidth: width } = this
    // The own wall holds on to the opening for a distance of one width. An opening of 900 still
    // slides along its wall with the pointer 700 away from the seat, and comes off at 1000.
    const isNear = own !== undefined && seatIn(own, point, width).distance <= width
    // A wall found under the pointer goes before the own one, which is how the opening passes into
    // another wall.
    const wall = wallAt(this._drawing, point, this.parentId) ?? (isNear ? own : undefined)
    if (wall) this.takeSeat(seatIn(wall, point, width))
    else this.translate(sub(point, this.attrs.position))
  }
  /** Hangs it where the pointer is: at the other end, or to the other side of the wall. */
  private openTowards(point: Point): void {
    const { position, rotate } = this.attrs
    // In the opening's own frame x runs along the wall and y across it, so the signs alone tell
    // the end and the side.
    const inside = (p: Point) => rotateVector(sub(p, position), -toRadian(rotate))
    const [wanted, now] = [inside(point), inside(this.absoluteTowardPoint())]
    // Both lines go through the position and are taken before the first mirroring. The opening
    // stays in place, and either flip can happen without the other.
    const along = add(position, rotateVector({ x: 1, y: 0 }, toRadian(rotate)))
    const across = add(position, rotateVector({ x: 0, y: 1 }, toRadian(rotate)))
    // With the present point at (-225, 450) and the pointer at (300, 100), the product for x is
    // negative and the one for y isn't, so only the hinge changes ends. A pointer exactly on a
    // line gives 0 and flips nothing.
    if (wanted.x * now.x < 0) this.mirror(position, across)
    if (wanted.y * now.y < 0) this.mirror(position, along)
  }

  override calculateBbox(): Bbox {
    const content = super.calculateBbox()
    const grips = getBboxFromPoints(this.getGripPoints())
    // Grips that reach far beyond the content are left out, lest they blow up the box. Content 100
    // wide with grips 600 wide passes the limit of 500 and counts alone. Content that is flat in
    // one direction has a limit of 0 there.
    const isFar =
      grips.maxX - grips.minX > 5 * (content.maxX - content.minX) ||
      grips.maxY - grips.minY > 10 * (content.maxY - content.minY)
    return isFar ? content : mergeBboxArray([content, grips])
  }

  /** A window around the plan takes the openings of its outer walls, though their grips may lie beyond it. */
  override shownBbox(): Bbox {
    return super.calculateBbox()
  }

  // ----- doorway lines -----

  buildDoorwayLine(start: Point, end: Point, wall: HostWall, parentId?: string): DbEntity {
    return buildDoorwayLine(start, end, wall, parentId)
  }
  /** As its parameters ask for them; none without a wall. */
  creatDoorwayLine(opening: DbCustomDoorWindow = this): DbEntity[] {
    // The wall, the parameters and the parent are those of the given opening, which lets formatFun
    // call this for its target. The lines are only returned; adding them as children is left to
    // the caller.
    const { hostWall: wall } = opening
    const { doorwayParam } = opening.customedProps
    const [left, right] = [opening.leftPortPos(), opening.rightPortPos()]
    if (!wall || !doorwayParam || !left || !right) return []
    const { rotate, position } = opening.attrs
    // Turning the point back by the opening's rotation leaves only the side of the wall, with
    // mirroring already taken into account.
    const facesUp = rotateVector(sub(opening.absoluteTowardPoint(), position), -toRadian(rotate)).y > 0
    return doorwayEnds(doorwayParam, { left, right, rotate, facesUp }, wall).map(([from, to]) => {
      const line = buildDoorwayLine(from, to, wall, opening.selId)
      line.status = 'temp'
      return line
    })
  }

  // ----- painter -----

  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    if (baseModel instanceof DbCustomDoorWindow) this.formatFun(this, baseModel)
  }

  /** What the source is, at the place and with the hinge side of the target. */
  formatFun(target: DbCustomDoorWindow, source: DbCustomDoorWindow): void {
    // The hinge side is noted before anything is replaced, because sx and sy of the source may
    // bring the opposite one. It is compared with the new side further down.
    const { toward } = this.calcToward(target)
    const { wallId } = target.customedProps
    const isHole = source.customedProps.name === hole
    // The target's own block goes, since it shows the old content, while its place and its other
    // attributes stay.
    const { extractId: _own, ...attrs } = target.attrs
    const { sx, sy, symbolId } = source.attrs
    target.setExtract(undefined)
    // Place and wall remain the target's, size and parameters become the source's. The deep copy
    // keeps nested objects such as numberSettingParams from being shared by both openings.
    target.replaceAttrs({
      ...attrs,
      sx,
      sy,
      symbolId: isHole ? '' : symbolId,
      customedProps: { ...structuredClone(source.customedProps), wallId },
    } as typeof target.attrs)
    // The copied sy suits the source's wall. A hole taken from a wall of 200 into one of 300 gets
    // its 300 here, which needs the new parameters to be in place.
    target.fitWall(true)
    // This empties the list of children, so it has to come before the new tag and the new lines
    // are added.
    target.giveUpChildren()
    const { tag } = source.customedProps
    const text = source.getTagText()
    if (tag) {
      // The source may have a number but no tag text; then createTag gets no style, layer or size
      // and falls back on its own defaults.
      const { textStyleId, fontSize } = text?.customedProps ?? {}
      target.addChildEntities([target.createTag(tag, textStyleId, text?.attrs.layerId, fontSize)])
    }
    target.addChildEntities(this.creatDoorwayLine(target))
    const after = this.calcToward(target)
    if (after.toward !== toward) target.mirror(after.verticalLine.p1, after.verticalLine.p2)
    // createTag puts the tag in the middle of the opening, unturned. It gets its real place last,
    // when size and side no longer change.
    target.adjustDoorWindowTag()
  }
  // ----- writing in place -----

  getEditTexts(): DbMultiText[] {
    return this.getTagTexts().map((tag) => tag.toEditText())
  }
  getAttrsAfterChangingText({ delta }: ObjectAttrs): this['attrs'] {
    // A number typed by hand switches the automatic one off; otherwise renumber would write over
    // it at the next change of size. Only a new record is returned, and the opening itself stays
    // as it is.
    return { ...this.attrs, customedProps: { ...this.customedProps, tag: writtenText(delta), isAutoTag: false } }
  }
  getChildrenAttrsChangingText(edited: ObjectAttrs): ObjectAttrs | null {
    // Both sides have to carry the id or the cid that is compared. Without those checks two
    // undefined values would match, and the wrong child would be edited.
    const child = this.childEntities().find(
      ({ id, cid }) => (id && id === edited.id) || (edited.cid && cid === edited.cid),
    )
    return isDbArchText(child) ? child.withContent(writtenText(edited.delta)) : null
  }

  // ----- taking apart, likeness -----

  override explodeModel(): DbEntity[] {
    // Generated content has no symbol to refer to, so it is left to the base class. Other openings
    // become a plain block reference at the same place and scale, beside their tags.
    if (this.generatesContent) return super.explodeModel()
    const { position, rotate, sx, sy, symbolId, extractId, layerId } = this.attrs
    const parent_id = this.attrs.parent_id ?? this._drawing.id
    const tags = this.getTagTexts().map((tag) => {
      // A copy is released, moved from the opening to the opening's own parent, and the tag that
      // is still a child stays unchanged.
      const free = tag.clone()
      free.status = 'normal'
      free.replaceAttrs({ ...free.attrs, parent_id }, true)
      return free
    })
    const record = { position, rotate, sx, sy, sz: 1, symbolId, extractId, layerId, parent_id }
    const symbol = this._drawing.createTempEntity(ObjectNameEnum.BlockReference, record)
    symbol.status = 'normal'
    return [...tags, symbol]
  }

  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol = DEFAULT_TOL): boolean {
    if (!(target instanceof DbCustomDoorWindow)) return false
    const [own, its] = [this.attrs, target.attrs]
    // The images of the origin and of both unit points fix position, turn, scale and mirroring at
    // once. Rotations of 0 and 360 degrees thus count as alike, though the attributes differ.
    const corners = ({ attrs }: DbCustomDoorWindow, by?: MatrixRecord) =>
      [
        { x: 0, y: 0 },
        { x: 1, y: 0 },
        { x: 0, y: 1 },
      ].map((p) => {
        const placed = transform(p, placementMatrix(attrs))
        return by ? transform(placed, by) : placed
      })
    const others = corners(target, tf)
    // Alike openings may stand in different walls, so the link is left out. Sorting makes the
    // order in which the properties were set irrelevant, though not the order inside nested
    // objects.
    const plain = ({ wallId: _link, ...props }: OpeningParams) => JSON.stringify(Object.entries(props).sort())
    return (
      corners(this).every((p, i) => samePoint(p, others[i], tol)) &&
      (own.symbolId ?? '') === (its.symbolId ?? '') &&
      plain(this.customedProps) === plain(target.customedProps)
    )
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    const { name } = this.customedProps
    // The labels have to agree with heightKey, which picks the stored field by the same names.
    const heights: Record<string, string> = {
      [door]: 'arch.doorWindow.thresholdHeight',
      [window]: 'arch.doorWindow.sillHeight',
    }
    const items: PropertyGroup['items'] = [
      sizeItem('width', 'arch.doorWindow.width', { reload: true }),
      sizeItem('height', 'arch.doorWindow.height', { reload: true }),
      lengthItem('typeHeight', heights[name] ?? 'arch.doorWindow.bottomHeight'),
      { name: 'tag', intlId: 'arch.doorWindow.number', kind: 'string', reload: true },
    ]
    const ofTag: PropertyGroup['items'] = [
      { name: 'fontSize', intlId: 'wsd.common.textHeight', kind: 'number', ...aboveZero },
      {
        name: 'textStyle',
        intlId: 'word.textStyle',
        kind: 'select',
        options: styleOptions(this._drawing.textStyles),
      },
      { name: 'hideTag', intlId: 'arch.doorWindow.hideNumber', kind: 'switch' },
    ]
    const groups = [...super.getProperty(), { groupIntlId: 'noun.property.data', items }]
    // Text height, style and hiding belong to the tag, so they are offered only if there is one.
    return this.getTagText() ? [...groups, { groupIntlId: 'arch.doorWindow.number', items: ofTag }] : groups
  }

  private get heightKey(): 'thresholdHeight' | 'sillHeight' | 'bottomHeight' {
    // The panel knows a single typeHeight; this tells which of the three stored heights it reads
    // and writes.
    const { name } = this.customedProps
    return name === door ? 'thresholdHeight' : name === window ? 'sillHeight' : 'bottomHeight'
  }

  override getPropertyByKey(key: string): unknown {
    const { customedProps: props } = this
    // The first tag answers for all of them, whereas setProperty writes to each one.
    const tag = this.getTagText()
    if (key === 'typeHeight') return props[this.heightKey]
    if (key === 'width' || key === 'height') return Number(props[key])
    if (key === 'tag') return props.tag
    if (key === 'hideTag') return tag !== undefined && !tag.display
    if (tag && key === 'fontSize') return Number(tag.customedProps.fontSize)
    if (tag && key === 'textStyle') return this._drawing.getTextStyleById(tag.customedProps.textStyleId ?? '')?.selId
    return super.getPropertyByKey(key)
  }

  override setProperty(key: string, value: unknown): void {
    // Text values become NaN here, which does no harm, as their branches use value itself. For
    // width and height NaN fails the test for more than 0.
    const number = Number(value)
    const eachTag = (work: (tag: DbArchText) => void) => this.getTagTexts().forEach(work)
    if (key === 'width') {
      // Resizing about its own position keeps the middle in place: 1200 for an opening of 900 is a
      // factor of 1.333. scaleInWall renumbers by itself.
      if (number > 0) this.scaleInWall(this.attrs.position, number / this.openingWidth)
    } else if (key === 'height') {
      if (number > 0) this.write({ height: number })
      // The height is no part of the scale, so nothing is resized, but a number made from the size
      // has to follow.
      this.renumber()
    } else if (key === 'typeHeight') this.write({ [this.heightKey]: number })
    else if (key === 'tag') {
      // From here on the number is the user's, and renumber leaves it alone.
      this.write({ isAutoTag: false })
      this.setTag(String(value))
    } else if (key === 'fontSize') eachTag((tag) => tag.setProperty('fontSize', value))
    else if (key === 'textStyle') eachTag((tag) => tag.setProperty('textStyleId', value))
    else if (key === 'hideTag') eachTag((tag) => tag.replaceAttrs({ ...tag.attrs, visibility: !value }))
    else super.setProperty(key, value)
  }
}

export const isDbCustomDoorWindow = (object: unknown): object is DbCustomDoorWindow =>
  object instanceof DbCustomDoorWindow
