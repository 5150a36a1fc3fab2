/*
 * Draws a frame around a detail, a leader from it to a turn, and a level line from there to a
 * circle with a number and a sheet, with texts along the line. The properties are the only source:
 * `buildTemplateEntitiesAttributes` derives all shapes from them, and grips, placement and the
 * property panel write changes back through `write` or the base class. The end of the level line
 * is stored as if the layout angle were 0 and is turned only when it is drawn or gripped. Whatever
 * moves the mark must therefore restore that form, which `writePlacement` and `updateEndPoint` do.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { EditEntityAttrs, TemplateRecord } from '#database/core/objects/parametric.ts'
import { type PropertyGroup, YES_OR_NO_OPTIONS } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { mirrors, similarityOf } from '#database/entities/base/motions.ts'
import { lengthItem, sizeItem, styleOptions } from '#database/entities/base/propertyRows.ts'
import type { CustomAttrs } from '#database/entities/block/customBlockEntity.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import { toDegree, unitAt } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, copyPoint, distance, sub } from '#geometry/base/vec.ts'
import {
  draggedEnd,
  levelEnd,
  sideAfterMirror,
  sideAfterTurningBy,
  tailSide,
} from '#plugins/shared/leaders/levelTail.ts'
import type { TextPlace } from '#plugins/shared/leaders/textPlaces.ts'
import { DbSymbolWithTexts } from '../../../shared/annotation/symbolWithTexts.ts'
import { archTextRecord } from '../../../shared/annotation/writings.ts'
import { getLayerAttrsByType, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchType } from '../../../shared/names.ts'
import type { DbArchText } from '../../../shared/texts/archText.ts'
import { indexCircle, NUMBER_HEIGHT, type Tail, tailEnd, tailTexts } from '../indexCircle/indexCircle.ts'
import { type FrameProps, FrameTypeEnum, indexFrame, leaderStart } from './frame.ts'

export interface PointingIndexProps extends FrameProps {
  turnPoint: Point
  /** Of the level line, as if the layout angle were 0. */
  endPoint: Point
  pointIntersection?: Point
  firstClickPoint?: Point
  /**
   * Multiplies paper sizes into drawing sizes: a diameter of 10 at 100 gives a circle 1000 wide.
   */
  drawingRatio: number
  /**
   * The layout angle in degrees. The level line and the texts follow it; the frame has an angle of
   * its own.
   */
  drawingRotate: number
  /** On paper, like the height of the texts. */
  diameter: number
  indexSerialNum: string
  /** Of the sheet that holds the detail. */
  indexGraphNum: string
  indexTextStyleId?: string
  topText: string
  downText: string
  dimensionTextStyleId?: string
  dimensionHeight: number
  /**
   * Puts the texts behind the circle instead of along the line.
   */
  textOnExtendedLine: boolean
  /** At the leader, in the middle, at the circle. */
  alignment: 0 | 1 | 2
  textColor: string
  /** From the line to the texts, relative to their height. */
  baseLineRatio: number
}

const ORIGIN: Point = { x: 0, y: 0 }
/**
 * The place in this list is the stored value of `alignment`, so the order must stay.
 */
const alignments = ['start', 'middle', 'end'] as const
/**
 * `setProperty` takes these only above 0, and the ones in the next list from 0 on.
 */
const positive = ['diameter', 'dimensionHeight']
const notNegative = ['baseLineRatio', 'indexFrameLineWidth', 'indexFrameChamfer']

/**
 * Only x is compared, because the stored end belongs to a level line: a turn at x 1000 and an end
 * at x 2000 give a length of 1000 to the right. The layout angle is handed on separately.
 */
const tailOf = ({ turnPoint: turn, endPoint, drawingRotate: layout }: PointingIndexProps): Tail => ({
  ...{ turn, length: Math.abs(endPoint.x - turn.x), side: tailSide(turn, endPoint), layout },
})

