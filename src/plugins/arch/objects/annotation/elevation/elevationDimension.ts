/*
 * Keeps an elevation mark, its texts and the side on which they stand. Contents come from the
 * attributes or from nested texts when a record is set, and the measured sizes of the texts then
 * decide their places and the length of the line. Turning the mark ends in two flags and a
 * readable angle, so the letters do not stand on their heads. Moving it can change the number,
 * depending on a setting and on whether it lies in a plan. Rows are stored from the top down, but
 * the dialog gets and returns them from the bottom up.
 */
import type { GripPoint } from '#database/core/objects/entity.ts'
import type { EditEntityAttrs } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { mirrors } from '#database/entities/base/motions.ts'
import { sizeItem, styleOptions } from '#database/entities/base/propertyRows.ts'
import { GeoText } from '#database/entities/text/readableAngle.ts'
import { directionAngle, normalizeDegrees, toDegree } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { copyPoint, samePoint } from '#geometry/base/vec.ts'
import { DbDimensionWithArchText } from '../../../shared/annotation/archTextDimension.ts'
import type { Writing } from '../../../shared/annotation/writings.ts'
import { getHandleDimensionType } from '../../../shared/archSettings.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { isInPlan } from '../../spaces/border.ts'
import { defaultElevation, type ElevationAttrs, hasTextLine } from './elevationProps.ts'
import { GeoElevationDimension } from './geoElevationDimension.ts'
import * as layout from './layout.ts'
import {
  contentsOf,
  contentsOfRuns,
  type ElevationRow,
  getFixedContent,
  LINE_BREAK,
  movedElevation,
  rowsOf,
  TEXT_RATIO,
} from './values.ts'

/** What is written anew has a text each for elevations and storeys. */
const apart = ({ wholeContent }: ElevationAttrs) => (typeof wholeContent === 'string' ? { wholeContent: null } : {})

/**
 * Both ends are excluded, which decides the cases at exactly 30, 60, 120 and 150 degrees in
 * transformBy.
 */
const isBetween = (angle: number, from: number, to: number) => angle > from && angle < to

/** A level of the building with its elevation, or with those of several storeys that look alike. */
export class DbElevationDimension extends DbDimensionWithArchText<ElevationAttrs> {
  static override readonly typeName: string = ArchObjectNameEnum.ElevationDimension
  static override readonly points = ['position']
  static override readonly layerKey = LayerTranslateKeyEnum.DIMENSION
  static override readonly defaultAttrs = defaultElevation
  static override readonly sizes = ['fontSize', 'symbolScale', 'textLineDist', 'leadLineDist', 'baseLineDist']
  static override readonly looks = [
    ...['type', 'name', 'solid', 'baseLine', 'lead', 'textCenter', 'textAlign'],
    ...['distFactor', 'symbolScale', 'leadLineDist', 'baseLineDist'],
  ]
  static override readonly writings: readonly Writing<ElevationAttrs>[] = [
    {
      content: 'elevationContent',
      // A joined text for elevations and storeys takes precedence. The null that apart sets lets
      // elevationContent show again.
      show: ({ wholeContent, elevationContent }) => wholeContent ?? elevationContent,
      // A line on which nothing was written is no storey.
      read: (text, attrs) => ({ elevationContent: text.replace(/\n+$/, ''), ...apart(attrs) }),
    },
    {
      content: 'floorContent',
      // Empty while there is a joined text, as that one already holds the storeys.
      show: ({ wholeContent, floorContent }) => (typeof wholeContent === 'string' ? '' : floorContent),
      read: (floorContent, attrs) => ({ floorContent, ...apart(attrs) }),
    },
  ]
  static readonly TextRatio = TEXT_RATIO
  /** Set while its text is being written. */
  declare editingTextIndex?: number

  /** Records of commands say in their texts what is written. */
  override beforeSetAttrs(record: ElevationAttrs): ElevationAttrs {
    // The first nested text is the elevation, the second the storeys. Without nested texts both
    // are undefined.
    const [elevation, floor] = (record.nestedEntities ?? []).map((text) => text?.customedProps?.content)
    // A second text means the contents are already apart, so runs are looked for in a single text
    // alone.
    const runs = floor === undefined ? contentsOfRuns(elevation) : undefined
    if (runs) {
      const [text] = record.nestedEntities ?? []
      // The runs are replaced by their plain text in a copy, so the nested record that was handed
      // in keeps its content.
      record.nestedEntities = [{ ...text, customedProps: { ...text.customedProps, content: runs.whole } }]
      const { whole: wholeContent, elevation: elevationContent, floor: floorContent } = runs
      return super.beforeSetAttrs({ ...record, wholeContent, elevationContent, floorContent })
    }
    // The record's own content comes first, then the nested text, then zero with the mark's number
    // of decimals.
    record.elevationContent ??= elevation ?? getFixedContent('0', record.fixed ?? defaultElevation.fixed)
    record.floorContent ??= floor ?? ''
    return super.beforeSetAttrs(record)
  }

  // ----- content -----

