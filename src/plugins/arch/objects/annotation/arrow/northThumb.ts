/*
 * Draws a north arrow as a block whose needle and circle are built from a few properties, while
 * its letter is a child text placed in drawing coordinates. Turning, scaling and mirroring share
 * one method that moves the points, reads north off them and stores it as an angle, so the letter
 * is moved and scaled but not turned. Dragging the needle's point and typing an angle share
 * another, which swings the letter round and keeps it clear of the circle. The letter may be
 * missing, and the methods that use it allow for that.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { mirroring, scaling, turning } from '#database/entities/base/motions.ts'
import { angleItem, pointItems, shapeGroup, sizeItem } from '#database/entities/base/propertyRows.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { type DbMultiText, isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { deltaOf, deltaText } from '#database/entities/text/delta.ts'
import { directionAngle, toDegree, toRadian, unitAt } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { along, copyPoint, distance, mul, negate, rotateAbout, transform } from '#geometry/base/vec.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { archTextRecord } from '../../../shared/annotation/writings.ts'
import { getLayerAttrsByType, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchType } from '../../../shared/names.ts'

export interface NorthThumbProps {
  /** On paper. */
  radius: number
  text: string
  fontSize: number
  fontColor: string
  fontFamily: string
  /** Where north is, in degrees. */
  rotate: number
  /**
   * Turns sizes on paper into sizes in the drawing: radius 12 at 100 is 1200.
   */
  drawingRatio: number
  /**
   * Degrees added to rotate for the direction that is drawn: 80 and 10 together point straight up.
   */
  layoutAngle: number
}

/** At 1:100. */
const LABEL_AWAY = 1700
const LABEL_HEIGHT = 500
/** On paper. */
const LABEL_GAP = 2
/**
 * The scale for which LABEL_AWAY and LABEL_HEIGHT hold; other scales multiply them by drawingRatio
 * / DEFAULT_RATIO.
 */
const DEFAULT_RATIO = 100
const TEXT_STYLE = '_VCH_DIM'

/** What the palette shows and the format painter takes over. */
const looks = ['radius', 'rotate', 'drawingRatio'] as const
const PREFIX = 'customedProps.'

const angleOf = ({ rotate, layoutAngle }: NorthThumbProps) => toRadian(rotate + layoutAngle)

/** A needle in a circle that shows where north is. The letter beyond its point is an object of its own. */
export class DbNorthThumb extends DbCustomBlockEntity<NorthThumbProps> {
  static override readonly typeName: string = ArchType.NORTH_THUMB
  static override readonly defaultProps = {
    ...{ radius: 12, text: '北', fontSize: 5, fontColor: '7', fontFamily: TEXT_STYLE },
    ...{ rotate: 90, drawingRatio: DEFAULT_RATIO, layoutAngle: 0 },
  }

  override getDefaultLayer() {
    return getLayerAttrsByType(LayerTranslateKeyEnum.SYMBOL, this._drawing)
  }

  // ----- content -----

  override buildTemplateEntitiesAttributes(props: NorthThumbProps) {
    const radius = props.radius * props.drawingRatio
    const tip = mul(unitAt(angleOf(props)), radius)
    const { dataArray } = GeoPolyline.fromPoints([negate(tip), tip], false)
    // The line runs from tail to point and narrows from a quarter of the radius, 300 for 1200, to
    // nothing, which makes it a needle.
    for (const piece of dataArray) Object.assign(piece, { startWidth: radius / 4, endWidth: 0 })
    return [
      { typeName: ObjectNameEnum.PolylinePlus, dataArray, closed: false },
      { typeName: ObjectNameEnum.Circle, cx: 0, cy: 0, radius },
    ]
  }

  private get label(): DbMultiText | undefined {
    return this.childEntities().find(isDbMultiText)
  }
  private moveLabel(position: Point): void {
    const { label } = this
    // The point is copied, so the label doesn't share an object with the caller.
    if (label) label.replaceAttrs({ ...label.attrs, position: copyPoint(position) })
    this.clearCaches()
  }