/** A frame around a detail, and the number and sheet under which it is drawn. */
export class DbPointingIndexDimension extends DbSymbolWithTexts<PointingIndexProps> {
  static override readonly typeName: string = ArchType.POINTING_INDEX_DIMENSION
  static override readonly points = [
    ...['startPoint', 'rangePoint', 'turnPoint', 'endPoint', 'pointIntersection', 'firstClickPoint'],
  ]
  /**
   * `indexFrameRotate` has no default here, so that `beforeSetAttrs` can tell when it was not
   * given. Without a `rangePoint` no frame is drawn, whatever its type.
   */
  static override readonly defaultProps = {
    ...{ startPoint: ORIGIN, turnPoint: ORIGIN, endPoint: ORIGIN, drawingRatio: 100, drawingRotate: 0 },
    ...{ indexFrameType: FrameTypeEnum.none, indexFrameLineType: 'ByLayer' },
    ...{ indexFrameLineWidth: 0, indexFrameChamfer: 0 },
    ...{ diameter: 10, indexSerialNum: '', indexGraphNum: '', topText: '', downText: '', dimensionHeight: 3.5 },
    ...{ textOnExtendedLine: false, alignment: 0, textColor: '7', baseLineRatio: 0.3 },
  }
  /**
   * The order gives the index by which a text is edited.
   */
  static override readonly writings = ['topText', 'downText', 'indexSerialNum', 'indexGraphNum'].map((content) => ({
    content,
  }))
  static override readonly looks = [
    ...['drawingRatio', 'drawingRotate', 'indexTextStyleId', 'dimensionHeight', 'dimensionTextStyleId', 'alignment'],
    ...['diameter', 'textColor', 'indexFrameLineType', 'indexFrameLineWidth', 'indexFrameChamfer'],
  ]
  static override readonly panelKeys = [
    ...['indexSerialNum', 'indexGraphNum', 'indexTextStyleId', 'topText', 'downText', 'dimensionTextStyleId'],
    ...['dimensionHeight', 'alignment', 'indexFrameLineType', 'textOnExtendedLine', 'indexFrameLineWidth'],
    'indexFrameChamfer',
  ]
  static override readonly refs: readonly RefPath[] = [
    ...DbSymbolWithTexts.refs,
    { path: 'customedProps.indexTextStyleId', type: RefIdType.TextStyle },
    { path: 'customedProps.dimensionTextStyleId', type: RefIdType.TextStyle },
  ]

  /** The sides of a new frame lie along the layout. */
  override beforeSetAttrs(record: CustomAttrs<PointingIndexProps>): CustomAttrs<PointingIndexProps> {
    const filled = super.beforeSetAttrs(record)
    const { indexFrameRotate, drawingRotate } = filled.customedProps
    // Only a missing angle is filled in; a given 0 stays. Later changes of the layout angle leave
    // the frame as it lies.
    if (indexFrameRotate === undefined)
      filled.customedProps = { ...filled.customedProps, indexFrameRotate: drawingRotate }
    return filled
  }
  override getDefaultLayer() {
    return getLayerAttrsByType(LayerTranslateKeyEnum.INDEX_SYMBOL, this._drawing)
  }

  // ----- content -----

  override buildTemplateEntitiesAttributes(props: PointingIndexProps): TemplateRecord[] {
    const { turnPoint, drawingRatio, diameter, dimensionHeight, baseLineRatio, textColor: color } = props
    const tail = tailOf(props)
    const radius = (diameter * drawingRatio) / 2
    // Whether there is a sheet is decided by the text being non-empty, so a sheet called "0"
    // counts.
    const circle = indexCircle(tail, radius, Boolean(props.indexGraphNum))
    const text = (writing: 'topText' | 'downText' | 'indexSerialNum' | 'indexGraphNum', place: TextPlace) => {
      // The two numbers in the circle are told from the other texts by the start of their key.
      // They take their size from the diameter and have their own text style.
      const isNumber = writing.startsWith('index')
      const fontSize = isNumber ? diameter * NUMBER_HEIGHT : dimensionHeight
      const textStyleId = isNumber ? props.indexTextStyleId : props.dimensionTextStyleId
      return archTextRecord({ writing, content: props[writing], color, drawingRatio, fontSize, textStyleId }, place)
    }
    // The width is measured on a temporary text entity, so that font and style count. Its place
    // does not matter, hence the origin. An empty text takes up no width, and the wider of the two
    // texts is the one that counts.
    const widthOf = (writing: 'topText' | 'downText') => {
      const { typeName, ...record } = text(writing, { position: ORIGIN, rotate: 0 })
      return props[writing] ? this._drawing.createTempEntity<DbArchText>(typeName, record).getTextModel().width : 0
    }
    const height = dimensionHeight * drawingRatio
    // A stored alignment outside the list is treated as the end at the circle.
    const { places, extension } = tailTexts(tail, {
      ...{ at: alignments[props.alignment] ?? 'end', gap: baseLineRatio * height, height, radius },
      isBehind: props.textOnExtendedLine,
      width: () => Math.max(widthOf('topText'), widthOf('downText')),
    })
    // Undefined when the turn lies in or on the frame; the leader is then left out, while the
    // level line and the circle are still drawn.
    const start = leaderStart(props, turnPoint)
    const lines = [start && [start, turnPoint], [turnPoint, tailEnd(tail)], circle.diameter, extension]
    // The frame comes first and the texts follow in the order of `writings`.
    return [
      ...indexFrame(props),
      ...lines.flatMap((line) => {
        if (!line) return []
        const [{ x: x1, y: y1 }, { x: x2, y: y2 }] = line
        return { typeName: ObjectNameEnum.Line, x1, y1, x2, y2 }
      }),
      { typeName: ObjectNameEnum.Circle, cx: circle.center.x, cy: circle.center.y, radius },
      ...[text('topText', places[0]), text('downText', places[1])],
      ...[text('indexSerialNum', circle.serial), text('indexGraphNum', circle.sheet)],
    ]
  }

