/*
 * Keeps a well's label as an entity: its position is the place at the well, while the turn, the
 * optional end and the texts are custom properties. Records are rebuilt from these by the
 * functions of the shape module, and motions, grips and changes of scale rewrite the points
 * through one private method. An end that isn't stored is computed from the measured texts
 * whenever it is needed. Texts can be taken over from a well, and a list of names notes which of
 * them still follow it.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { styleOptions } from '#database/entities/base/propertyRows.ts'
import { mirrors } from '#database/entities/base/motions.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, copyPoint, distance, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { WaterType } from '../../names.ts'
import { amount } from '../../../shared/objects/fields.ts'
import { withFields } from '../../../shared/objects/withFields.ts'
import {
  getEndPoint,
  textWidth,
  wellDimensionRecords,
  type WellDimensionProps,
  WellDimensionType,
  type WellText,
  wellTextNames,
  type WidthOf,
} from './dimensionShape.ts'

/**
 * modifyBaseline isn't stored: panelValues derives it from the absence of an endPoint, and
 * editEntityByUIParams turns it back into one.
 */
const fields: readonly ParamField<WellDimensionProps & { modifyBaseline: boolean }>[] = [
  {
    ...{ field: 'type', message: 'wsd.wellDim.shows', kind: 'select', default: 0 },
    options: Object.entries(WellDimensionType).map(([key, value]) => ({ value, message: `wsd.wellDim.${key}` })),
  },
  { field: 'serialNumber', message: 'wsd.well.number', kind: 'text', default: '' },
  { field: 'topElevation', message: 'wsd.wellDim.top', kind: 'text', default: '' },
  { field: 'bottomElevation', message: 'wsd.wellDim.bottom', kind: 'text', default: '' },
  amount('textHeight', 'noun.property.textHeight', { default: 3.5, min: 0.5, max: 100, step: 0.5 }),
  amount('distanceToBaseline', 'wsd.wellDim.gap', { default: 1, max: 100, step: 0.5 }),
  {
    ...{ field: 'alignment', message: 'wsd.wellDim.alignment', kind: 'select', default: 'middle' },
    options: ['start', 'middle', 'end'].map((value) => ({ value, message: `wsd.wellDim.${value}` })),
  },
  { field: 'textStyleId', message: 'word.textStyle', kind: 'textStyle', default: '' },
  { field: 'textColor', message: 'word.color', kind: 'color', default: 'ByLayer' },
  { field: 'modifyBaseline', message: 'wsd.wellDim.fits', kind: 'switch', default: true },
]
export { fields as wellDimensionRows }

/** In the order of the property palette. */
const textRows = ['textHeight', 'textStyleId', 'textColor', 'alignment']

/** Heights and number of a well at the end of a leader, whose last piece stays level. */
export class DbWellDimension extends withFields(DbCustomBlockEntity<WellDimensionProps>) {
  static override readonly typeName: string = WaterType.WELL_DIM
  static override readonly refs: readonly RefPath[] = [
    { path: 'customedProps.wellId', lone: 'drop' },
    { path: 'customedProps.textStyleId', type: RefIdType.TextStyle },
  ]
  /**
   * No endPoint, so a new label's line fits its texts; no followed either, so tell works that out
   * when it first writes.
   */
  static override readonly defaultProps: object = {
    ...{ turnPoint: { x: 0, y: 0 }, type: WellDimensionType.TOP_BOTTOM, drawingRatio: 100, textHeight: 3.5 },
    ...{ topElevation: '', bottomElevation: '', serialNumber: '', textColor: 'ByLayer' },
    ...{ alignment: 'middle', distanceToBaseline: 1 },
  }
  readonly fields = fields

  private get props(): WellDimensionProps {
    return this.customedProps
  }

  // ----- content -----

  /** What is shown stands about the place at the well. */
  protected override get contentKeys(): readonly string[] {
    // The turn and end don't depend on the position, but the records are relative to it. When only
    // the position goes from (0, 0) to (300, 0), a turn at (1000, 1000) changes from (1000, 1000)
    // to (700, 1000) in the records, so they have to be built anew.
    return [...super.contentKeys, 'position']
  }
  /**
   * Measures with a temporary text entity, from one bottom corner to the other. An arrow function,
   * because it is handed to textWidth and still needs this drawing.
   */
  private readonly widthOf: WidthOf = ({ typeName, ...record }) => {
    const { leftBottom, rightBottom } = this._drawing
      .createTempEntity<DbMultiText>(typeName, record)
      .getTextAreaAroundPoints()
    return distance(leftBottom, rightBottom)
  }
  private endOf(props: WellDimensionProps, start: Point): Point {
    return props.endPoint ?? getEndPoint(start, props.turnPoint, textWidth(props, this.widthOf))
  }
  override buildTemplateEntitiesAttributes(props: WellDimensionProps): TemplateRecord[] {
    const { position } = this.attrs
    return wellDimensionRecords(position, this.endOf(props, position), props)
  }

  // ----- moving -----