  /**
   * Makes the letter at a provisional place and in the size for 1:100, and puts it in place of all
   * earlier children. updateMtext does the rest.
   */
  createMtext(pos: Point = { x: 0, y: 0 }): DbMultiText {
    const label = this._drawing.createPreviewEntity<DbMultiText>(ObjectNameEnum.MultiText, {
      ...{ fontFamily: 'simsun', width: 0, widthFactor: 1, color: '7', lineSpacingFactor: 1, rotate: 0 },
      ...{ verticalMode: 2, alignment: 'middle', fontSize: LABEL_HEIGHT },
      delta: deltaOf(this.customedProps.text),
      position: { x: pos.x + LABEL_AWAY, y: pos.y },
      textStyleId: this._drawing.textStyles.find(({ attrs }) => attrs.name === TEXT_STYLE)?.selId,
    })
    this.setChildEntities([label])
    return label
  }
  /** The letter as it is made, for the needle as it stands. */
  updateMtext(): void {
    const { position } = this.attrs
    const label = this.createMtext(position)
    // Scaling has to come before beyondCircle, which measures the label's width and height: at
    // 1:50 the letter is 250 high, not 500.
    label.scale(position, this.customedProps.drawingRatio / DEFAULT_RATIO)
    this.moveLabel(this.beyondCircle(label))
  }
  /** A word lies farther away than a letter, and a large circle takes its own room. */
  private beyondCircle(label: DbMultiText): Point {
    const { radius, drawingRatio } = this.customedProps
    const way = unitAt(angleOf(this.customedProps))
    // Half of the label's box as seen along the needle: half its height straight above, half its
    // width to the side.
    const reach = (Math.abs(way.x) * label.width + Math.abs(way.y) * label.height) / 2
    // With a box 500 high straight above at 1:100, 1700 stands against 1400 + 250, so 1700 holds.
    // With radius 20 it is 2200 + 250 = 2450.
    const away = Math.max((LABEL_AWAY * drawingRatio) / DEFAULT_RATIO, (radius + LABEL_GAP) * drawingRatio + reach)
    return along(this.attrs.position, way, away)
  }

  // ----- moving: the needle turns, the writing stays upright -----

