/*
 * Draws the loop number of a wire as a leader, a line and a text, and lets users edit it. Three
 * stored points and the text settings are the whole state; the length of the line is measured anew
 * from the text whenever it is needed. Every change goes through one writing method that replaces
 * the attributes. The follower registered here carries numbers between tag and wires and keeps the
 * anchor on a wire.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint, SelectPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { aboveZero, styleOptions } from '#database/entities/base/propertyRows.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { type DbMultiText, isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { deltaOf, deltaText } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, copyPoint, distance, dot, lerp, negate, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { textBesideLine } from '#plugins/shared/leaders/textPlaces.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import { followWires } from './following.ts'

export interface TagText {
  delta: string
  /** In drawing units. */
  fontSize: number
  color: string
  textStyleId?: string
  fontFamily?: string
  widthFactor?: number
  lineSpacingFactor?: number
}

export interface LoopNumberProps {
  /** On the wire, at the turn of the leader, and at the end of the line that carries the text. */
  points: Point[]
  text: TagText
  lineOpacity?: number
  drawingRatio: number
  /** The wires to which it belongs. */
  connectIds: string[]
}

/**
 * On paper; at a drawing ratio of 100 the letters are 3.5 * 100 = 350 drawing units high.
 */
const HEIGHT = 3.5
/** Between the line and the text, by the height of its letters. */
const GAP = 0.3

export const tagText = (loopNumber: string, drawingRatio: number, textStyleId?: string): TagText => ({
  ...{ delta: deltaOf(loopNumber), fontSize: HEIGHT * drawingRatio, color: DEFAULT_COLOR.byLayer },
  ...{ fontFamily: 'Verdana', widthFactor: 1, lineSpacingFactor: 1, ...(textStyleId && { textStyleId }) },
})

/** The loop number of a wire on a leader. Tag and wire have one number, whoever changes it. */
export class DbLoopNumber extends DbCustomBlockEntity<LoopNumberProps> {
  static override readonly typeName: string = ElecObjectNameEnum.LOOP_NUMBER
  static override readonly points = ['points[]']
  static override readonly refs: readonly RefPath[] = [
    { path: 'customedProps.connectIds[]', lone: 'drop' },
    { path: 'customedProps.text.textStyleId', type: RefIdType.TextStyle },
  ]
  static override readonly defaultProps: object = {
    ...{ points: [], text: tagText('', 1), drawingRatio: 100, connectIds: [] },
  }

  /**
   * A drawing with a tag in it thereby has the follower that reacts when tags, signs or wires
   * change.
   */
  override onInitialized(): void {
    this._drawing.followers.add(followWires, 'notes')
  }

  // ----- content -----

  get loopNumber(): string {
    return deltaText(this.customedProps.text.delta)
  }
  /**
   * The points are stored in the frame of the tag. Wires are compared with the anchor in drawing
   * coordinates, so it is converted here; moveGripPointsAt converts the other way.
   */
  get anchor(): Point {
    return this.toDrawing(this.customedProps.points[0])
  }

  /**
   * Measures a temporary text that is never added to the drawing. It lies unturned at the origin,
   * so the distance between its lower corners is its width.
   */
  private widthOf({ ...text }: TagText): number {
    const measured = { ...text, position: { x: 0, y: 0 }, rotate: 0, width: 0 }
    const { leftBottom, rightBottom } = this._drawing
      .createTempEntity<DbMultiText>(ObjectNameEnum.MultiText, measured)
      .getTextAreaAroundPoints()
    return distance(leftBottom, rightBottom)
  }
  /** The line that carries the text is as long as the text. */
  private shownEnd({ points: [, turn, end], text }: LoopNumberProps): Point {
    // Only the direction from turn to end counts, not the stored length. With the turn at (0, 0),
    // the end at (-5, 0) and a text 800 wide, the line ends at (-800, 0). If both points coincide
    // there is no direction, and it runs along x.
    const direction = samePoint(turn, end) ? { x: 1, y: 0 } : unit(sub(end, turn))
    return along(turn, direction, this.widthOf(text))
  }
  override buildTemplateEntitiesAttributes(props: LoopNumberProps): TemplateRecord[] {
    const { points, text, lineOpacity } = props
    // The default properties have no points at all; such a tag shows nothing and has no grips.
    if (points.length < 3) return []
    const [anchor, turn] = points
    const end = this.shownEnd(props)
    const line = (a: Point, b: Point): TemplateRecord => ({
      ...{ typeName: ObjectNameEnum.Line, x1: a.x, y1: a.y, x2: b.x, y2: b.y },
      ...(lineOpacity !== undefined && { opacity: lineOpacity }),
    })
    // The gap grows with the letters: 0.3 * 350 = 105 units for a height of 350.
    const place = textBesideLine(turn, end, { gap: GAP * text.fontSize })
    return [line(anchor, turn), line(turn, end), { typeName: ObjectNameEnum.MultiText, ...text, width: 0, ...place }]
  }

  // ----- writing -----

