/*
 * Keeps an opening seated in its wall, sized to it and numbered. The stored wallId leads to the
 * host wall, from which seat and depth follow, while the sign and size of sx and sy carry
 * mirroring and scale. Changes of size run through scaleInWall, which updates scale, width,
 * special widths, number, tags and doorway lines together. Ports, the toward point and the places
 * for dimensions are worked out from the attributes at each call, so they follow any change. Tags
 * and doorway lines are children, and replaced children are held back until takeGivenUp collects
 * them.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { similarityOf } from '#database/entities/base/motions.ts'
import { type CustomAttrs, DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import type { DbBaseExtract } from '#database/entities/block/definition.ts'
import type { OwnPlace } from '#database/entities/dimension/holds.ts'
import { GeoText } from '#database/entities/text/readableAngle.ts'
import { normalizeDegrees, toRadian } from '#geometry/base/angle.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, copyPoint, rotateVector, sub } from '#geometry/base/vec.ts'
import { archTextRecord } from '../../shared/annotation/writings.ts'
import type { HostedOpening, HostWall } from '../../shared/contacts.ts'
import { ArchType } from '../../shared/names.ts'
import { doorWindowTypes, isDoorWithinWall } from '../../shared/openingKinds.ts'
import { type DbArchText, isDbArchText } from '../../shared/texts/archText.ts'
import { bayPorts } from './bayWindow.ts'
import { holePorts } from './holes.ts'
import { followWallsOf, type Seat, seatIn } from './hosting.ts'
import { nextNumber, prefixOfType, sizeNumber } from './numbering.ts'
import { isWall } from '../wall/wallProps.ts'
import { type BayKind, defaultOpening, isBay, type OpeningParams, thicknessOf } from './openingProps.ts'

/**
 * The position is in the frame of the symbol, before scaling. portPos multiplies it by sx and sy,
 * so a port at x 0.5 of a symbol with sx 900 ends up 450 from the middle.
 */
export interface Port {
  position: Point
  /** 180 at the left end of an opening that isn't mirrored, 0 at the right one. */
  connAngle: number
}
interface PortOptions {
  /** From the position, before the opening is turned. */
  relative?: boolean
}

/** A corner or the middle of the opening, as parts of its width and of the thickness of its wall. */
interface OpeningPlace extends OwnPlace {
  /**
   * Counted from the middle, so the ends are at -0.5 and 0.5, and so are the faces of the wall in
   * across.
   */
  along: number
  across: number
}
/**
 * In units of the drawing, not in parts: placeOf multiplies by the size before it compares.
 */
const ON_OPENING = 1e-3

/**
 * In units of the drawing, from the opening's position, or from the reach of the leaves if they
 * swing to that side.
 */
const TAG_DISTANCE = 400
/** Parts of a width, below which a door doesn't swing out of its wall. */
const SWING = 0.25

const { door, window, hole } = doorWindowTypes
/**
 * Halves go up, so 899.5 gives 900.
 */
const roundHalfUp = (value: number) => Math.floor(value + 0.5)

/** How an opening stands in its wall, moves with it and is numbered. What it looks like is told by the class below it. */
export abstract class DbPlacedOpening extends DbCustomBlockEntity<OpeningParams> implements HostedOpening {
  static override readonly typeName: string = ArchType.DOOR_WINDOW
  static override readonly defaultProps: object = defaultOpening
  static override readonly refs: readonly RefPath[] = [
    { path: 'customedProps.wallId', lone: 'drop' },
    { path: 'customedProps.symbolId', type: RefIdType.Symbol },
  ]

  /** Children that were replaced and have to leave the drawing with the next step. */
  declare private givenUp?: DbEntity[]

  // ----- record -----

  override onInitialized(): void {
    followWallsOf(this._drawing)
  }

