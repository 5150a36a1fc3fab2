/*
 * Draws the label of a standpipe as a leader from startPoint over turnPoint to endPoint with its
 * texts, and lets the user edit, drag and format it. The last part, the tail, is kept level with
 * drawingRotate: whatever turns, mirrors or rescales the label works out endPoint again from
 * turnPoint, a length and a side. Number and size written here reach the standpipe through
 * followStandpipes, which the class registers with the drawing.
 */
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { FormatOptions, PropertyGroup, PropertyItem } from '#database/core/objects/properties.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { mirrors } from '#database/entities/base/motions.ts'
import { aboveZero, styleOptions } from '#database/entities/base/propertyRows.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import { type DbMultiText, isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { deltaText } from '#database/entities/text/delta.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { copyPoint, distance } from '#geometry/base/vec.ts'
import { draggedEnd, levelEnd, type Side, tailSide } from '../leaders/levelTail.ts'
import {
  labelRecords,
  readText,
  shownEnd,
  sideAway,
  StandPipeDimensionStyleEnum,
  type StandpipeLabelProps,
  writingsOf,
} from './labelShape.ts'
import { followStandpipes } from './linking.ts'

const ORIGIN: Point = { x: 0, y: 0 }

/**
 * Properties that are read and set here; other keys go to the base class.
 */
const own = [
  ...['dimensionType', 'standpipeNumber', 'dimensionPrefix', 'pipeDiameter', 'fontHeight', 'textStyleId'],
  ...['textColor', 'drawingRatio', 'alignment', 'distanceToPipe'],
] as const
/**
 * Values that are stored as numbers and must be above 0. The drawing ratio has its own check, as
 * it also changes the tail.
 */
const positive = ['pipeDiameter', 'fontHeight', 'distanceToPipe']
/**
 * Number and diameter are left out: a label that took them over would pass them on to its
 * standpipe.
 */
const looks = [
  ...['dimensionType', 'fontHeight', 'distanceToPipe', 'textColor', 'textStyleId', 'drawingRatio', 'alignment'],
] as const

const alignmentRow: PropertyItem = {
  ...{ name: 'alignment', intlId: 'standpipe.label.alignment', kind: 'select' },
  options: ['start', 'middle', 'end'].map((value) => ({ value, labelIntlId: `standpipe.label.${value}` })),
}

/** The number and the size of a standpipe, at the end of a leader. They are those of the standpipe, whoever changes them. */
export class DbStandpipeDimension extends DbCustomBlockEntity<StandpipeLabelProps> {
  static override readonly typeName: string = 'standpipeDimension'
  static override readonly points = ['startPoint', 'turnPoint', 'endPoint']
  static override readonly refs: readonly RefPath[] = [
    { path: 'customedProps.standPipeId', lone: 'drop' },
    { path: 'customedProps.textStyleId', type: RefIdType.TextStyle },
  ]
  static override readonly defaultProps: object = {
    ...{ startPoint: ORIGIN, turnPoint: ORIGIN, endPoint: ORIGIN, dimensionType: 'numberAndPipeDiameter' },
    ...{ fontHeight: 3.5, distanceToPipe: 4, drawingRatio: 100, drawingRotate: 0, textColor: 'ByLayer' },
    ...{ isAdjustTextBaselineLength: true, dimensionPrefix: '', standpipeNumber: '', pipeDiameter: 100 },
  }

  override onInitialized(): void {
    this._drawing.followers.add(followStandpipes, 'notes')
  }

  // ----- content -----

  private readonly widthOf = ({ typeName, ...record }: TemplateRecord): number => {
    // The width depends on font and style, so a temporary text is laid out and measured. The
    // distance between its corners holds for turned text too.
    const { leftBottom, rightBottom } = this._drawing
      .createTempEntity<DbMultiText>(typeName, record)
      .getTextAreaAroundPoints()
    return distance(leftBottom, rightBottom)
  }
  override buildTemplateEntitiesAttributes(props: StandpipeLabelProps): TemplateRecord[] {
    return labelRecords(props, this.widthOf)
  }

  // ----- writing in place -----

  getEditTexts(): DbMultiText[] {
    return this.entities().filter(isDbMultiText)
  }
  getAttrsAfterChangingText({ delta }: ObjectAttrs, index: number): this['attrs'] {
    const { customedProps: props } = this
    // The index counts in the order of writingsOf. An index without a writing returns the
    // attributes unchanged, and nothing is stored here: the caller gets the new attributes.
    const writing = writingsOf(props)[index]
    if (!writing) return this.attrs
    return { ...this.attrs, customedProps: { ...props, ...readText(props, writing, deltaText(delta)) } }
  }

  // ----- moving: the line with the texts stays level -----