  private movedBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    // The old state is taken before the label moves, and replaceAttrs builds on it below.
    const { attrs, customedProps, label } = this
    const [center, tip] = this.getGripPoints().map((point) => transform(point, tf))
    // The root of the determinant is the factor for lengths, and its absolute value makes a
    // mirroring count as 1.
    const factor = Math.sqrt(Math.abs(tf.a * tf.d - tf.b * tf.c))
    // A mere turn may miss 1 by rounding, and must not change the sizes.
    const isSized = Math.abs(factor - 1) > 1e-9
    const size = isSized ? { sx: Math.abs(attrs.sx) * factor, sy: Math.abs(attrs.sy) * factor } : {}
    if (label) {
      const position = transform(label.attrs.position, tf)
      // Scaled about its own position, the label only changes size; moveLabel then puts it where
      // the matrix sends it.
      if (isSized) label.scale(label.attrs.position, factor)
      this.moveLabel(position)
    }
    // North is read off the moved centre and point, which covers mirroring as well: (0, 1200)
    // mirrored at the x axis gives (0, -1200), straight down. The block's own rotate becomes 0, or
    // the turn would count twice.
    const rotate = toDegree(directionAngle(center, tip)) - customedProps.layoutAngle
    this.replaceAttrs(
      { ...attrs, ...size, position: center, rotate: 0, customedProps: { ...customedProps, rotate } },
      skipChangedKeys,
    )
  }
  override rotate(angle: number, base?: Point): void {
    this.movedBy(turning(angle, base))
  }
  override scale(basePoint: Point, factor: number): void {
    this.movedBy(scaling(basePoint, factor))
  }
  override mirror(p1: Point, p2: Point): this {
    this.movedBy(mirroring(p1, p2))
    return this
  }
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    this.movedBy(tf, skipChangedKeys)
  }

  /** The centre, the point of the needle, the letter. */
  override getGripPoints(): GripPoint[] {
    const { radius, drawingRatio } = this.customedProps
    const tip = mul(unitAt(angleOf(this.customedProps)), radius * drawingRatio)
    const { label } = this
    // The order is fixed, since movedBy takes the first two by position and moveGripPointsAt goes
    // by the index. Without a letter there are two points.
    return [copyPoint(this.attrs.position), this.toDrawing(tip), ...(label ? [copyPoint(label.attrs.position)] : [])]
  }
  override moveGripPointsAt(index: number, newPos: Point, kind?: unknown, originEntity: DbEntity = this): void {
    if (index === 0) super.moveGripPointsAt(index, newPos, kind, originEntity)
    else if (index === 2) this.moveLabel(newPos)
    else {
      const { position, rotate: turn } = this.attrs
      // Only the direction to newPos counts, not its distance. The block's turn and layoutAngle
      // come off, because drawing adds them again.
      const rotate = toDegree(directionAngle(position, newPos)) - turn - this.customedProps.layoutAngle
      this.pointTo(rotate, originEntity as DbNorthThumb)
    }
  }
  /** The letter goes round with the needle. */
  private pointTo(rotate: number, origin: DbNorthThumb = this): void {
    // Letter and angle come from the origin, so each step of a drag swings from the same start and
    // outward pushes don't add up.
    const { label, customedProps: before } = origin
    const place = label && rotateAbout(this.attrs.position, label.attrs.position, toRadian(rotate - before.rotate))
    this.updateCustomedProps((draft) => void (draft.rotate = rotate))
    // Comes after the update, because beyondCircle reads the new angle from customedProps.
    const clear = label && this.beyondCircle(label)
    const isCrossing = place && clear && distance(this.attrs.position, place) < distance(this.attrs.position, clear)
    // A letter that would come too near goes out to the clear place; one that stands farther off
    // keeps its distance.
    if (place) this.moveLabel(isCrossing ? clear : place)
  }

  override drawingRatioChange(ratio: number): void {
    // The old ratio is a divisor below, so zero, negative and infinite values must never be
    // stored.
    if (!(ratio > 0 && Number.isFinite(ratio))) return
    // Done before the update, while customedProps still holds the old ratio: from 100 to 50 is
    // 0.5, which takes a letter 1700 away and 500 high to 850 and 250.
    this.label?.scale(this.attrs.position, ratio / this.customedProps.drawingRatio)
    this.updateCustomedProps((draft) => void (draft.drawingRatio = ratio))
    this.clearCaches()
  }

  // ----- writing in place -----

  getEditTexts(): DbMultiText[] {
    const { label } = this
    return label ? [label] : []
  }
  /**
   * Gives the arrow's half of an edit, the plain text in its properties.
   * getChildrenAttrsChangingText gives the label's half; neither changes anything itself.
   */
  getAttrsAfterChangingText({ delta }: ObjectAttrs): this['attrs'] {
    return { ...this.attrs, customedProps: { ...this.customedProps, text: deltaText(delta) } }
  }
  getChildrenAttrsChangingText({ delta }: ObjectAttrs): ObjectAttrs | null {
    const { label } = this
    return label ? { ...label.attrs, delta: deltaOf(deltaText(delta)) } : null
  }

  // ----- palette, painter, taking apart -----

  override getProperty(): PropertyGroup[] {
    return [
      ...super.getProperty({ withShapes: false }),
      shapeGroup([
        ...pointItems('position.x', 'position.y', 'noun.property.positionPointCoordinates', { reload: true }),
        sizeItem(`${PREFIX}radius`, 'word.radius'),
        angleItem(`${PREFIX}rotate`, 'arch.northThumb.direction'),
        sizeItem(`${PREFIX}drawingRatio`, 'arch.noun.outputScale'),
      ]),
    ]
  }
  /**
   * Typed text counts as its number. The three own looks go through methods that bring the letter
   * along where needed; other keys go to the base class.
   */
  override setProperty(key: string, value: unknown): void {
    const name = looks.find((own) => key === PREFIX + own)
    const number = Number(value)
    if (!name) super.setProperty(key, value)
    else if (!Number.isFinite(number)) return
    else if (name === 'rotate') this.pointTo(number)
    else if (name === 'drawingRatio') this.drawingRatioChange(number)
    else if (number > 0) this.updateCustomedProps((draft) => void (draft.radius = number))
  }
  /**
   * The looks are taken over in their listed order: radius comes before rotate, so pointTo already
   * clears the new circle, and the scale then fits needle and letter together. The wording of the
   * letter stays.
   */
  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    if (!(baseModel instanceof DbNorthThumb)) return
    for (const name of looks) this.setProperty(PREFIX + name, baseModel.customedProps[name])
    if (baseModel.label) this.label?.format(baseModel.label, options)
    this.clearCaches()
  }

  override explodeModel(): DbEntity[] {
    const { label } = this
    // The label is taken out and comes back as a text object with its content, place and layer.
    const free = super.explodeModel().filter((entity) => !isDbMultiText(entity))
    if (!label) return free
    const { delta, position, rotate, fontSize, textStyleId, alignment, verticalMode, color } = label.attrs
    // The label's fontSize is already in drawing units, so the scale given here is 1.
    const look = { fontSize, textStyleId, color, drawingRatio: 1, content: deltaText(delta) }
    const { typeName, ...record } = archTextRecord(look, {
      ...{ position: copyPoint(position), rotate, verticalMode },
      alignment: alignment === 'distribute' ? 'middle' : alignment,
    })
    const layerId = this.layer?.selId
    const text = this._drawing.createTempEntity(typeName, { ...record, layerId, parent_id: this.attrs.parent_id })
    text.status = 'normal'
    return [...free, text]
  }
}

export const isDbNorthThumb = (object: unknown): object is DbNorthThumb => object instanceof DbNorthThumb