  private write(position: Point, changes: Partial<WellDimensionProps>, skipChangedKeys?: boolean): void {
    // Scale and rotation are reset since the points already contain them; left in the placement
    // they would be applied a second time.
    const customedProps = { ...this.props, ...changes }
    this.replaceAttrs({ ...this.attrs, position, sx: 1, sy: 1, rotate: 0, customedProps }, skipChangedKeys)
  }
  protected override writePlacement(_: Partial<Placement>, tf: () => MatrixRecord, skipChangedKeys?: boolean): void {
    const matrix = tf()
    const { position, turnPoint, endPoint } = { ...this.props, position: this.attrs.position }
    const [start, turn] = [position, turnPoint].map((point) => transform(point, matrix))
    // The tolerance ignores the rounding left in a sine that ought to be 0. A negative a catches
    // half turns, whose b is 0 as well.
    const isTurned = Math.abs(matrix.b) > 1e-12 || matrix.a < 0 || mirrors(matrix)
    const isScaled = !isTurned && matrix.a !== 1
    // The texts keep their height under scaling, so a fitted line wouldn't grow with the rest. Its
    // present end is therefore taken and stored, and the line no longer fits itself afterwards.
    const former = isScaled ? this.endOf(this.props, position) : endPoint
    // After a turn the line is laid level again with its former length, away from the start. Half
    // a turn about (0, 0) takes a turn at (1000, 1000) to (-1000, -1000), and an end at (1800,
    // 1000) becomes (-1800, -1000). A fitted line that is turned stays without an end.
    const end = former && (isTurned ? getEndPoint(start, turn, distance(turnPoint, former)) : transform(former, matrix))
    this.write(start, { turnPoint: turn, endPoint: end }, skipChangedKeys)
  }
  override drawingRatioChange(drawingRatio: number): void {
    const { props } = this
    // Zero, negative and infinite ratios and NaN would spoil the points and text sizes, so they
    // change nothing.
    if (!(drawingRatio > 0 && Number.isFinite(drawingRatio))) return
    const { turnPoint, endPoint, drawingRatio: before } = props
    const factor = drawingRatio / before
    // Only the level line follows the size of the texts; start and turn stay. From 100 to 50, with
    // the turn at x 1000, an end at 1800 comes to 1400.
    const end = endPoint && { x: turnPoint.x + (endPoint.x - turnPoint.x) * factor, y: turnPoint.y }
    this.write(this.attrs.position, { drawingRatio, endPoint: end })
  }

  // ----- grips -----

  override getGripPoints(): GripPoint[] {
    const { position } = this.attrs
    // moveGripPointsAt relies on this order: start, turn, end.
    return [position, this.props.turnPoint, this.endOf(this.props, position)].map(copyPoint)
  }
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    // The points are read from the origin entity, so a drag that passes it measures each move from
    // there and offsets don't add up.
    const { position, customedProps } = originEntity.attrs
    const { turnPoint, endPoint } = customedProps as WellDimensionProps
    const to = copyPoint(newPos)
    if (index === 0) {
      const offset = sub(to, position)
      this.write(to, { turnPoint: add(turnPoint, offset), endPoint: endPoint && add(endPoint, offset) })
    } else if (index === 1) {
      // The level line keeps its length and changes sides with the turn: from a start at x 0, a
      // turn dragged from 1000 to -500 takes an end at 1800 to -1300.
      const end = endPoint && getEndPoint(position, to, distance(turnPoint, endPoint))
      this.write(position, { turnPoint: to, endPoint: end })
    } else this.write(position, { endPoint: { x: to.x, y: turnPoint.y } })
  }

  // ----- values -----

  get wellId(): string | undefined {
    return this.props.wellId
  }
  /** Its texts stay where they are. */
  beginAt(position: Point): void {
    // Turn and end are left out on purpose: the leader stretches back to the well. Nothing is
    // written if it begins there already.
    if (!samePoint(position, this.attrs.position)) this.write(copyPoint(position), {})
  }
  /** What its well is like now, and was before: without a note of it what agreed with that was the well's own. */
  tell(wellId: string, texts: Record<WellText, string>, before: Record<WellText, string>): void {
    const { props } = this
    const followed = props.followed ?? wellTextNames.filter((name) => props[name] === before[name])
    // An empty text is no news: a well without pipes has no bottom elevation, and the label keeps
    // the one it shows.
    const news = followed.filter((name) => texts[name] && texts[name] !== props[name])
    // Avoids a change to a label that is already up to date.
    if (props.wellId === wellId && !news.length) return
    const told = Object.fromEntries(news.map((name) => [name, texts[name]]))
    this.write(this.attrs.position, { ...told, followed, wellId })
  }
  override getProperty(): PropertyGroup[] {
    // The last group is taken for the rows of the fields; they are split below into text settings
    // and data.
    const rows = super.getProperty().at(-1)?.items ?? []
    const styles = { kind: 'select', options: styleOptions(this._drawing.textStyles) } as const
    const texts = textRows.flatMap((name) => {
      const row = rows.find((one) => one.name === name)
      if (!row) return []
      return name === 'textStyleId'
        ? { ...row, ...styles }
        : name === 'textColor'
          ? ({ ...row, kind: 'color' } as const)
          : row
    })
    return [
      ...DbCustomBlockEntity.prototype.getProperty.call(this, { withShapes: false }),
      { groupIntlId: 'word.text', items: texts },
      { groupIntlId: 'noun.property.data', items: rows.filter(({ name }) => !textRows.includes(name)) },
    ]
  }
  override panelValues(): Record<string, unknown> {
    return { ...super.panelValues(), modifyBaseline: !this.props.endPoint }
  }
  /** What somebody writes stays. */
  override editEntityByUIParams({ modifyBaseline, ...changes }: Record<string, unknown>): void {
    const { followed } = this.props
    // A text goes on following if the edit leaves it out or repeats its present value.
    const isKept = (name: WellText) => changes[name] === undefined || changes[name] === this.props[name]
    // The filter runs before the super call changes the properties; afterwards each new value
    // would equal the present one and count as kept. Without a list, tell compares the texts with
    // the well's former ones instead.
    super.editEntityByUIParams(followed ? { ...changes, followed: followed.filter(isKept) } : changes)
    if (modifyBaseline === undefined) return
    const { position } = this.attrs
    // Switching the fit off stores the present end, measured with the texts just written;
    // switching it on removes the end.
    this.write(position, { endPoint: modifyBaseline ? null : this.endOf(this.props, position) })
  }
}