  write(changes: Partial<StandpipeLabelProps>, skipChangedKeys?: boolean): void {
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, ...changes } }, skipChangedKeys)
  }
  private withTail(length: number, side: Side = sideAway(this.customedProps), skipChangedKeys?: boolean): void {
    const { turnPoint, drawingRotate } = this.customedProps
    // At least 1 long, so the tail never shrinks to a point that has no direction.
    this.write({ endPoint: levelEnd(turnPoint, Math.max(length, 1), side, drawingRotate) }, skipChangedKeys)
  }
  private get tailLength(): number {
    return distance(this.customedProps.turnPoint, this.customedProps.endPoint)
  }

  protected override writePlacement(
    place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    // Measured before the base class moves the points, since the length from before is wanted
    // afterwards.
    const { tailLength } = this
    super.writePlacement(place, tf, skipChangedKeys)
    const matrix = tf()
    // A plain shift, with a at 1 and b at 0, keeps the tail as it is. After a turn, a scaling or a
    // mirroring it is laid level again with its former length: a tail of 800 stays 800 when the
    // scale is 2.
    if (matrix.b !== 0 || matrix.a !== 1 || mirrors(matrix)) this.withTail(tailLength, undefined, skipChangedKeys)
  }

  override getRelativeGripPoints(): GripPoint[] {
    const { startPoint, turnPoint, dimensionType } = this.customedProps
    // The order fixes the indexes in moveGripPointsAt: 0 start, 1 turn, 2 end. The circular style
    // has no third grip.
    const ends = dimensionType === 'circular' ? [] : [shownEnd(this.customedProps, this.widthOf)]
    return [startPoint, turnPoint, ...ends].map(copyPoint)
  }
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    const to = copyPoint(this.toOwnFrame(newPos))
    // The length comes from the entity handed over as the origin, so moving the turn point again
    // and again doesn't alter it bit by bit.
    const { tailLength } = originEntity as DbStandpipeDimension
    if (index === 0) this.write({ startPoint: to })
    else if (index === 1) {
      // Must be written before the tail, which is laid from the stored turn point.
      this.write({ turnPoint: to })
      this.withTail(tailLength)
    } else {
      const { turnPoint, drawingRotate } = this.customedProps
      // An end set by hand switches off the flag for adjusting the line to the texts.
      this.write({ endPoint: draggedEnd(turnPoint, to, drawingRotate), isAdjustTextBaselineLength: false })
    }
  }
  override drawingRatioChange(drawingRatio: number): void {
    if (!(drawingRatio > 0 && Number.isFinite(drawingRatio))) return
    const { turnPoint, endPoint, drawingRotate, drawingRatio: before } = this.customedProps
    // Going from 100 to 50 makes a tail of 800 into 400, so it keeps its length on paper. The side
    // is read from the points as they were before the write.
    const length = (this.tailLength * drawingRatio) / before
    this.write({ drawingRatio })
    this.withTail(length, tailSide(turnPoint, endPoint, drawingRotate))
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    const types = Object.values(StandPipeDimensionStyleEnum)
    const options = types.map((value) => ({ value, labelIntlId: `standpipe.label.${value}` }))
    return [
      ...super.getProperty({ withShapes: false }),
      {
        groupIntlId: 'noun.property.data',
        items: [
          { name: 'dimensionType', intlId: 'standpipe.label.style', kind: 'select', options, reload: true },
          // The others stand on the side to which their line runs.
          ...(this.customedProps.dimensionType === 'leadWire3' ? [alignmentRow] : []),
          { name: 'dimensionPrefix', intlId: 'standpipe.label.prefix', kind: 'string' },
          { name: 'standpipeNumber', intlId: 'standpipe.number', kind: 'string' },
          { name: 'pipeDiameter', intlId: 'standpipe.diameter', kind: 'linear-unit', ...aboveZero },
          { name: 'fontHeight', intlId: 'noun.property.textHeight', kind: 'number', ...aboveZero },
          { name: 'distanceToPipe', intlId: 'standpipe.label.gap', kind: 'number', ...aboveZero },
          {
            ...{ name: 'textStyleId', intlId: 'word.textStyle', kind: 'select' },
            options: styleOptions(this._drawing.textStyles),
          },
          { name: 'textColor', intlId: 'word.color', kind: 'color' },
        ],
      },
    ]
  }
  private nameOf(key: string): (typeof own)[number] | undefined {
    const name = key.replace(/^customedProps\./, '')
    return own.find((one) => one === name)
  }
  override getPropertyByKey(key: string): unknown {
    const name = this.nameOf(key)
    return name ? this.customedProps[name as 'textColor'] : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    const name = this.nameOf(key)
    // The ratio goes through drawingRatioChange to rescale the tail; for the positive names,
    // numbers that aren't finite and above 0 are dropped without a message, and the rest is stored
    // as it comes.
    if (!name) super.setProperty(key, value)
    else if (name === 'drawingRatio') this.drawingRatioChange(Number(value))
    else if (!positive.includes(name)) this.write({ [name]: value })
    else if (Number(value) > 0 && Number.isFinite(Number(value))) this.write({ [name]: Number(value) })
  }
  /** How it looks, never what it names. */
  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    if (!(baseModel instanceof DbStandpipeDimension)) return
    const its = baseModel.customedProps
    this.write(Object.fromEntries(looks.map((name) => [name, its[name as 'textColor']])))
  }
}
