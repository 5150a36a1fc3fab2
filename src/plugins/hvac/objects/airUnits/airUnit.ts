import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import { VerticalMode } from '#database/entities/text/layoutTypes.ts'
import { isDefaultBbox, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import { along, distance } from '#geometry/base/vec.ts'
import { paperIn } from '#plugins/shared/placing/scaleIn.ts'
import { HvacType, LayerCategory, SystemNameEnum } from '../../names.ts'
import { getPipelineLayer } from '../../settings/ductSetting.ts'
import { type AirUnitSection, type LaidSection, laySections, runLength } from './sections.ts'

export interface AirUnitLook {
  elevation: boolean
  /** Counts without `elevation`. */
  topview: boolean
  /** "1" shows the elevation as boxes with names, anything else with the symbols of its sections. */
  style: string
  showSize: boolean
  showDescription: boolean
  descriptionInformation: string
}
export interface AirUnitProps {
  symbolData: AirUnitSection[]
  params: AirUnitLook
  /** It runs to the left. */
  isMirror: boolean
}

export const SIMPLE = '1'
/** Millimetres on paper. */
const LETTERS = 1.9
const DESCRIPTION = 1.5
const WHITE = '#ffffff'
/** How much of a section its name may take. */
const FILLED = 0.9
/** What stays on one line; Chinese may break behind every character. */
const words = /[\u2e80-\uffff]|[^\s\u2e80-\uffff]+/g
const ORIGIN: Point = { x: 0, y: 0 }
/** Of the dimensions, from the sections. */
const AWAY = 8
/** Of their letters: how high they are, how wide a figure is at most, and from one row to the next. */
const FIGURES = { height: 3, width: 2.4, row: 3.5 }

/** In a drawing in which a millimetre of paper is so large. */
const dimensionInfo = (paper: number) => ({
  text: { height: FIGURES.height * paper, offsetToLine: paper / 2 },
  // As long as a style of the drawing wants them they would be dots here.
  line: { extendLine: { originOffset: paper, beyondLength: paper, fixedLengthDimLine: false } },
  arrow: { first: 'architecturalTick', second: 'architecturalTick', size: paper },
  primaryUnit: { linear: { precision: 0 }, angle: { precision: 0 } },
  fit: { dimScale: 1, dimtofl: true },
})

const text = (insert: string, position: Point, fontSize: number, more: object = {}): TemplateRecord => ({
  ...{ typeName: ObjectNameEnum.MultiText, delta: JSON.stringify([{ insert }]), position, fontSize },
  ...{ lineSpacingFactor: 1, textStyle: '', color: WHITE, alignment: 'middle', verticalMode: 1 },
  ...{ fontFamily: 'simsun', rotate: 0, widthFactor: 1, ...more },
})

/** An air handling unit: a row of sections, which may turn once. */
export class DbAirUnit extends DbCustomBlockEntity<AirUnitProps> {
  static override readonly typeName: string = HvacType.AIR_UNIT
  static override readonly refs: readonly RefPath[] = [
    ...DbCustomBlockEntity.refs,
    { path: 'customedProps.symbolData[].symbolId', type: RefIdType.Symbol },
  ]
  static override readonly defaultProps: object = { symbolData: [], params: {}, isMirror: false }

  override getDefaultLayer(): LayerAttrs {
    return getPipelineLayer(SystemNameEnum.AirSupply, LayerCategory.device, this._drawing) as LayerAttrs
  }

  /** How large a millimetre of paper is where it stands. */
  private get paper(): number {
    return paperIn(this.parentId, this._drawing)
  }

  // ----- what it shows -----

  override buildTemplateEntitiesAttributes({ symbolData, params, isMirror }: AirUnitProps): TemplateRecord[] {
    const { elevation, topview, style, showSize, showDescription, descriptionInformation } = params
    if (!symbolData.length || !(elevation || topview)) return []
    const laid = laySections(symbolData, elevation ? 'height' : 'width')
    const places = isMirror ? laid.map((one) => ({ ...one, box: mirrored(one.box) })) : laid
    const records: TemplateRecord[] = []
    const named: LaidSection[] = []
    for (const [i, place] of places.entries()) {
      const symbol = elevation && style !== SIMPLE ? this.symbolIn(laid[i], isMirror) : undefined
      if (symbol) records.push(symbol)
      else named.push(place)
    }
    const letters = this.lettersFor(named.map(asSeen))
    for (const place of named) this.addData(asSeen(place), place.box, records, letters)
    if (showSize) records.push(...dimensions(places, isMirror, this.paper))
    if (showDescription && descriptionInformation) {
      const { maxX, maxY } = mergeBboxArray(places.map(({ box }) => box))
      records.push(text(descriptionInformation, { x: maxX + 30 * this.paper, y: maxY }, DESCRIPTION * this.paper))
    }
    return records
  }

  /** A section as a box with its name. */
  addData(
    { length, width, name }: AirUnitSection,
    { minX: x, minY: y }: Bbox,
    records: TemplateRecord[],
    letters = LETTERS * this.paper,
  ): void {
    const line = (x1: number, y1: number, x2: number, y2: number) => ({ typeName: ObjectNameEnum.Line, x1, y1, x2, y2 })
    const [right, top] = [x + length, y + width]
    records.push(
      line(x, y, right, y),
      line(right, y, right, top),
      line(right, top, x, top),
      line(x, top, x, y),
      text(name, { x: x + length / 2, y: y + width / 2 }, letters, {
        ...{ width: length, verticalMode: VerticalMode.middle },
      }),
    )
  }

  /** All names are equally large, and smaller where a word is wider than its section. */
  private lettersFor(sections: readonly AirUnitSection[]): number {
    const shares = sections.flatMap(({ name, length }) =>
      (name.match(words) ?? []).map((word) => (FILLED * length) / this.widthOf(word)),
    )
    return LETTERS * this.paper * Math.min(1, ...shares)
  }
  private widthOf(word: string): number {
    const { typeName, ...record } = text(word, ORIGIN, LETTERS * this.paper)
    const { leftBottom, rightBottom } = this._drawing
      .createTempEntity<DbMultiText>(typeName, record)
      .getTextAreaAroundPoints()
    return distance(leftBottom, rightBottom)
  }

  /** Its symbol, as large as the section; nothing before that is there. */
  private symbolIn({ section, box, isTurned }: LaidSection, isMirror: boolean): TemplateRecord | undefined {
    const { symbolId, length, height } = section
    const own = (this._drawing.getSymbol(symbolId) as DbEntity | undefined)?.bbox()
    if (!own || isDefaultBbox(own) || own.maxX === own.minX || own.maxY === own.minY) return undefined
    const [sx, sy] = [length / (own.maxX - own.minX), height / (own.maxY - own.minY)]
    const [x, y] = [own.minX * sx, own.minY * sy]
    const position = isTurned ? { x: box.maxX + y, y: box.minY - x } : { x: box.minX - x, y: box.minY - y }
    const rotate = isTurned ? 90 : 0
    const place = isMirror
      ? { position: { x: -position.x, y: position.y }, rotate: -rotate, sx: -sx, sy }
      : { position, rotate, sx, sy }
    return { typeName: ObjectNameEnum.BlockReference, symbolId, sz: 1, ...place }
  }

  // ----- places -----

  override getRelativeGripPoints(): Point[] {
    const { symbolData, isMirror } = this.customedProps
    const length = runLength(symbolData)
    return [
      { x: 0, y: 0 },
      { x: isMirror ? -length : length, y: 0 },
    ]
  }

  /** In a mirror it runs the other way, and its names can still be read. */
  protected override writePlacement(place: Partial<Placement>, tf: () => MatrixRecord, skipChangedKeys?: boolean) {
    super.writePlacement(place, tf, skipChangedKeys)
    const { attrs } = this
    if (attrs.sx >= 0) return
    const customedProps = { ...attrs.customedProps, isMirror: !attrs.customedProps.isMirror }
    this.replaceAttrs({ ...attrs, sx: -attrs.sx, customedProps }, skipChangedKeys)
  }
}

const mirrored = ({ minX, maxX, ...box }: Bbox): Bbox => ({ ...box, minX: -maxX, maxX: -minX })

/** As long and wide as it is drawn. */
const asSeen = ({ section, box }: LaidSection): AirUnitSection => ({
  ...section,
  length: box.maxX - box.minX,
  width: box.maxY - box.minY,
})

/** A chain below the row, and one beside what goes upwards. */
function dimensions(places: readonly LaidSection[], isMirror: boolean, paper: number): TemplateRecord[] {
  const chain = (row: readonly LaidSection[], ends: (box: Bbox) => [Point, Point], way: Point): TemplateRecord[] => {
    if (!row.length) return []
    const measured = row.map(({ box }) => ends(box))
    // Figures without room stand in rows of their own, between the line and the sections.
    const isTight = ([from, to]: [Point, Point]) => {
      const length = Math.round(distance(from, to))
      return length < String(length).length * FIGURES.width * paper
    }
    const away = (AWAY + measured.filter(isTight).length * FIGURES.row) * paper
    const alignedDimensions = measured.map(([linePoint1, linePoint2]) => ({
      ...{ linePoint1, linePoint2, dimLinePoint: along(linePoint2, way, away) },
      dimensionInfo: dimensionInfo(paper),
    }))
    return [{ typeName: ObjectNameEnum.ContinueDimension, color: WHITE, customedProps: { alignedDimensions } }]
  }
  const side = isMirror ? 'minX' : 'maxX'
  const level = places.filter(({ isTurned }) => !isTurned)
  return [
    ...chain(
      isMirror ? level.toReversed() : level,
      ({ minX, maxX, minY: y }) => [
        { x: minX, y },
        { x: maxX, y },
      ],
      { x: 0, y: -1 },
    ),
    ...chain(
      places.filter(({ isTurned }) => isTurned),
      ({ minY, maxY, [side]: x }) => [
        { x, y: minY },
        { x, y: maxY },
      ],
      { x: isMirror ? -1 : 1, y: 0 },
    ),
  ]
}

export const isDbAirUnit = (object: unknown): object is DbAirUnit => object instanceof DbAirUnit