  write(changes: Partial<LoopNumberProps>): void {
    // Replaces the objects and does not change them in place: the follower compares attributes by
    // identity to see whether a tag has changed.
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, ...changes } })
  }
  private writeText(changes: Partial<TagText>): void {
    this.write({ text: { ...this.customedProps.text, ...changes } })
  }
  setLoopNumber(loopNumber: string): void {
    // An equal number writes nothing, so the attributes stay the same object and the follower
    // reports no update of the tag.
    if (loopNumber !== this.loopNumber) this.writeText({ delta: deltaOf(loopNumber) })
  }
  getEditTexts(): DbMultiText[] {
    return this.entities().filter(isDbMultiText)
  }
  /**
   * Returns the new attributes without writing them. Of the edited text only its content is taken;
   * height, colour and style stay those of the tag.
   */
  getAttrsAfterChangingText({ delta }: ObjectAttrs): this['attrs'] {
    const { customedProps: props } = this
    return { ...this.attrs, customedProps: { ...props, text: { ...props.text, delta } } }
  }

  // ----- moving -----

  override getRelativeGripPoints(): GripPoint[] {
    const { points } = this.customedProps
    // The third grip sits where the line is seen to end, which is mostly not the stored end point.
    return points.length < 3 ? [] : [points[0], points[1], this.shownEnd(this.customedProps)].map(copyPoint)
  }
  /** Anchor, turn with its line, and the side to which the line runs. */
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    const to = copyPoint(this.toOwnFrame(newPos))
    // The points come from the entity as it was when the drag began, so repeated calls during one
    // drag do not add up.
    const [anchor, turn, end] = (originEntity as DbLoopNumber).customedProps.points
    // Kept as it is when the turn moves. The last grip can only reverse it: for a line (1, 0), a
    // position left of the turn gives a negative product and the line becomes (-1, 0). The
    // distance dragged has no effect.
    const line = sub(end, turn)
    if (index === 0) this.write({ points: [to, turn, end] })
    else if (index === 1) this.write({ points: [anchor, to, add(to, line)] })
    else if (index === 2)
      this.write({ points: [anchor, turn, add(turn, dot(sub(to, turn), line) < 0 ? negate(line) : line)] })
  }
  override updateStretchModel(selected: SelectPoint[], offset: Point, originEntity: DbEntity = this): void {
    const [anchor, turn, end] = (originEntity as DbLoopNumber).customedProps.points
    const places = new Set(selected.map(({ index }) => index))
    const moved = (point: Point, isMoved: boolean) => (isMoved ? add(point, offset) : point)
    // The end follows the grip of the turn, so the line keeps its direction. Selecting the last
    // grip alone moves nothing.
    this.write({ points: [moved(anchor, places.has(0)), moved(turn, places.has(1)), moved(end, places.has(1))] })
  }
  /** It stays at its wire. */
  override drawingRatioChange(drawingRatio: number): void {
    const { drawingRatio: before = 100, points, text } = this.customedProps
    const factor = drawingRatio / before
    // Zero, negative, infinite and unreadable ratios are dropped here, so callers may pass on what
    // was typed in.
    if (!(factor > 0 && Number.isFinite(factor)) || factor === 1) return
    // Scales about the anchor, which therefore does not move. From 100 to 50 the factor is 0.5: a
    // turn 400 away comes to 200, and letters 350 high become 175.
    const scaled = points.map((point) => lerp(points[0], point, factor))
    this.write({ drawingRatio, points: scaled, text: { ...text, fontSize: text.fontSize * factor } })
  }

  // ----- palette -----

  override getProperty(): PropertyGroup[] {
    return [
      ...super.getProperty({ withShapes: false }),
      {
        groupIntlId: 'noun.property.data',
        items: [
          { name: 'loopNumber', intlId: 'electrical.loopNumber', kind: 'string' },
          { name: 'fontSize', intlId: 'noun.property.textHeight', kind: 'int-number', ...aboveZero, max: 9999 },
          {
            ...{ name: 'textStyleId', intlId: 'word.textStyle', kind: 'select' },
            options: styleOptions(this._drawing.textStyles),
          },
          { name: 'textColor', intlId: 'word.color', kind: 'color' },
        ],
      },
    ]
  }
  /**
   * Text settings are nested inside the custom properties, so the names used in the palette are
   * mapped by hand here and in setProperty; other keys go to the base class.
   */
  override getPropertyByKey(key: string): unknown {
    const { text } = this.customedProps
    if (key === 'loopNumber') return this.loopNumber
    if (key === 'fontSize') return text.fontSize
    if (key === 'textStyleId') return this._drawing.getTextStyleById(text.textStyleId)?.selId
    if (key === 'textColor') return text.color
    return super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    // The ratio must not be written as a plain value, or points and letters would keep their old
    // size.
    if (key === 'customedProps.drawingRatio') this.drawingRatioChange(Number(value))
    else if (key === 'loopNumber') this.setLoopNumber(String(value))
    else if (key === 'textStyleId') this.writeText({ textStyleId: String(value) })
    else if (key === 'textColor') this.writeText({ color: String(value) })
    else if (key !== 'fontSize') super.setProperty(key, value)
    else if (Number(value) > 0 && Number.isFinite(Number(value))) this.writeText({ fontSize: Number(value) })
  }
}

export const isDbLoopNumber = (object: unknown): object is DbLoopNumber => object instanceof DbLoopNumber