  private get sizes(): layout.TextSizes {
    // Measuring is done once and kept. It uses a geometry built from the plain attrs, because
    // toGeoSymbolDimension asks for these sizes itself and would call back here without end.
    const known = this.getCache<layout.TextSizes>('textSizes')
    return (
      known ??
      (this.setCache('textSizes', new GeoElevationDimension(this.attrs, this._drawing).textSizes()) as layout.TextSizes)
    )
  }
  override toGeoSymbolDimension(): GeoElevationDimension {
    // The stored length need not be the drawn one: the line has to reach as far as its texts. The
    // drawn length goes into the geometry and the stored one stays unchanged.
    const textLineDist = hasTextLine(this.attrs) ? layout.lineReach(this.attrs, this.sizes) : this.attrs.textLineDist
    return new GeoElevationDimension({ ...this.attrs, textLineDist }, this._drawing)
  }
  protected override textPlaces() {
    return layout.textPlaces(this.attrs, this.sizes)
  }

  // ----- moving -----

  private write(changes: Partial<ElevationAttrs>, skipChangedKeys?: boolean): void {
    this.replaceAttrs({ ...this.attrs, ...changes }, skipChangedKeys)
  }
  private turnedOver(horizontally: boolean, vertically: boolean): Partial<ElevationAttrs> {
    const { backwards, upsideDown } = this.attrs
    // Comparing with !== turns a flag over when the argument is true and leaves it when false, so
    // turning over twice restores it.
    return { backwards: backwards !== horizontally, upsideDown: upsideDown !== vertically }
  }