  override beforeSetAttrs(record: CustomAttrs<OpeningParams>): CustomAttrs<OpeningParams> {
    const { customedProps: props, nestedEntities } = record
    // A symbol is 1 wide, a bay window is built in its full size.
    const scale = isBay(props?.specialDoor) ? 1 : 100
    // Stored settings go over the defaults, so a record with only a prefix still gets its
    // numberOrder, here SIZE. renumber can then read both without checking.
    const numberSettingParams = { ...defaultOpening.numberSettingParams, ...props?.numberSettingParams }
    return super.beforeSetAttrs({
      ...record,
      sx: record.sx || scale,
      sy: record.sy || scale,
      customedProps: { ...props, numberSettingParams } as OpeningParams,
      ...(nestedEntities && { nestedEntities: nestedEntities.map(tagOfOldRecord) }),
    })
  }

  protected override get generatesContent(): boolean {
    // Openings for which this is true are drawn from template records instead of a symbol. Their
    // ports and the way they are exploded depend on it too.
    const { name, specialDoor } = this.customedProps
    return name === hole || Boolean(specialDoor)
  }

  // ----- its wall -----

  readonly dependsOnNeighbours = true

  /**
   * Looked up anew at each call and never kept, so a wall that was destroyed or isn't in the
   * drawing gives undefined even while wallId still names it. Callers have to expect that.
   */
  get hostWall(): HostWall | undefined {
    const { wallId } = this.customedProps
    const wall = wallId ? this._drawing.getObject(wallId) : undefined
    return isWall(wall) && !wall.isDestroyed() ? wall : undefined
  }
  /**
   * Builds new objects instead of changing the old ones, and only the named parameters differ.
   * Scale, tags and number don't follow by themselves; the caller sees to them.
   */
  protected write(changes: Partial<OpeningParams>): void {
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, ...changes } })
  }
  setWall(wallId: string): void {
    if ((this.customedProps.wallId ?? '') === wallId) return
    // The link has to be written first, because fitWall finds the new wall through it.
    this.write({ wallId })
    this.fitWall(true)
  }
  addRefWall(wall: DbEntity): void {
    this.setWall(wall.selId)
  }
  removeRefWall(wall: DbEntity): void {
    const { wallId } = this.customedProps
    // wallId may hold either the id or the cid of the wall, so both are compared. The call is
    // ignored for a wall that isn't the host. Once the link is gone fitWall finds no wall, and the
    // opening keeps its last depth.
    if (wallId && (wallId === wall.id || wallId === wall.cid)) this.setWall('')
  }
  override getRefEntities(models: DbEntity[]): DbEntity[] {
    const wall = this.hostWall
    // A wall that is among the models already isn't named a second time.
    return wall && !models.includes(wall) ? [wall] : []
  }

  private get description(): string {
    // The symbol in the attributes goes before the one in the parameters. isDoorWithinWall judges
    // by this text whether a door stays inside the wall.
    return this._drawing.getSymbol(this.attrs.symbolId ?? this.customedProps.symbolId)?.attrs.description ?? ''
  }
  /** What lies within the wall is as deep as the wall is thick. Answers whether anything changed. */
  fitWall(isWallReshaped: boolean): boolean {
    const wall = this.hostWall
    if (!wall) return false
    const { name, specialDoor } = this.customedProps
    // These shapes have the thickness or the curve of the wall built into them. Stretching them by
    // sy would distort them, so they are marked for rebuilding instead.
    const isBuiltForWall = isBay(specialDoor) || (name === hole && wall.wallType === 'arc')
    if (isBuiltForWall && isWallReshaped) this.needUpdateAnonymous = true
    if (isBuiltForWall) return isWallReshaped
    const isWithin = name === window || name === hole || isDoorWithinWall(this.description)
    // A window asks getSy, because its symbol may have an extent other than 1; for the others the
    // thickness itself is the scale.
    const depth = name === window ? this.getSy() : thicknessOf(wall)
    // The sign carries the mirroring and must survive: a hole with sy -200 in a wall of 240 gets
    // -240.
    const sy = Math.sign(this.attrs.sy) * depth
    // Doors that swing out of the wall keep their depth. A depth of 0 or an unchanged one writes
    // nothing, so the answer false means that the record is untouched.
    if (!isWithin || !depth || Math.abs(sy - this.attrs.sy) < DEFAULT_TOL) return false
    this.replaceAttrs({ ...this.attrs, sy })
    return true
  }

  protected takeSeat({ position, rotate }: Seat): boolean {
    const offset = sub(position, this.attrs.position)
    // A wall has two directions along the same line. The nearer one is taken, so an opening isn't
    // turned over merely because its wall was drawn from the other end.
    const angle = toRadian(this.findSuitableAngle(rotate) - this.attrs.rotate)
    // Half the angle is used because the sine of the whole one is 0 for a half turn as well. A
    // turn of 360 degrees gives 0 and is skipped, one of 180 gives 1 and is carried out.
    const isTurned = Math.abs(Math.sin(angle / 2)) > 1e-6
    const isMoved = Math.hypot(offset.x, offset.y) > 1e-3
    if (isMoved) this.translate(offset)
    // The position is read after the move, so the turn is about the new seat and doesn't shift it.
    if (isTurned) this.rotate(angle, this.attrs.position)
    return isMoved || isTurned
  }
  /** Onto the centre line of its wall, and in its direction. Answers whether it stood elsewhere. */
  settleIn(wall: HostWall): boolean {
    return this.takeSeat(seatIn(wall, this.attrs.position))
  }

  // ----- ports -----

  private get ports(): readonly Port[] {
    // What is built is asked for its ports while it is built.
    const known = this.generatesContent ? undefined : (this.definition?.attrs.ports as Port[] | undefined)
    // A symbol without ports, or with an empty list of them, is treated like a hole.
    return known?.length ? known : holePorts
  }
  private port(connAngle: 0 | 180): Port | undefined {
    const { specialDoor, width } = this.customedProps
    const isLeft = connAngle === 180
    if (isBay(specialDoor)) return { position: bayPorts(specialDoor, width)[isLeft ? 'left' : 'right'], connAngle }
    // In a mirrored opening the ends change places. With sx -900 the port at x 0.5 lies at -450,
    // so the left end is the one whose connAngle is 0.
    const wanted = this.attrs.sx > 0 === isLeft ? 180 : 0
    return this.ports.find((port) => port.connAngle === wanted)
  }
  leftPort(): Port | undefined {
    return this.port(180)
  }
  rightPort(): Port | undefined {
    return this.port(0)
  }
  getSpecialBayWindowPort(kind: BayKind): { left: Point; right: Point } {
    return bayPorts(kind, this.customedProps.width)
  }

  getSy(): number {
    const { sy, symbolId, extractId } = this.attrs
    const { name, specialDoor } = this.customedProps
    // Only a window that isn't a bay and stands in a wall has its depth worked out from the wall.
    // The others answer with the stored sy.
    const wall = name === window && !isBay(specialDoor) ? this.hostWall : undefined
    if (!wall || !thicknessOf(wall)) return sy
    const block = symbolId ? this._drawing.getSymbol(symbolId) : this._drawing.getObject(extractId)
    const box = ((block ?? this.definition) as DbBaseExtract | undefined)?.bbox()
    // The result has no sign for mirroring, unlike the stored sy, so fitWall puts the sign back
    // before it writes it.
    return box && box.maxX > box.minX ? thicknessOf(wall) / (box.maxX - box.minX) : thicknessOf(wall)
  }

  portPos({ relative = false }: PortOptions = {}): { leftPortPos: Point | null; rightPortPos: Point | null } {
    const { position, rotate, sx } = this.attrs
    const sy = this.getSy()
    const place = (port: Port | undefined): Point | null => {
      if (!port) return null
      // Scaling comes before turning. With sx 900 a port at x -0.5 and y 0 becomes (-450, 0); at
      // position (1000, 0) and a rotation of 90 degrees it stands at (1000, -450). With relative
      // set, the result stops at (-450, 0).
      const own = { x: sx * port.position.x, y: sy * port.position.y }
      return relative ? own : add(position, rotateVector(own, toRadian(rotate)))
    }
    return { leftPortPos: place(this.leftPort()), rightPortPos: place(this.rightPort()) }
  }
  private bayPort(side: 'left' | 'right'): Point | undefined {
    const { specialDoor, width } = this.customedProps
    // Being undefined for other kinds lets leftPortPos and rightPortPos go on to portPos.
    return isBay(specialDoor) ? this.toDrawing(bayPorts(specialDoor, width)[side]) : undefined
  }
  leftPortPos(options?: PortOptions): Point | null {
    return this.bayPort('left') ?? this.portPos(options).leftPortPos
  }
  rightPortPos(options?: PortOptions): Point | null {
    return this.bayPort('right') ?? this.portPos(options).rightPortPos
  }

  /** Between the ports, and round in a round wall. Nobody sees it. */
  getPortLine(): DbEntity | undefined {
    // The ends are read at each call and the entity is temporary, so a line that was fetched
    // before a change has to be fetched again. With one end unknown there is no line.
    const [start, end] = [this.leftPortPos(), this.rightPortPos()]
    if (!start || !end) return undefined
    const wall = this.hostWall
    if (wall?.wallType === 'arc') {
      const { radius, largeArc, sweep } = wall.customedProps
      const arc = { start, end, radius, isLargeArc: Boolean(largeArc), isSweep: Boolean(sweep), opacity: 100 }
      return this._drawing.createTempEntity(ObjectNameEnum.Arc, arc)
    }
    const line = { x1: start.x, y1: start.y, x2: end.x, y2: end.y, opacity: 100 }
    return this._drawing.createTempEntity(ObjectNameEnum.Line, line)
  }

  // ----- places for dimensions -----

  /** In its own frame, where both its width and the thickness of its wall are 1. */
  placeOf(point: Point): OpeningPlace | undefined {
    const [width, depth] = this.sizeInWall
    const { position, rotate } = this.attrs
    const { x, y } = rotateVector(sub(point, position), -toRadian(rotate))
    const [along, across] = [x / width, y / depth]
    // The difference in parts is multiplied by the size, which makes the tolerance the same length
    // along a width of 900 and across a depth of 200.
    const isAt = (part: number, side: number, size: number) => Math.abs(Math.abs(part) - side) * size < ON_OPENING
    // On a jamb any depth within the wall will do. In the middle of the width only the centre line
    // and the two faces count, and everything else gives undefined. With width 900 and depth 200,
    // the point (450, 100) in the opening's frame is 0.5 along and 0.5 across, a corner.
    const isJamb = isAt(along, 0.5, width)
    const isInside = Math.abs(across) * depth < depth / 2 + ON_OPENING
    const isMiddle = isAt(along, 0, width) && [0, 0.5].some((side) => isAt(across, side, depth))
    if (!isInside || !(isJamb || isMiddle)) return undefined
    return { along, across, way: rotateVector({ x: 0, y: 1 }, toRadian(rotate)), isCorner: true }
  }
  pointAt({ along, across }: OpeningPlace): Point {
    // Undoes placeOf with the present size, which is how a dimension follows the opening. A place
    // 0.5 along moves from 450 to 600 when the width grows from 900 to 1200.
    const [width, depth] = this.sizeInWall
    const { position, rotate } = this.attrs
    return add(position, rotateVector({ x: along * width, y: across * depth }, toRadian(rotate)))
  }
  private get sizeInWall(): [width: number, depth: number] {
    const wall = this.hostWall
    // Neither value is ever 0, because placeOf divides by both. Without a wall the depth comes
    // from sy.
    return [this.openingWidth || 1, (wall && thicknessOf(wall)) || Math.abs(this.attrs.sy) || 1]
  }

  // ----- sides -----

  /** As it is seen along the wall. */
  get openingWidth(): number {
    const { specialDoor, width } = this.customedProps
    // A symbol is 1 wide, so its scale is the width: sx -900 means 900. A bay window is built in
    // full size and multiplies instead: width 1800 with sx 1 gives 1800.
    return isBay(specialDoor) ? width * Math.abs(this.attrs.sx) : Math.abs(this.attrs.sx)
  }
  /** On the side to which it opens, and towards the end at which it hangs. */
  absoluteTowardPoint(): Point {
    const { position, rotate, sx, sy } = this.attrs
    const box = this.customedProps.name === door ? this.definition?.bbox() : undefined
    // Some door symbols have their leaf drawn below the base line. The small margin lets a symbol
    // that reaches equally far both ways count as opening upwards.
    const opensDown = box !== undefined && -box.minY > box.maxY + 1e-6
    const width = this.openingWidth
    // A quarter along and half a width across, off both axes, so that openTowards and calcToward
    // can read end and side from it. With sx and sy 900 and a leaf drawn upwards it is (-225,
    // 450); with sx -900 it is (225, 450).
    const own = { x: (-Math.sign(sx) * width) / 4, y: ((opensDown ? -1 : 1) * Math.sign(sy) * width) / 2 }
    return add(position, rotateVector(own, toRadian(rotate)))
  }

  /** Of an angle and its opposite the one that is nearer to the present direction. */
  findSuitableAngle(angle: number): number {
    const [, from, to] = this.getGripPoints()
    const axis = normalizeDegrees((Math.atan2(to.y - from.y, to.x - from.x) * 180) / Math.PI)
    const away = (candidate: number) => {
      // The difference goes round the circle: 350 and 10 degrees are 340 apart by subtraction, but
      // 20 in fact.
      const difference = Math.abs(candidate - axis) % 360
      return Math.min(difference, 360 - difference)
    }
    // For an opening at 170 degrees and a wall at 0, the distances are 170 and 10, so 180 is
    // chosen. At a tie the given angle stays. The sum may pass 360, which takeSeat bears.
    return away(angle + 180) < away(angle) - 1e-9 ? angle + 180 : angle
  }

  /** On which side of the line across the wall a target hangs. */
  calcToward(target: DbPlacedOpening): { toward: boolean; verticalLine: GeoLine } {
    // The ports give the direction of the wall, and the line stands across it. The answer is of
    // use in comparison: formatFun takes it before and after a change and mirrors about this line
    // if it has changed. A missing port is replaced by the position.
    const { leftPortPos, rightPortPos } = target.portPos()
    const { position } = target.attrs
    const [from, to] = GeoLine.getVerticalLineTwoPoints(
      rightPortPos ?? position,
      leftPortPos ?? position,
      position,
      100,
    )
    const verticalLine = new GeoLine(from, to)
    return { toward: GeoLine.pointInLineSide(from, to, target.absoluteTowardPoint()), verticalLine }
  }

  // ----- moving -----

  /** With its wall; widths grow, and what lies within the wall stays as deep as it is. */
  scaleInWall(basePoint: Point, factor: number, value?: number): void {
    const { position, sx, sy } = this.attrs
    const { name, width, specialDoor, mainDoorWidth, openFanWidth } = this.customedProps
    // The position is scaled about the base point. An opening at 450 that is stretched by 1.5
    // about its end at 0 moves to 675, and that end stays where it is.
    const moved = add(basePoint, { x: (position.x - basePoint.x) * factor, y: (position.y - basePoint.y) * factor })
    const isBuilt = isBay(specialDoor)
    // The width for the number is rounded while the scale isn't: sx 900 times 1.0005 is 900.45 and
    // is stored as a width of 900. Main and fan widths grow only where they are set.
    const customedProps: OpeningParams = {
      ...this.customedProps,
      width: roundHalfUp(isBuilt ? width * factor : Math.abs(sx * factor)),
      ...(mainDoorWidth && { mainDoorWidth: mainDoorWidth * factor }),
      ...(openFanWidth && { openFanWidth: openFanWidth * factor }),
    }
    // A bay window grows by its width and is built again, so its scale must stay, or it would grow
    // twice. A door's leaf swings deeper as it gets wider, so there sy grows as well.
    const scales = isBuilt ? { sx, sy } : { sx: sx * factor, sy: name === door ? sy * factor : sy }
    this.replaceAttrs({ ...this.attrs, ...scales, position: moved, customedProps })
    // The new width has to be stored by now, since a number made from the size reads it.
    this.renumber(value)
    // Tags only travel with the middle of the opening and keep their text size, whereas the
    // doorway lines are stretched with it.
    for (const tag of this.getTagTexts()) tag.translate(sub(moved, position))
    for (const line of this.getDoorway()) line.scale?.(basePoint, factor)
  }
  override scale(basePoint: Point, factor: number): void {
    this.scaleInWall(basePoint, factor)
  }

  /** About the origin when no base point is given. */
  override rotate(angle: number, base?: Point): void {
    super.rotate(angle, base)
    this.keepTagsReadable()
  }

  override mirror(p1: Point, p2: Point): this {
    super.mirror(p1, p2)
    // Both halves of a bay window are alike.
    if (isBay(this.customedProps.specialDoor)) this.replaceAttrs({ ...this.attrs, sx: Math.abs(this.attrs.sx) })
    this.keepTagsReadable()
    return this
  }

  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): DbEntity | void {
    super.transformBy(tf, skipChangedKeys)
    // A transformation that isn't a similarity counts as factor 1 and ends with what the base
    // class did.
    const factor = similarityOf(tf)?.factor ?? 1
    if (Math.abs(factor - 1) < DEFAULT_TOL) return
    // The size is a parameter: what is placed stays as it is seen.
    const { position, sx, sy } = this.attrs
    // The base class has stretched the scales already. With factor 2, sx went from 900 to 1800; it
    // is taken back to 900 here, and scaleInWall brings it to 1800 again along with width, number
    // and lines. Using the new position as base keeps the opening from moving twice.
    this.replaceAttrs({ ...this.attrs, sx: sx / factor, sy: sy / factor }, skipChangedKeys)
    this.scaleInWall(position, factor)
  }
  /** In a block it is placed as it is, with all that it shows. */
  override placeBy(tf: MatrixRecord): void {
    super.transformBy(tf)
  }

  // ----- tags and other children -----

  getTagTexts(): DbArchText[] {
    return this.childEntities().filter(isDbArchText)
  }
  getTagText(): DbArchText | undefined {
    return this.getTagTexts()[0]
  }
  /** The caller adds it to the children, and places it with them. */
  createTag(content: string, textStyleId?: string, layerId?: string, fontSize?: number): DbArchText {
    // Values that weren't given are left out altogether, as an undefined key would write over what
    // it is spread onto.
    const look = { ...(textStyleId && { textStyleId }), ...(fontSize && { fontSize }) }
    const { drawingRatio = 100 } = this.customedProps
    const place = { position: copyPoint(this.attrs.position), rotate: 0, alignment: 'middle', verticalMode: 2 } as const
    const record = archTextRecord({ content, drawingRatio, color: 'ByLayer', ...look }, place)
    return this._drawing.createTempEntity<DbArchText>(ArchType.ARCH_TEXT, {
      ...record,
      ...(layerId && { layerId }),
      parent_id: this.selId,
    })
  }

  private keepTagsReadable(): void {
    const { twistAngle } = this.customedProps
    for (const tag of this.getTagTexts()) {
      const rotate = GeoText.handleReversal(tag.attrs.rotate, twistAngle)
      // Angles that read well already aren't written, which spares the tag a needless change.
      if (Math.abs(rotate - tag.attrs.rotate) > DEFAULT_TOL) tag.replaceAttrs({ ...tag.attrs, rotate })
    }
  }

  /** Tags stand below the opening, clear of leaves that swing there. */
  calcTagOffset(): number {
    if (this.customedProps.name !== door || isDoorWithinWall(this.description)) return TAG_DISTANCE
    // minY is in parts of the symbol, whose base line is at 0. A leaf reaching down to -1 with sx
    // 900 puts the tag at 900 + 400 = 1300; one reaching only to -0.05 stays under SWING and gives
    // 400.
    const depth = Math.abs(this.definition?.bbox().minY ?? 0)
    return depth > SWING ? depth * Math.abs(this.attrs.sx) + TAG_DISTANCE : TAG_DISTANCE
  }

  adjustDoorWindowTag(): void {
    const { position, rotate } = this.attrs
    const { drawingRatio = 100, twistAngle } = this.customedProps
    // Below is meant in the opening's own frame. With an offset of 400 and a rotation of 90
    // degrees the tag stands 400 to the right of the position.
    const place = add(position, rotateVector({ x: 0, y: -this.calcTagOffset() }, toRadian(rotate)))
    for (const tag of this.getTagTexts())
      tag.replaceAttrs({
        ...tag.attrs,
        position: place,
        rotate: GeoText.handleReversal(rotate, twistAngle),
        customedProps: { ...tag.customedProps, drawingRatio },
      })
  }

  getDoorway(): DbEntity[] {
    // Doorway lines bear no mark of their own. Any line or arc among the children is taken for
    // one, and is stretched by scaleInWall.
    return this.childEntities().filter(
      ({ typeName }) => typeName === ObjectNameEnum.Line || typeName === ObjectNameEnum.Arc,
    )
  }

  giveUpChildren(): void {
    // Children without an id are simply let go. The others are added to those of earlier calls, so
    // nothing is lost when an opening is changed twice before they are collected.
    this.givenUp = [...(this.givenUp ?? []), ...this.childEntities().filter(({ id }) => id)]
    this.setChildEntities([])
  }
  takeGivenUp(): DbEntity[] {
    const { givenUp = [] } = this
    // The list is handed over once and then forgotten. Children that have left the drawing in the
    // meantime are sifted out.
    this.givenUp = undefined
    return givenUp.filter((child) => this._drawing.getObject(child.id))
  }

  // ----- numbers -----

  setTag(tag: string): void {
    // The parameter and the texts that show it change together here, so a number should be set
    // this way and not with write alone.
    this.write({ tag })
    for (const text of this.getTagTexts())
      if (text.customedProps.content !== tag) text.replaceAttrs(text.withContent(tag))
  }
  setWidthHeightTag(prefix?: string, width?: number, height?: number, type?: string): string {
    const own = this.customedProps
    // The number is only composed and returned. Width, height and type may be given to try out a
    // size that isn't stored yet.
    const start = prefix ?? prefixOfType(this._drawing, own.name, type ?? own.type)
    return sizeNumber(start, width ?? own.width, height ?? own.height)
  }
  /** The given running number, or the first free one. */
  setAutoTag(value: number | undefined, prefix: string): string {
    // With prefix C and value 3 the number is C3. A given 0 is used as well; only a missing value
    // starts the search for a free one.
    return `${prefix}${value ?? nextNumber(this, prefix)}`
  }
  protected renumber(value?: number): void {
    const { isAutoTag, numberSettingParams } = this.customedProps
    // A number set by hand stays, whatever happens to the size.
    if (!isAutoTag) return
    const { numberOrder, prefixStr } = numberSettingParams
    // A running number uses the given value, if there is one. Any other order is made from the
    // size, for which the width and height must already be stored.
    this.setTag(numberOrder === 'ORDER' ? this.setAutoTag(value, prefixStr) : this.setWidthHeightTag(prefixStr))
  }
}

/** Older drawings keep the number as a plain text. */
function tagOfOldRecord(record: ObjectAttrs): ObjectAttrs {
  // The key format marks an old record. Records without it pass unchanged, so converted ones
  // aren't converted again.
  if (record.format === undefined) return record
  const { id, position, rotate, color, parent_id, format, fontSize, alignment = 'middle', textStyleId } = record
  const props = { content: format || '', drawingRatio: 1, fontSize, textStyleId, alignment, verticalMode: 2 }
  // The id and the parent stay, so the tag remains the same object to whatever refers to it. The
  // place is held by the outer record alone, with the inner position at 0 and no inner turn, or it
  // would count twice.
  return {
    id,
    position,
    rotate,
    color,
    parent_id,
    typeName: ObjectNameEnum.CustomBlockEntity,
    customType: ArchType.ARCH_TEXT,
    customedProps: { ...props, position: { x: 0, y: 0 }, rotate: 0 },
    annos: [],
    sx: 1,
    sy: 1,
    sz: 1,
  }
}