  // ----- moving: the line to the circle stays level -----

  private write(changes: Partial<PointingIndexProps>, skipChangedKeys?: boolean): void {
    // Merges the changes into the current properties and replaces the attributes as a whole, so
    // keys that are not named keep their values.
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, ...changes } }, skipChangedKeys)
  }

  protected override writePlacement(
    place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    // Length and side must be read before the base class runs, as it moves the points. Afterwards
    // the line between them may no longer be level.
    const { length, side } = tailOf(this.customedProps)
    super.writePlacement(place, tf, skipChangedKeys)
    const matrix = tf()
    // The direction in which the matrix sends the x axis. For a mirroring this is twice the angle
    // of the mirror line, hence the half below: mirroring at a vertical line gives 180 degrees,
    // and the line stands at 90.
    const angle = Math.atan2(matrix.b, matrix.a)
    const isMirrored = mirrors(matrix)
    // The turn is read again here, already at its new place; the end is rebuilt from it.
    const { turnPoint, indexFrameRotate: frame } = this.customedProps
    const after = isMirrored ? sideAfterMirror(side, [ORIGIN, unitAt(angle / 2)]) : sideAfterTurningBy(side, angle)
    // The line grows with the mark, while the circle keeps its paper size. A matrix that is no
    // similarity leaves the length as it was.
    const whole = length * (similarityOf(matrix)?.factor ?? 1)
    // Mirroring reverses the sense of the frame's own angle: a frame at 30 degrees, mirrored at a
    // vertical line, lies at 180 - 30 = 150. A plain rotation adds to it.
    const indexFrameRotate = toDegree(angle) + (isMirrored ? -frame : frame)
    this.write({ endPoint: levelEnd(turnPoint, whole, after), indexFrameRotate }, skipChangedKeys)
  }

  /** Only the way along the line counts. */
  updateEndPoint(newPos: Point): void {
    const { turnPoint: turn, drawingRotate: layout } = this.customedProps
    // The point is first brought onto the line along the layout, then only its distance and side
    // are stored, as for a level line. With the turn at 1000, 0 and no layout angle, a drop at
    // 3000, 700 ends at 3000, 0. A drop beyond the turn moves the circle to the other side.
    const end = draggedEnd(turn, newPos, layout)
    this.write({ endPoint: levelEnd(turn, distance(turn, end), tailSide(turn, end, layout)) })
  }

  /** The turn, the end of the level line, then the points of the frame. */
  override getRelativeGripPoints(): GripPoint[] {
    // `moveGripPointsAt` goes by these positions. The range point may be missing and so stands
    // last, where it shifts no other index. The second grip is the end as drawn, with the layout
    // angle, not the stored `endPoint`.
    const { turnPoint, startPoint, rangePoint } = this.customedProps
    return [turnPoint, tailEnd(tailOf(this.customedProps)), startPoint, ...(rangePoint ? [rangePoint] : [])].map(
      copyPoint,
    )
  }
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    // The old points come from `originEntity`, so when a drag passes an unchanged copy, repeated
    // calls measure from the same start and their shifts do not add up.
    const { turnPoint, endPoint, startPoint, rangePoint, indexFrameType } = (originEntity as DbPointingIndexDimension)
      .customedProps
    const to = copyPoint(this.toOwnFrame(newPos))
    // The end takes the same shift as the turn, which keeps the length and side of the level line.
    if (index === 0) this.write({ turnPoint: to, endPoint: add(endPoint, sub(to, turnPoint)) })
    else if (index === 1) this.updateEndPoint(to)
    else if (index === 3) this.write({ rangePoint: to })
    else {
      // A circle keeps its size.
      const isRound = rangePoint && indexFrameType === FrameTypeEnum.circle
      // For the other frame types the range point stays, so moving this corner changes the size of
      // the frame.
      this.write({ startPoint: to, ...(isRound && { rangePoint: add(rangePoint, sub(to, startPoint)) }) })
    }
  }

  // ----- palette and panel -----

  override getEditEntityAttrs(): EditEntityAttrs {
    // The values of `panelKeys`, with the type name as the key of the dialog.
    const { customedProps: props } = this
    const shown = DbPointingIndexDimension.panelKeys.map((key) => [key, props[key as keyof PointingIndexProps]])
    return { ...Object.fromEntries(shown), dlgKey: this.typeName } as EditEntityAttrs
  }

  /**
   * Nothing for type 0 or for numbers above the known types. Circles and plain rectangles get line
   * type and width, and only rounded frames also get the radius.
   */
  indexBoxProperties(frameType: number): PropertyGroup['items'] {
    if (!frameType || frameType > FrameTypeEnum.rounded) return []
    const corner: PropertyGroup['items'] = [
      { name: 'indexFrameChamfer', intlId: 'arch.pointingIndex.indexBoxChamfer', kind: 'number', min: 0 },
    ]
    return [
      { name: 'indexFrameLineType', intlId: 'arch.pointingIndex.indexBoxLineType', kind: 'line-type' },
      { name: 'indexFrameLineWidth', intlId: 'arch.pointingIndex.indexBoxLineWidth', kind: 'number', min: 0 },
      ...(frameType === FrameTypeEnum.rounded ? corner : []),
    ]
  }
  override getProperty(): PropertyGroup[] {
    // The offered values are the positions in `alignments`, which is what the drawing code looks
    // up.
    const places = alignments.map((name, value) => ({ value, labelIntlId: `arch.index.${name}` }))
    const options = styleOptions(this._drawing.textStyles)
    const items: PropertyGroup['items'] = [
      sizeItem('drawingRatio', 'arch.noun.outputScale'),
      lengthItem('drawingRotate', 'arch.noun.layoutCorner'),
      { name: 'indexSerialNum', intlId: 'arch.index.serialNumber', kind: 'string' },
      { name: 'indexGraphNum', intlId: 'arch.index.sheetNumber', kind: 'string' },
      { name: 'indexTextStyleId', intlId: 'arch.index.numberStyle', kind: 'select', options },
      sizeItem('diameter', 'arch.index.diameter'),
      { name: 'topText', intlId: 'arch.index.topText', kind: 'string' },
      { name: 'downText', intlId: 'arch.index.bottomText', kind: 'string' },
      { name: 'dimensionTextStyleId', intlId: 'word.textStyle', kind: 'select', options },
      sizeItem('dimensionHeight', 'wsd.common.textHeight'),
      { name: 'alignment', intlId: 'arch.index.alignment', kind: 'select', options: places },
      { name: 'textOnExtendedLine', intlId: 'arch.index.behind', kind: 'select', options: YES_OR_NO_OPTIONS },
      ...this.indexBoxProperties(this.customedProps.indexFrameType),
    ]
    // The groups of the base class come first. The rows for the frame depend on its current type,
    // so the list has to be asked for again when that changes.
    return [...super.getProperty({ withShapes: false }), { groupIntlId: 'noun.property.data', items }]
  }
  override getPropertyByKey(key: string): unknown {
    if (key !== 'indexTextStyleId' && key !== 'dimensionTextStyleId') return super.getPropertyByKey(key)
    const id = this.customedProps[key] ?? ''
    // A style that cannot be found is shown as the drawing's standard text style; the stored id is
    // not changed by that.
    return this._drawing.getTextStyleById(id)?.selId ?? this._drawing.getStandardTextStyleId()
  }
  /**
   * A value that is not a number, or lies outside the range of its key, is dropped without a
   * message, and the old one stays. Keys that are not handled here go to the base class,
   * `drawingRatio` among them.
   */
  override setProperty(key: string, value: unknown): void {
    const number = Number(value)
    if (key === 'indexTextStyleId' || key === 'dimensionTextStyleId') this.write({ [key]: value as string })
    else if (key === 'drawingRotate') {
      // Zero and negative angles are fine. The stored end needs no change, as it does not contain
      // the angle: at 90 degrees a circle at 2500, 0 with its turn at 1000, 0 is drawn at 1000,
      // 1500.
      if (Number.isFinite(number)) this.write({ drawingRotate: number })
    } else if (positive.includes(key)) {
      // A diameter or text height of 0 would leave nothing to draw, so 0 is refused here.
      if (number > 0 && Number.isFinite(number)) this.write({ [key]: number })
    } else if (notNegative.includes(key)) {
      // Here 0 has a meaning: no gap to the line, no line width or sharp corners.
      if (number >= 0 && Number.isFinite(number)) this.write({ [key]: number })
    } else super.setProperty(key, value)
  }
}