  /** It can be read wherever it is turned: half a turn is the same as turning it over in both directions. */
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    super.transformBy(tf, skipChangedKeys)
    if (mirrors(tf)) {
      // Half the matrix angle is the axis, from 0 to 180 degrees. A level axis turns over
      // vertically, one at 90 horizontally, one at 45 both ways and one at 135 neither.
      const axis = normalizeDegrees(toDegree(Math.atan2(tf.b, tf.a))) / 2
      this.write(this.turnedOver(isBetween(axis, 30, 120), !isBetween(axis, 60, 150)), skipChangedKeys)
      return
    }
    // A plain move or a positive scale does not turn anything.
    if (tf.b === 0 && tf.a > 0) return
    const turned = this.attrs.drawingRotate + toDegree(Math.atan2(tf.b, tf.a))
    const drawingRotate = normalizeDegrees(GeoText.handleReversal(turned))
    // Tells whether handleReversal added half a turn to keep the text readable. From 0, a turn of
    // 180 gives an angle of 0 again, and both flags turn over to put the texts where they belong.
    // The tolerance of a degree absorbs rounding.
    const isReversed = Math.abs(normalizeDegrees(drawingRotate - turned) - 180) < 1
    this.write({ drawingRotate, ...this.turnedOver(isReversed, isReversed) }, skipChangedKeys)
  }
  override translate(offset: Point): void {
    // Kept from before the move, since the change in height is counted from there.
    const from = this.attrs.position
    super.translate(offset)
    this.updateTextByPosition(from)
  }

  /** The height is that of a place in a section. */
  override translateInPlan(offset: Point): void {
    super.translate(offset)
  }

  /** One elevation goes on telling how high its mark lies in a section, unless marks are to stay as they were written. */
  updateTextByPosition(prePoint: Point): void {
    const { position, elevationContent, fixed } = this.attrs
    // Several elevations have no single number that could follow the move.
    if (elevationContent.includes(LINE_BREAK) || samePoint(prePoint, position)) return
    if (getHandleDimensionType(this._drawing) !== 'DYNAMIC_DIMENSION') return
    // The old place decides, so a mark that stood in a plan keeps its text wherever it goes.
    if (isInPlan(this._drawing, prePoint)) return
    const next = movedElevation(elevationContent, prePoint, position, fixed, this._drawing)
    // A text that is no number comes back unchanged and needs no write. The joined text is cleared
    // along with it, or it would go on hiding the new number.
    if (next !== elevationContent) this.write({ elevationContent: next, ...apart(this.attrs) })
  }

  /** Base point, side of the texts, far end of their line, then the height of a leader or the length of a base line. */
  override getGripPoints(): GripPoint[] {
    const { attrs } = this
    // The geometry holds the drawn length of the line, so its grips sit on the visible end.
    const geo = this.toGeoSymbolDimension()
    const grips = [copyPoint(attrs.position), geo.getDirectionPoint()]
    // Without a text line there are just two grips, and moveGripPointsAt counts on the same order.
    if (!hasTextLine(attrs)) return grips
    const place = (point: Point) => layout.toDrawing(geo.attrs, point)
    grips.push(place(layout.textLine(geo.attrs)[1]))
    if (layout.hasLead(attrs)) grips.push(place(layout.textLine(geo.attrs)[0]))
    else if (layout.hasBaseLine(attrs)) grips.push(place(layout.baseLine(attrs)[1]))
    return grips
  }
  override moveGripPointsAt(index: number, newPos: Point): void {
    const { attrs } = this
    const own = layout.toOwnFrame(attrs, newPos)
    if (index === 0) {
      this.write({ position: copyPoint(newPos) })
      // These attrs were read before the write, so their position is still the old one.
      this.updateTextByPosition(attrs.position)
    } else if (index === 1) this.modifyDimension(newPos)
    else if (index === 2) this.moveTextLinePoint(this.getGripPoints()[2], newPos)
    else if (index === 3) {
      // A leader does not get shorter than the symbol is high, and its height counts the same
      // above and below.
      const least = layout.sizesOf(attrs).height
      // The base line runs away from the texts: with texts on the right, an x of -200 gives a
      // length of 200.
      if (layout.hasLead(attrs)) this.write({ leadLineDist: Math.max(least, Math.abs(own.y)) })
      else this.write({ baseLineDist: own.x * (attrs.backwards ? 1 : -1) })
    }
  }

  /** The texts go to the quadrant of the point. */
  modifyDimension(newPos: Point): void {
    const { position, drawingRotate } = this.attrs
    // Counted from the mark's own angle, so the quadrants turn with it.
    const turn = normalizeDegrees(toDegree(directionAngle(position, newPos)) - drawingRotate)
    // A degree is exact where somebody drags along an axis.
    const angle = Math.round(turn * 1e6) / 1e6
    // 0 degrees is below right, 90 above right, 180 above left and 270 below left. An angle that
    // rounds up to 360 falls below right too, like 0.
    this.write({ upsideDown: angle === 0 || angle > 180, backwards: angle > 90 && angle <= 270 })
  }
  /** Only beyond the symbol. */
  moveTextLinePoint(oldPos: Point, newPos: Point): void {
    const { attrs } = this
    // The sign makes x grow towards the texts on either side, so one comparison serves both.
    const [before, after] = [oldPos, newPos].map(
      (point) => layout.toOwnFrame(attrs, point).x * (attrs.backwards ? -1 : 1),
    )
    // Starts from the drawn length, which can exceed the stored one. Otherwise a short drag would
    // seem to do nothing until the stored length caught up.
    const { textLineDist } = this.toGeoSymbolDimension().attrs
    if (after > layout.sizesOf(attrs).half) this.write({ textLineDist: textLineDist + after - before })
  }

  // ----- what is written -----

  getElevationAndFloorRows(): ElevationRow[] {
    const { elevationContent, floorContent } = this.attrs
    return rowsOf(this.attrs, elevationContent, floorContent)
  }
  /** Several storeys are written in the dialog. A text to which one is being added stays open. */
  override getEditTexts() {
    const { elevationContent, floorContent } = this.attrs
    // A floor of blanks counts as none, as a missing storey is written as a space.
    const isPlain = !elevationContent.includes(LINE_BREAK) && !floorContent.trim()
    // The elevation is the first text and the one that can be written in place. An edit that has
    // begun may add a line without closing the text under the writer.
    return isPlain || this.editingTextIndex !== undefined ? super.getEditTexts().slice(0, 1) : []
  }

  getEditEntityAttrs(): EditEntityAttrs {
    // Turned into a copy with the lowest storey first, the order in which editEntityByUIParams
    // takes it back.
    const elevationArchTableData = this.getElevationAndFloorRows().toReversed()
    return { dlgKey: this.typeName, elevationArchTableData, elevationDimension: this } as EditEntityAttrs
  }
  /** The mark stays where it is. The lowest storey comes first. */
  override editEntityByUIParams({ newAttrs = {}, elevationArchTableData = [] }: ObjectAttrs): void {
    const { position: _position, textLineDist: _dist, ...look } = newAttrs
    // The new look is merged in before the rows are formatted, so a changed number of decimals
    // applies to them at once.
    const attrs = { ...this.attrs, ...look }
    const rows = (elevationArchTableData as ElevationRow[]).toReversed()
    const { elevation, floor } = contentsOf(attrs, rows)
    const written = { elevationContent: elevation, floorContent: floor, ...apart(this.attrs) }
    // Without rows there is nothing to spread, and the texts stay as they are.
    super.editEntityByUIParams({ ...look, ...(rows.length && written) })
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    // The rows are shown for reading alone, since changing them is left to the dialog.
    const items: PropertyGroup['items'] = [
      sizeItem('associatedTextHeight', 'wsd.common.textHeight'),
      {
        name: 'textStyleId',
        intlId: 'word.textStyle',
        kind: 'select',
        options: styleOptions(this._drawing.textStyles),
      },
      { name: 'associatedTextContent', intlId: 'arch.elevationDimension.rows', kind: 'string', disabled: true },
    ]
    return [...super.getProperty(), { groupIntlId: 'noun.property.data', items }]
  }
  override getPropertyByKey(key: string): unknown {
    if (key !== 'associatedTextContent') return super.getPropertyByKey(key)
    // Two storeys read '6.000&3F$3.000&2F', the highest first. A row without a floor ends in '&'.
    return this.getElevationAndFloorRows()
      .map(({ elevation, floor }) => `${elevation}&${floor}`)
      .join('$')
  }
}

export const isDbElevationDimension = (object: unknown): object is DbElevationDimension =>
  object instanceof DbElevationDimension
